import { device } from './device'
import { DeviceError } from './deviceError'
import { confirm, toast } from './dialogs'
import { pathTo, readFile, transport } from './network'
import { loadPart } from './parts'
import { systemInfo } from './system'

/** A file on this device; `path` leads to it until the app closes. */
export interface PickedFile {
  path: string
  name: string
  /** In bytes. */
  size: number
  /** Such as "image/jpeg". */
  type: string
}
export interface PickedVideo extends PickedFile {
  /** In seconds. */
  duration: number
  width: number
  height: number
  thumbnail: PickedFile
}
interface PickOptions {
  count?: number
  from?: ('album' | 'camera')[]
}

const onDevice = (file: File): PickedFile => ({
  path: pathTo(file),
  name: file.name,
  size: file.size,
  type: file.type,
})

/** A phone takes a while to bring its picker: taps before that are the rest of a double tap, or impatience. */
const comesUp = 2000
let openedAt = 0
const isComingUp = () => Date.now() - openedAt < comesUp

/**
 * Whether `oncancel` tells that somebody has left the picker: on iPhones since iOS 16.4, which also brought `fromAsync`.
 * There a film may take many seconds to come.
 */
const tellsWhenLeft = () => systemInfo().platform === 'ios' && 'fromAsync' in Array

async function pick(kind: 'image' | 'video', { count = 1, from = ['album', 'camera'] }: PickOptions) {
  if (isComingUp()) return []
  // Browsers open the picker only right after a tap; when the app had to wait for something, one more is needed.
  if (navigator.userActivation?.isActive === false && !(await confirm('', '从手机里选择文件', '选择'))) return []
  const input = document.createElement('input')
  Object.assign(input, { type: 'file', accept: `${kind}/*`, multiple: count > 1, hidden: true })
  if (!from.includes('album')) input.capture = 'environment'
  document.body.append(input)
  const closed = new AbortController()
  const files = await new Promise<File[]>((resolve) => {
    input.onchange = () => resolve([...input.files!])
    input.oncancel = () => resolve([])
    openedAt = Date.now()
    input.click()
    if (tellsWhenLeft()) return
    // Browsers of some years ago don't tell that the user left the picker; the next tap does. A photo still comes a
    // moment after the app has the focus again; a later tap ends the wait before its click, which can pick anew.
    const { signal } = closed
    let backAt = Infinity
    addEventListener('focus', () => (backAt = Date.now()), { signal })
    addEventListener(
      'pointerdown',
      () => isComingUp() || (Date.now() - backAt > 1000 ? resolve([]) : setTimeout(resolve, 1000, [])),
      { signal },
    )
  })
  openedAt = 0
  closed.abort()
  input.remove()
  if (files.length > count) toast(`最多选择${count}${kind === 'image' ? '张图片' : '个视频'}`)
  return files.slice(0, count)
}

/** Lets the user pick up to `count` pictures; none when the user changes their mind. */
export const pickImages = async (options: PickOptions = {}) => (await pick('image', options)).map(onDevice)

/** Lets the user pick up to `count` videos; none when the user changes their mind. */
export const pickVideos = async (options: PickOptions = {}) => Promise.all((await pick('video', options)).map(inspect))

async function inspect(file: File): Promise<PickedVideo> {
  const video = Object.assign(document.createElement('video'), { muted: true, playsInline: true, preload: 'auto' })
  const picked = onDevice(file)
  const shown = new Promise<unknown>((resolve) => {
    video.onloadeddata = () => {
      video.pause()
      video.currentTime = Math.min(1, video.duration / 2) // the first frame is often black
    }
    video.onseeked = resolve
    video.onerror = resolve // this phone can't play it; others may
    setTimeout(resolve, 5000)
  })
  video.src = picked.path
  video.play().catch(() => {}) // iPhones load no picture before
  await shown
  const { videoWidth: width, videoHeight: height } = video
  const scale = Math.min(1, 720 / width)
  const canvas = document.createElement('canvas')
  if (width) Object.assign(canvas, { width: width * scale, height: height * scale })
  canvas.getContext('2d')!.drawImage(video, 0, 0, canvas.width, canvas.height)
  const frame = await new Promise<Blob | null>((drawn) => canvas.toBlob(drawn, 'image/jpeg', 0.8))
  const name = `${file.name.replace(/\.\w+$/, '')}.jpg`
  const thumbnail = onDevice(new File([frame!], name, { type: 'image/jpeg' }))
  const duration = Number.isFinite(video.duration) ? video.duration : 0
  return { ...picked, duration, width, height, thumbnail }
}

/** "data:", the media type and the content in Base64. */
export const toDataUrl = (content: Blob) =>
  new Promise<string>((resolve, reject) => {
    const reader = new FileReader()
    reader.onload = () => resolve(reader.result as string)
    reader.onerror = () => reject(reader.error)
    reader.readAsDataURL(content)
  })

/** Saves a picture to the album. */
export async function saveImage(path: string) {
  const content = await readFile(path)
  const kind = /^image\/(\w+)/.exec(content.type)?.[1] ?? 'png'
  return device.handOver(new File([content], `禾川汇${Date.now()}.${kind}`, { type: content.type }))
}

/** Fetches a document for `device.handOver`; nothing when its server doesn't have it. */
export async function fetchDocument(address: string, name: string) {
  const answer = await transport.send(new Request(address))
  if (answer.status !== 200) return
  return new File([await answer.blob()], name, { type: answer.headers.get('Content-Type') ?? '' })
}

/** Shows pictures over the whole screen, to swipe and zoom, beginning with the one at `start`. */
export const previewImages = async (paths: string[], start = 0) =>
  (await loadPart(() => import('./preview'))).previewImages(paths, start)

export async function copyText(text: string) {
  try {
    await navigator.clipboard.writeText(text)
  } catch {
    copyFromField(text) // Android's web views refuse the clipboard
  }
}
function copyFromField(text: string) {
  const typing = document.activeElement as HTMLElement | null
  const field = Object.assign(document.createElement('textarea'), { value: text, readOnly: true }) // no keyboard
  field.style.position = 'fixed'
  document.body.append(field)
  field.select()
  const isCopied = document.execCommand('copy')
  field.remove()
  typing?.focus({ preventScroll: true })
  if (!isCopied) throw new DeviceError('setClipboardData:fail')
}

/** The text on the clipboard; empty when there is none or the user does not show it. */
export const readClipboard = async () => navigator.clipboard?.readText().catch(() => '') ?? ''
