import { toast, type ToastOptions } from '@/host'

export interface Rule<Form> {
  name: keyof Form
  /** What to say when the field is empty. */
  tip: string
  /** 0 is an answer too. */
  isNum?: boolean
}

/** True when all these fields are filled in; otherwise tells what the first empty one needs. */
export function checkRequired<Form extends object>(form: Form, rules: Rule<Form>[]) {
  const empty = rules.find(({ name, isNum }) => !form[name] && !(isNum && form[name] === 0))
  if (empty) toast(empty.tip, { duration: 1000 })
  return !empty
}

/** A rule, whether the form breaks it, and what to say then. */
export type Check = [isBroken: boolean, tip: string, look?: ToastOptions]

/** True when the form keeps all rules; otherwise tells the first that it breaks. */
export function passes(checks: Check[]) {
  const [, tip, look] = checks.find(([isBroken]) => isBroken) ?? []
  if (tip) toast(tip, { duration: 1000, ...look })
  return !tip
}

/** A whole number of things, as typed. */
export const isCount = (typed: string) => /^0*[1-9]\d*$/.test(typed)
export const isPercent = (typed: string) => /^\d+(\.\d+)?$/.test(typed) && Number(typed) > 0 && Number(typed) <= 100

/** Lets every text pass; another check would take its place. */
export const contentCheck = { allows: async (_text: string) => true }
/** Asked before people publish a text. */
export const checkContentAllowed = (text: string) => contentCheck.allows(text)
