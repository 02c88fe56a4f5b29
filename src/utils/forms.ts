import { isCalm, scrollerOf, toast, topPage, type ToastOptions } from '@/host'

interface Naming {
  /** What the form calls the field, where the tip has other words for it. */
  label?: string
}

export interface Rule<Form> extends Naming {
  name: keyof Form
  /** What to say when the field is empty. */
  tip: string
  /** 0 is an answer too. */
  isNum?: boolean
}

/** "请填写正确的运费" and "运费只能填数字" speak of "运费". */
const subjectOf = (text: string) =>
  text
    .replace(/^请(重新)?(填写|选择|上传|输入|添加|先阅读并同意)(正确的?)?/, '')
    .replace(/(.)(要|请|只能|不能|已经|错误).*/, '$1')

const ownText = ({ childNodes }: Element) =>
  Array.from(childNodes, (node) => (node instanceof Text ? node.data.trim() : '')).join('')
/** What a field is called: by its label, or in words that only stand in it. */
const nameOf = (part: Element) => subjectOf(part.ariaLabel || part.getAttribute('placeholder') || ownText(part))

/** The field of the open form that a tip speaks of. */
export function findField(tip: string, { label = tip }: Naming = {}) {
  const parts = Array.from(topPage.value?.view?.querySelectorAll(':not([inert], [inert] *)') ?? [])
  return parts.find((part) => nameOf(part) === subjectOf(label))
}

/** Says what is wrong with a form, and brings the field into sight. */
function tell(tip: string, look?: Check[2]) {
  toast(tip, { duration: 1000, ...look })
  const field = findField(tip, look)
  if (!field) return
  const view = scrollerOf(field)
  const place = (field.getBoundingClientRect().top - view.getBoundingClientRect().top) / view.clientHeight
  if (place < 0.1 || place > 0.8)
    view.scrollBy({ top: (place - 0.25) * view.clientHeight, behavior: isCalm() ? 'auto' : 'smooth' }) // above the toast
}

/** A rule, whether the form breaks it, and what to say then. */
export type Check = [isBroken: boolean, tip: string, look?: ToastOptions & Naming]

/** Finds the first rule that a form breaks. Tests read here what else it may say. */
export const judge = { firstBroken: (checks: Check[]) => checks.find(([isBroken]) => isBroken) }

/** True when the form keeps all rules; otherwise tells the first that it breaks. */
export function passes(checks: Check[]) {
  const [, tip, look] = judge.firstBroken(checks) ?? []
  if (tip) tell(tip, look)
  return !tip
}

/** True when all these fields are filled in; otherwise tells what the first empty one needs. */
export const checkRequired = <Form extends object>(form: Form, rules: Rule<Form>[]) =>
  passes(rules.map(({ name, tip, isNum, label }) => [!form[name] && !(isNum && form[name] === 0), tip, { label }]))

/** What somebody types in while another app comes before this one: it has its focus again when they are back. */
let left: Element | null
addEventListener('blur', () => (left = document.activeElement))

/** What is typed then takes the place of the number that stands there: 8 yuan don't become 80. */
export function selectAll({ target }: FocusEvent) {
  const field = target as HTMLInputElement
  const { value } = field
  // Safari sets the cursor after the focus, and once more at the end of a tap on what is selected already.
  const isStill = () => field === document.activeElement && field.value === value // else the focus would come back
  if (field !== left) setTimeout(() => isStill() && field.select?.())
  left = null
}

/** A whole number of things, as typed. */
export const isCount = (typed: string) => /^0*[1-9]\d*$/.test(typed)
export const isPercent = (typed: string) => /^\d+(\.\d+)?$/.test(typed) && Number(typed) > 0 && Number(typed) <= 100

/** Lets every text pass; another check would take its place. */
export const contentCheck = { allows: async (_text: string) => true }
/** Asked before people publish a text. */
export const checkContentAllowed = (text: string) => contentCheck.allows(text)
