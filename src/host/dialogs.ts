import { closeDialog, showDialog, showToast, type DialogOptions } from 'vant/es'
import 'vant/es/toast/style'
import 'vant/es/dialog/style'
import { nextTick, shallowReactive, watch } from 'vue'
import { appCovered, keepFromFinger, newInSight, openLayer } from './layers'

// The phone shows one notice at a time: a toast, and once that could be read, the loading indicator.

export interface ToastOptions {
  icon?: 'success' | 'error'
  duration?: number
  /** Takes the taps while it shows. */
  mask?: boolean
}
// Not Vant's own way to forbid taps, which restyles every element of every open page.
const mask = { overlay: true, overlayStyle: { background: 'none' } }
const icons = { success: 'circle-check', error: 'circle-error' }

const shortest = 1500
const timeToRead = (message: string) => Math.max(shortest, 150 * message.length)

// Screen readers read out what comes into it.
const spoken = document.body.appendChild(document.createElement('div'))
spoken.setAttribute('aria-live', 'polite')

let notice: ReturnType<typeof showToast> | undefined
// Vant would not start its time anew for the same text.
const draw = (options: object) => (notice = showToast({ ...options, teleport: spoken, duration: 0 }))

/** What was said last, until it is read: the loading indicator waits for it. */
let said: { look: object; masked?: boolean; isOver?: boolean } | undefined
let timers: ReturnType<typeof setTimeout>[] = []
/** What is waited for, and the words for it. */
const works = shallowReactive(new Map<Promise<unknown>, string>())

function update() {
  const showsIt = isWaiting() && !appCovered.value // the user is being asked for something
  if (said) return draw({ ...said.look, ...((said.masked || showsIt) && mask) })
  if (showsIt) draw({ type: 'loading', message: [...works.values()][0], ...mask })
  else notice?.close()
}
watch(appCovered, () => works.size && update(), { flush: 'sync' })

// Whoever goes on has read it: the next "加载中" is theirs. A tap on the mask leads nowhere.
addEventListener('click', ({ target }) => said && !spoken.contains(target as Node) && (said.isOver = true), true)

function forgetWords() {
  timers.forEach(clearTimeout)
  said = undefined
}

/** Without a `duration`, it stays until it is read, and its mask for a shorter while. */
export function toast(message: string, { icon, duration, mask: masked }: ToastOptions = {}) {
  forgetWords()
  said = { look: { message, ...(icon && { icon: icons[icon], iconPrefix: 'vmr' }) }, masked }
  update()
  timers = [
    setTimeout(() => {
      said!.masked = false
      update()
    }, duration ?? shortest),
    setTimeout(hideToast, duration ?? timeToRead(message)),
  ]
}
export function hideToast() {
  forgetWords()
  update()
}

/** Works whose page the user has left. */
const abandoned = new WeakSet<Promise<unknown>>()
/** One of them has ended last: what goes on now belongs to it, until the user taps. */
let isLeftOver = false
addEventListener('click', () => (isLeftOver &&= isWaiting()), true) // what shows while the app waits takes the taps

/** Shows the loading indicator, which takes the taps, until this work is done, and all other that is waited for. */
export function withLoading<Result>(work: Promise<Result>, message = '加载中') {
  works.set(work, message)
  if (said?.isOver) forgetWords()
  if (isLeftOver) abandoned.add(work)
  update()
  return work.finally(() => {
    isLeftOver = abandoned.has(work)
    if (!works.delete(work)) return
    update()
    if (!isWaiting()) newInSight()
  })
}
export const isWaiting = () => works.size > 0

/** The user leaves the page that waits: the next one must take taps. */
export function stopWaiting() {
  for (const work of works.keys()) abandoned.add(work)
  works.clear()
  update()
}
/** Whether what goes on right now belongs to a page that the user has left while it was waiting for an answer. */
export const isOfLeftPage = () => isLeftOver || [...works.keys()].some((work) => abandoned.has(work))
let leaveQuestion = () => {}

/** Waits for nothing any more, nor for an answer: the app has ended. */
export function forgetWork() {
  works.clear()
  isLeftOver = false
  update()
  closeDialog()
  leaveQuestion = () => {}
}

/** Whether the user agreed; nothing when they went back instead. */
function ask(question: DialogOptions) {
  leaveQuestion() // there is one at a time
  const left = new Promise<undefined>((leave) => {
    leaveQuestion = () => {
      closeDialog()
      leave(undefined)
    }
  })
  const closed = openLayer(leaveQuestion)
  const answered = showDialog({ ...question, closeOnPopstate: false }).then(
    () => true,
    () => false,
  )
  void nextTick(() => keepFromFinger(document.querySelector('.van-dialog')))
  return Promise.race([answered, left]).finally(closed)
}

/** Under a question about cancelling something "取消" would read like a yes. */
const no = (question: string) => (/取消|取关|撤销(申请|资源)/.test(question) ? '考虑一下' : '取消')

/** Asks a question whose two answers both do something; gives nothing when the user went back instead. */
export const decide = (
  title: string,
  message: string,
  confirmButtonText = '确认',
  cancelButtonText = no(title + message),
) => ask({ title, message, showCancelButton: true, confirmButtonText, cancelButtonText })

/** Asks whether to do something; true when the user agreed. */
export const confirm = (...question: Parameters<typeof decide>) => decide(...question).then(Boolean)

/** Tells something that the user must read. */
export const alert = (title: string, message: string, confirmButtonText = '确认') =>
  ask({ title, message, confirmButtonText }).then(() => {})
