import { closeDialog, showDialog, showToast, type DialogOptions } from 'vant/es'
import 'vant/es/toast/style'
import 'vant/es/dialog/style'
import { openLayer } from './layers'

// The phone shows one notice at a time, a toast or a loading indicator: the newer one replaces the older.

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
let waiting = false
let timers: ReturnType<typeof setTimeout>[] = []

// Vant would not start its time anew for the same text.
const draw = (options: object) => (notice = showToast({ ...options, teleport: spoken, duration: 0 }))

function hide() {
  timers.forEach(clearTimeout)
  notice?.close()
}

/** Without a `duration`, it stays until it is read, and its mask for a shorter while. */
export function toast(message: string, { icon, duration, mask: masked }: ToastOptions = {}) {
  const look = { message, ...(icon && { icon: icons[icon], iconPrefix: 'vmr' }) }
  timers.forEach(clearTimeout)
  waiting = false
  draw({ ...look, ...(masked && mask) })
  timers = [
    setTimeout(() => draw(look), duration ?? shortest), // without its mask
    setTimeout(hide, duration ?? timeToRead(message)),
  ]
}

export function showLoading(message = '加载中') {
  timers.forEach(clearTimeout)
  waiting = true
  draw({ type: 'loading', message, ...mask })
}

const works = new Set<Promise<unknown>>()
/** Hides the loading indicator; a toast that has replaced it stays. */
export function hideLoading() {
  works.clear()
  if (waiting) hide()
}
export const hideToast = () => void (waiting || hide())
/** Shows the loading indicator, which takes the taps, until this work is done, and all other that is waited for. */
export function withLoading<Result>(work: Promise<Result>, message?: string) {
  works.add(work)
  showLoading(message)
  return work.finally(() => {
    works.delete(work)
    if (!works.size) hideLoading()
  })
}

let leaveQuestion = () => {}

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
  return Promise.race([answered, left]).finally(closed)
}

/** Asks a question whose two answers both do something; gives nothing when the user went back instead. */
export const decide = (title: string, message: string, confirmButtonText = '确认', cancelButtonText = '取消') =>
  ask({ title, message, showCancelButton: true, confirmButtonText, cancelButtonText })

/** Asks whether to do something; true when the user agreed. */
export const confirm = (...question: Parameters<typeof decide>) => decide(...question).then(Boolean)

/** Tells something that the user must read. */
export const alert = (title: string, message: string, confirmButtonText = '确认') =>
  ask({ title, message, confirmButtonText }).then(() => {})
