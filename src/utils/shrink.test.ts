/*
 * Gives shrinkPicture pictures that are made on the spot, and decodes or reads what comes back.
 * Full noise stays too large for the server at first, which drives it through lower qualities and
 * smaller areas.
 */
import { expect, it } from 'vitest'
import { readFile } from '@/host'
import { photo } from '@/testing/picker'
import { mostBytes, shrinkPicture } from './shrink'

/** A photo full of noise, which hardly compresses, or with this many lines of it. */
async function noise(width: number, height: number, lines = height) {
  const canvas = Object.assign(document.createElement('canvas'), { width, height })
  const brush = canvas.getContext('2d')!
  const grain = brush.createImageData(width, lines)
  // Every fourth byte is the opacity; 255 keeps the noise solid.
  for (let i = 0; i < grain.data.length; i++) grain.data[i] = i % 4 === 3 ? 255 : Math.random() * 256
  brush.putImageData(grain, 0, 0)
  return URL.createObjectURL(await new Promise<Blob>((done) => canvas.toBlob((blob) => done(blob!), 'image/png')))
}

it('makes a large photo fit the server, keeps its shape, and leaves alone what it can not read', async () => {
  const small = await readFile(await shrinkPicture(await noise(2000, 1000)))
  expect(small.size).toBeLessThanOrEqual(mostBytes)
  const { width, height } = await createImageBitmap(small)
  // Sides are cut to whole pixels, so the ratio may be slightly off.
  expect(width / height).toBeCloseTo(2, 1)

  // Zero bytes are no picture: decoding fails, and the path comes back although the file is too
  // large.
  const film = URL.createObjectURL(new Blob([new Uint8Array(mostBytes + 1)]))
  expect(await shrinkPicture(film)).toBe(film)
})

// One line of noise makes a small file, so 16e6 pixels are allowed and 750 stays. With 400 lines
// the first area is 1,920,000 of 3,750,000 pixels: 750 times 0.7155 gives 536.
it.each([
  ['a small file keeps its width', 1, 750],
  ['a large one has as much of it as its area allows', 400, 536],
])('keeps a long screenshot readable: %s', async (_, lines, width) => {
  const sent = await createImageBitmap(await readFile(await shrinkPicture(await noise(750, 5000, lines))))
  expect(sent.width).toBe(width)
})

it('leaves out of a small photo where it was taken', async () => {
  const taken = new Uint8Array(await (await photo()).arrayBuffer())
  const note = new TextEncoder().encode('Exif\0\0GPS 30.63, 103.67')
  const [start, rest] = [taken.slice(0, 2), taken.slice(2)]
  // The segment's length counts its own two bytes, hence the 2; it must stay below 256, as the
  // upper byte is 0.
  const marked = new Blob([start, new Uint8Array([0xff, 0xe1, 0, note.length + 2]), note, rest], { type: 'image/jpeg' })
  const sent = await readFile(await shrinkPicture(URL.createObjectURL(marked)))
  expect(sent.type).toBe('image/jpeg')
  expect(await sent.text()).not.toContain('GPS')
})
