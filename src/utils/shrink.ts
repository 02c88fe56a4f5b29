import { readFile } from '@/host'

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

/** Makes a photo of the phone's small enough for the main server; what can't be read stays as it is. */
export async function shrinkPicture(path: string) {
  const photo = await readFile(path)
  if (photo.size <= mostBytes) return path
  const picture = await createImageBitmap(photo).catch(() => undefined)
  if (!picture) return path
  const canvas = document.createElement('canvas')
  const brush = canvas.getContext('2d')!
  for (const side of [1600, 1000, 600]) {
    const scale = Math.min(1, side / Math.max(picture.width, picture.height))
    canvas.width = picture.width * scale
    canvas.height = picture.height * scale
    brush.fillStyle = '#fff' // where the picture is transparent
    brush.fillRect(0, 0, canvas.width, canvas.height)
    brush.drawImage(picture, 0, 0, canvas.width, canvas.height)
    const content = await toJpeg(canvas)
    if (content.size <= mostBytes) return URL.createObjectURL(content)
  }
  return path
}
