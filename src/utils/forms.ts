import { isCalm, scrollerOf, toast, topPage, type ToastOptions } from '@/host'

export interface Rule<Form> {
  name: keyof Form
  /** What to say when the field is empty. */
  tip: string
  /** 0 is an answer too. */
  isNum?: boolean
}

const ownText = ({ childNodes }: Element) =>
  Array.from(childNodes, (node) => (node instanceof Text ? node.data.trim() : '')).join('')
/** What a field is called: by its label, or in words that only stand in it. */
const nameOf = (part: Element) => part.ariaLabel || part.getAttribute('placeholder') || ownText(part)

/** Whether all letters of a text stand in a name, in the same order. */
function standsIn(text: string, name: string) {
  let place = 0
  return Array.from(text).every((letter) => (place = name.indexOf(letter, place) + 1))
}

/**
 * Tips call the fields a little shorter than the form does: "请填写预计产量" speaks of "预计单位产量". Or they say more:
 * "代理佣金要在0到100之间" speaks of "代理佣金".
 */
function findField(tip: string) {
  const wanted = tip.replace(/请(重新)?(填写|选择|上传|输入|添加)(正确的)?/, '')
  const parts = Array.from(topPage.value?.view?.querySelectorAll('*') ?? [], (part) => ({ part, name: nameOf(part) }))
  const found =
    parts.find(({ name }) => name.length < wanted.length + 5 && standsIn(wanted, name)) ??
    parts.find(({ name }) => name.length > 2 && wanted.includes(name))
  return found?.part
}

/** Says what is wrong with a form, and brings the field into sight. */
function tell(tip: string, look?: ToastOptions) {
  toast(tip, { duration: 1000, ...look })
  const field = findField(tip)
  if (!field || field.closest('[inert]')) return
  const view = scrollerOf(field)
  const place = (field.getBoundingClientRect().top - view.getBoundingClientRect().top) / view.clientHeight
  if (place < 0.1 || place > 0.8)
    view.scrollBy({ top: (place - 0.25) * view.clientHeight, behavior: isCalm() ? 'auto' : 'smooth' }) // above the toast
}

/** True when all these fields are filled in; otherwise tells what the first empty one needs. */
export function checkRequired<Form extends object>(form: Form, rules: Rule<Form>[]) {
  const empty = rules.find(({ name, isNum }) => !form[name] && !(isNum && form[name] === 0))
  if (empty) tell(empty.tip)
  return !empty
}

/** A rule, whether the form breaks it, and what to say then. */
export type Check = [isBroken: boolean, tip: string, look?: ToastOptions]

/** True when the form keeps all rules; otherwise tells the first that it breaks. */
export function passes(checks: Check[]) {
  const [, tip, look] = checks.find(([isBroken]) => isBroken) ?? []
  if (tip) tell(tip, look)
  return !tip
}

/** What somebody types in while another app comes before this one: it has its focus again when they are back. */
let left: Element | null
addEventListener('blur', () => (left = document.activeElement))

/** What is typed then takes the place of the number that stands there: 8 yuan don't become 80. */
export function selectAll({ target }: FocusEvent) {
  const field = target as HTMLInputElement
  const { value } = field
  // Safari sets the cursor after the focus, and once more at the end of a tap on what is selected already.
  if (field !== left) setTimeout(() => field.value === value && field.select?.())
  left = null
}

/** A whole number of things, as typed. */
export const isCount = (typed: string) => /^0*[1-9]\d*$/.test(typed)
export const isPercent = (typed: string) => /^\d+(\.\d+)?$/.test(typed) && Number(typed) > 0 && Number(typed) <= 100

/** Lets every text pass; another check would take its place. */
export const contentCheck = { allows: async (_text: string) => true }
/** Asked before people publish a text. */
export const checkContentAllowed = (text: string) => contentCheck.allows(text)
