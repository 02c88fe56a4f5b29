import { expect, it } from 'vitest'
import { readFile } from '@/host'
import { mostBytes, shrinkPicture } from './shrink'

/** A photo full of noise, which hardly compresses. */
async function photo(width: number, height: number) {
  const canvas = Object.assign(document.createElement('canvas'), { width, height })
  const brush = canvas.getContext('2d')!
  const noise = brush.createImageData(width, height)
  for (let i = 0; i < noise.data.length; i++) noise.data[i] = i % 4 === 3 ? 255 : Math.random() * 256
  brush.putImageData(noise, 0, 0)
  return URL.createObjectURL(await new Promise<Blob>((done) => canvas.toBlob((blob) => done(blob!), 'image/png')))
}

it('makes a large photo fit the server, keeps its shape, and leaves alone what it can not read', async () => {
  const small = await readFile(await shrinkPicture(await photo(2000, 1000)))
  expect(small.size).toBeLessThanOrEqual(mostBytes)
  const { width, height } = await createImageBitmap(small)
  expect(width / height).toBeCloseTo(2, 1)

  const film = URL.createObjectURL(new Blob([new Uint8Array(mostBytes + 1)]))
  expect(await shrinkPicture(film)).toBe(film)
})
