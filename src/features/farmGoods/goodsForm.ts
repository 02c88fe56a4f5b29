import { reactive, ref } from 'vue'
import { loadCategories } from '@/features/goods/goods'
import { setStore } from '@/host'
import { ask, submit } from '@/utils/api'
import { keptLists, useDraft, whenChanged } from '@/utils/drafts'
import { isCount, isPercent, type Check } from '@/utils/forms'
import { toFen } from '@/utils/money'
import { mayBeDone } from '@/utils/sendOnce'
import { emptyForm, fromTemplate, isWhole, namedLines, toApplication, type GoodsForm } from './application'

/** New goods, also from a template, or a template that is changed. */
export function useGoodsForm(model_id: string, isEdit: boolean) {
  const form = reactive(emptyForm())

  const draft = useDraft('shopDraft', whenChanged(form), {
    isEdit,
    onlyWhenAsked: Boolean(model_id), // a look at a template must not replace what somebody wrote
  })

  /** Fills the form in; false when its template is gone. */
  async function begin() {
    if (model_id) {
      const found = await ask('/api/goodsModelDetail', { model_id })
      if (found) Object.assign(form, fromTemplate(found.model))
      return Boolean(found)
    }
    const kept = await draft.offer()
    if (kept) Object.assign(form, kept, keptLists(kept, ['coverList', 'infoImgList']))
    return true
  }

  const categories = ref<{ cate_id: number; name: string }[]>([])
  const loadKinds = async () => void (categories.value = (await loadCategories()) ?? [])
  loadKinds().catch(() => {}) // asked for again by whoever chooses one

  /** True once the server has it; gives nothing when it may have it. */
  async function send() {
    const application = toApplication(form)
    try {
      const isDone = isEdit
        ? await submit('/api/goodsModelEdit', { ...application, model_id: Number(model_id) })
        : await submit('/api/goodsApply', application)
      if (!isDone) return false
      draft.discard()
      setStore('shopUpdate', 1)
      return true
    } catch (error) {
      if (!mayBeDone(error)) throw error
      setStore('shopUpdate', 1)
    }
  }

  return { form, begin, categories, loadKinds, draft, send }
}

/** Numbers that would be sent as something else than what was typed. */
export const numberChecks = (form: GoodsForm): Check[] => [
  [!namedLines(form).every(isWhole), '请填写每种规格的价格和库存'],
  [!/^\d*$/.test(form.qgp), '有效期要填整天数'],
  [toFen(form.freight || '0') === undefined, '请填写正确的运费'],
  [Boolean(form.agent) && !isPercent(form.commission), '代理佣金要在0到100之间'],
  [Boolean(form.wholesale) && !(toFen(form.tradePrice) && isCount(form.tradeNum)), '请填写正确的批发价格和数量'],
]
