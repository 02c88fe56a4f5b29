import type { Reading } from './barcodeReader'

// In a thread of its own, for the camera's picture to keep moving. Phones of some years ago also forbid the page, which
// has a content policy, what the reader needs.
const startReader = () => new Worker(new URL('./barcodeReader.ts', import.meta.url), { type: 'module' })
let reader: Worker | undefined

/** One for all looks: iPhones free the memory of old ones late, and then draw nothing any more. */
const canvas = document.createElement('canvas')
const pen = canvas.getContext('2d', { willReadFrequently: true })!

/** The first code in a picture, or in what a video shows now. */
export async function readCode(picture: Blob | HTMLVideoElement | HTMLCanvasElement) {
  const image = picture instanceof Blob ? await createImageBitmap(picture) : picture
  const [width, height] = 'videoWidth' in image ? [image.videoWidth, image.videoHeight] : [image.width, image.height]
  const scale = Math.min(1, 1600 / Math.max(width, height))
  Object.assign(canvas, { width: width * scale, height: height * scale })
  pen.drawImage(image, 0, 0, canvas.width, canvas.height)
  const pixels = pen.getImageData(0, 0, canvas.width, canvas.height)
  canvas.width = 0 // until the next look

  reader ??= startReader()
  const { port1, port2 } = new MessageChannel()
  const reading = await new Promise<Reading>((answered) => {
    port1.onmessage = ({ data }) => answered(data)
    reader!.onerror = () => answered({ failed: true }) // its script did not arrive
    reader!.postMessage(pixels, [port2, pixels.data.buffer])
  })
  if (reading.failed) {
    reader = undefined
    throw new Error('The reader of codes does not run.')
  }
  return reading.code
}
