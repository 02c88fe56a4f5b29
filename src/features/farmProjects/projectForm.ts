import { reactive, ref } from 'vue'
import { refill, remember, setStore, tellAll } from '@/host'
import { ask, submit } from '@/utils/api'
import { useDraft, whenChanged } from '@/utils/drafts'
import { isCount, isPercent, type Check, type Rule } from '@/utils/forms'
import { toFen } from '@/utils/money'
import { sendOnce } from '@/utils/sendOnce'
import { emptyForm, fromTemplate, toApplication, type ProjectForm } from './application'

const records = {
  name: '项目',
  records: '我的项目',
  address: '/manager/pages/project/myProject/myProject',
} as const

/** A new project, also from a template, or a template that is changed. */
export function useProjectForm(model_id: string, isEdit: boolean) {
  const form = reactive(emptyForm())
  const agreed = ref<boolean>()
  remember('agreed', agreed)

  let written = whenChanged(() => form)
  const draft = useDraft('projectDraft', () => written() && { ...form, model_id }, {
    isEdit,
    id: model_id,
    onlyWhenAsked: Boolean(model_id), // a look at a template must not replace what somebody wrote
    fits: (kept) => !model_id || kept.model_id === model_id, // an empty form reads them all
  })

  /** Fills the form in; false when its template is gone. */
  async function begin() {
    const kept = await draft.offer()
    refill(form, kept)
    agreed.value ??= Boolean(kept?.farmer.name)
    if (kept || !model_id) return true
    const found = await ask('/api/projectModelDetail', { model_id }, { tell: 'always' })
    if (!found?.model) return false
    Object.assign(form, fromTemplate(found.model))
    if (!isEdit && hasEnded(form)) form.period = [0, 0] // last season's
    written = whenChanged(() => form)
    return true
  }

  /** True once the server has it. */
  async function send() {
    const application = toApplication(form)
    setStore('projectUpdate', 1) // without an answer it may have been done, too
    const isDone = isEdit
      ? await submit('/api/projectModelEdit', { ...application, model_id: Number(model_id) })
      : await sendOnce(records, () => submit('/api/projectApply', application))
    tellAll('projectPublished')
    if (isDone) draft.discard()
    return isDone
  }

  return { form, agreed, begin, draft, send }
}

/** Its time is over: a template keeps it, but nobody could rent the land. */
export const hasEnded = ({ period }: ProjectForm) => period[1] * 1000 <= Date.now()

/** What an empty field needs, in the order in which people fill them in. */
export const requiredTips = [
  { name: 'coverList', tip: '请上传封面图' },
  { name: 'farmer', tip: '请填写农夫信息' },
  { name: 'name', tip: '请填写项目名称' },
  { name: 'seed', tip: '请填写种植作物' },
  { name: 'plant_number', tip: '请填写种植数量', label: '种植面积' },
  { name: 'plant_unit', tip: '请填写种植单位' },
  { name: 'yield_number', tip: '请填写预计产量', label: '预计单位产量' },
  { name: 'yield_unit', tip: '请填写产量单位' },
  { name: 'profit', tip: '请填写预计收入', label: '预计单位收入' },
  { name: 'period', tip: '请选择项目时间' },
  { name: 'classes', tip: '请选择种植地' },
  { name: 'delivery_detail', tip: '请输入种植地详细地址', label: '种植地的详细地址' },
  { name: 'price', tip: '请填写发布价格' },
  { name: 'number', tip: '请填写发布数量' },
  { name: 'cycle_end', tip: '请选择生长信息' },
  { name: 'cycle_start', tip: '请选择生长信息' },
  { name: 'productList', tip: '请上传产品包装' },
  { name: 'infoImgList', tip: '请上传图文描述' },
] satisfies Rule<ProjectForm>[]

/** The form as `requiredTips` look at it: 0 yuan are none, like an empty list. */
export const filledIn = (form: ProjectForm) => ({
  ...form,
  coverList: form.coverList.length,
  farmer: form.farmer.name,
  name: form.name.trim(),
  profit: toFen(form.profit) ?? form.profit,
  period: form.period[1],
  price: toFen(form.price) ?? form.price,
  productList: form.productList.length,
  infoImgList: form.infoImgList.length,
})

/** Numbers that would be sent as something else than what was typed. */
export const numberChecks = ({ profit, price, number, agent, commission }: ProjectForm): Check[] => [
  [toFen(profit) === undefined, '预计收入请填写数字，最多两位小数', { label: '预计单位收入' }],
  [toFen(price) === undefined, '发布价格请填写数字，最多两位小数'],
  [!isCount(number), '发布数量请填写整数'],
  [Boolean(agent) && !isPercent(commission), '代理佣金要在0到100之间'],
]
