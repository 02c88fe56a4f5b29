import { reactive, ref } from 'vue'
import { loadCategories } from '@/features/goods/goods'
import { refill, setStore, withLoading } from '@/host'
import { ask, submit } from '@/utils/api'
import { useDraft, whenChanged } from '@/utils/drafts'
import { isCount, isPercent, type Check } from '@/utils/forms'
import { toFen } from '@/utils/money'
import { sendOnce } from '@/utils/sendOnce'
import { emptyForm, fromTemplate, toApplication, type GoodsForm } from './application'

/** New goods, also from a template, or a template that is changed. */
export function useGoodsForm(model_id: string, isEdit: boolean) {
  const form = reactive(emptyForm())

  let written = whenChanged(() => form)
  const draft = useDraft('shopDraft', () => written() && { ...form, model_id }, {
    isEdit,
    id: model_id,
    onlyWhenAsked: Boolean(model_id), // a look at a template must not replace what somebody wrote
    fits: (kept) => !model_id || kept.model_id === model_id, // an empty form reads them all
  })

  /** Fills the form in; false when its template is gone. */
  async function begin() {
    const kept = await draft.offer()
    refill(form, kept)
    if (kept || !model_id) return true
    const found = await ask('/api/goodsModelDetail', { model_id }, { tell: 'always' })
    if (!found?.model) return false
    Object.assign(form, fromTemplate(found.model))
    written = whenChanged(() => form)
    return true
  }

  const categories = ref<{ cate_id: number; name: string }[]>([])
  const loadKinds = async () => void (categories.value = (await loadCategories()) ?? [])
  loadKinds().catch(() => {}) // asked for again by whoever needs them

  /** True once the server has it. */
  async function send() {
    const application = toApplication(form)
    setStore('shopUpdate', 1) // without an answer it may have been done, too
    const deed = { name: '商品', advice: '，审核要几分钟。请先不要再提交，过几分钟到店铺里看。' } // the shop can't show it yet
    const isDone = await withLoading(
      isEdit
        ? submit('/api/goodsModelEdit', { ...application, model_id: Number(model_id) })
        : sendOnce(deed, () => submit('/api/goodsApply', application)),
    )
    if (isDone) draft.discard()
    return isDone
  }

  return { form, begin, categories, loadKinds, draft, send }
}

/** Numbers that would be sent as something else than what was typed. */
export const numberChecks = (form: GoodsForm): Check[] => [
  [toFen(form.freight || '0') === undefined, '请填写正确的运费'],
  [Boolean(form.agent) && !isPercent(form.commission), '代理佣金要在0到100之间'],
  [
    Boolean(form.wholesale) && !(toFen(form.tradePrice) && isCount(form.tradeNum)),
    '请填写正确的批发价格和数量',
    { label: '批发价格' },
  ],
]
