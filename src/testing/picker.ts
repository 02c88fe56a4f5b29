import { vi } from 'vitest'

/** A photo of one colour, made as large as it should be. */
export async function photo(name = 'photo.jpg', bytes = 0) {
  const canvas = Object.assign(document.createElement('canvas'), { width: 120, height: 90 })
  Object.assign(canvas.getContext('2d')!, { fillStyle: 'green' }).fillRect(0, 0, 120, 90)
  const type = name.toLowerCase().endsWith('.png') ? 'image/png' : 'image/jpeg'
  const drawn = await new Promise<Blob>((resolve) => canvas.toBlob((content) => resolve(content!), type))
  return new File([drawn, new Uint8Array(Math.max(0, bytes - drawn.size))], name, { type })
}

/** What the user picks when the phone's picker opens the next time. */
export function willPick(...files: File[]) {
  const picked = new DataTransfer()
  for (const file of files) picked.items.add(file)
  const opened = vi.spyOn(HTMLInputElement.prototype, 'click').mockImplementation(function (this: HTMLInputElement) {
    opened.mockRestore()
    this.files = picked.files
    this.dispatchEvent(new Event('change'))
  })
}
