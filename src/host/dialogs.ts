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

let notice: ReturnType<typeof showToast> | undefined
let waiting = false
let timer: ReturnType<typeof setTimeout>

function show(options: Parameters<typeof showToast>[0], duration?: number) {
  clearTimeout(timer)
  waiting = !duration
  notice = showToast({ ...(options as object), duration: 0 }) // Vant would not start its time anew for the same text
  if (duration) timer = setTimeout(notice.close, duration)
}

export const toast = (message: string, { icon, duration = 1500, mask: masked }: ToastOptions = {}) =>
  show({ message, ...(icon && { icon: icons[icon], iconPrefix: 'vmr' }), ...(masked && mask) }, duration)

export const showLoading = (message = '加载中') => show({ type: 'loading', message, ...mask })

/** Hides the loading indicator; a toast that has replaced it stays. */
export const hideLoading = () => void (waiting && notice?.close())
/** Shows the loading indicator, which takes the taps, until some work is done. */
export function withLoading<Result>(work: Promise<Result>, message?: string) {
  showLoading(message)
  return work.finally(hideLoading)
}
export const hideToast = () => void (waiting || notice?.close())

let leaveQuestion = () => {}

/** True when the user agreed, false also when they went back instead. */
function ask(question: DialogOptions) {
  leaveQuestion() // there is one at a time
  const left = new Promise<boolean>((leave) => {
    leaveQuestion = () => {
      closeDialog()
      leave(false)
    }
  })
  const closed = openLayer(leaveQuestion)
  const answered = showDialog({ ...question, closeOnPopstate: false }).then(
    () => true,
    () => false,
  )
  return Promise.race([answered, left]).finally(closed)
}

/** Asks a question with two buttons. */
export const confirm = (title: string, message: string, confirmButtonText = '确认', cancelButtonText = '取消') =>
  ask({ title, message, showCancelButton: true, confirmButtonText, cancelButtonText })

/** Tells something that the user must read. */
export const alert = (title: string, message: string, confirmButtonText = '确认') =>
  ask({ title, message, confirmButtonText }).then(() => {})
