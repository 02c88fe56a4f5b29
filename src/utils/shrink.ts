import { readFile, withLoading } from '@/host'

/** What the main server accepts of a picture. */
export const mostBytes = 450 * 1024

/** The canvas as a picture, as sharp as the main server takes it. */
export async function toJpeg(canvas: HTMLCanvasElement) {
  const qualities = [0.9, 0.8, 0.65, 0.5]
  for (const quality of qualities) {
    const content = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, 'image/jpeg', quality))
    if (content && (content.size <= mostBytes || quality === qualities.at(-1))) return content
  }
  throw new Error('the picture could not be drawn')
}

/** The most pixels that iPhones draw. */
const mostPixels = 16e6

/** Draws a photo into a canvas, no larger than this many pixels. */
function draw(photo: HTMLImageElement, area: number, canvas: HTMLCanvasElement) {
  const { naturalWidth: width, naturalHeight: height } = photo
  const scale = Math.min(1, Math.sqrt(area / (width * height)))
  canvas.width = width * scale
  canvas.height = height * scale
  const brush = canvas.getContext('2d')!
  brush.imageSmoothingQuality = 'high'
  brush.fillStyle = '#fff' // where the picture is transparent
  brush.fillRect(0, 0, canvas.width, canvas.height)
  brush.drawImage(photo, 0, 0, canvas.width, canvas.height)
}

/** One photo at a time: a cheap phone hasn't the memory to open nine. */
let last: Promise<unknown> = Promise.resolve()

/**
 * Draws a photo of the phone's anew: small enough for the main server and a slow network, and without the place where it
 * was taken. The path stays the same when it can't be read.
 */
export function shrinkPicture(path: string) {
  const shrunk = last.then(() => shrink(path))
  last = shrunk.catch(() => {})
  return shrunk
}

async function shrink(path: string) {
  const photo = Object.assign(new Image(), { src: path })
  try {
    await photo.decode()
  } catch {
    return path
  }
  const areas = [1600 * 1200, 1000 * 750, 600 * 450] // not lengths: the writing on a long screenshot stays readable
  if ((await readFile(path)).size <= mostBytes) areas.unshift(mostPixels)
  const canvas = document.createElement('canvas')
  let content!: Blob
  for (const area of areas) {
    draw(photo, area, canvas)
    content = await toJpeg(canvas)
    if (content.size <= mostBytes) break
  }
  canvas.width = 0 // iPhones free the memory of old ones late
  return URL.createObjectURL(content)
}

/** A photo as sharp as iPhones can draw it: mostly the same path, as people may cut a small part out of it. */
export async function drawablePicture(path: string) {
  const photo = Object.assign(new Image(), { src: path })
  await new Promise((done) => (photo.onload = photo.onerror = done))
  if (photo.naturalWidth * photo.naturalHeight <= mostPixels) return path
  async function redraw() {
    await photo.decode()
    const canvas = document.createElement('canvas')
    draw(photo, mostPixels, canvas)
    const content = await new Promise<Blob | null>((done) => canvas.toBlob(done, 'image/jpeg', 0.9))
    canvas.width = 0
    return URL.createObjectURL(content!)
  }
  return withLoading(redraw()).catch(() => path)
}
