/*
 * Runs as a worker that looks for a code in each picture it gets and answers on the port sent
 * along with it.
 */
import { BarcodeDetector, prepareZXingModule } from 'barcode-detector/ponyfill'
import wasm from 'zxing-wasm/reader/zxing_reader.wasm?url'

prepareZXingModule({ overrides: { locateFile: () => wasm } })
const detector = new BarcodeDetector()

export interface Reading {
  code?: { text: string; kind: string }
  failed?: true
}

onmessage = async ({ data: pixels, ports: [answer] }: MessageEvent<ImageData>) => {
  // Without a code in the picture `code` is undefined, which is no failure.
  const reading: Reading = await detector.detect(pixels).then(
    ([found]) => ({ code: found && { text: found.rawValue, kind: found.format } }),
    () => ({ failed: true }),
  )
  answer!.postMessage(reading)
}
