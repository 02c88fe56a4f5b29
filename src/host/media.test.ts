/*
 * Runs picking, scanning, copying, previewing and handing over in a real browser, with the phone's
 * answers staged. Where the result matters, `willPick` gets the files before the picker opens.
 * Where the timing inside `pick` matters, `openSilently` taps, stops the clock and mutes the
 * input's click, and the test itself sends focus, pointerdown, change or cancel. A test must let
 * its pick finish: `openedAt` is shared by the whole module, and a recent one makes the next pick
 * return nothing.
 */
import { renderSVG } from 'uqr'
import { expect, it, onTestFinished, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import fields from '../../sandbox/files/videos/fields.webm'
import { usePhone } from '@/testing/device'
import { willPick } from '@/testing/picker'
import { device } from './device'
import { copyText, pickImages, pickVideos, previewImages, toDataUrl } from './media'
import { readFile } from './network'

/** Browsers open their picker only after a tap. */
async function tap() {
  const button = document.body.appendChild(document.createElement('button'))
  button.append('选') // an empty one has no size where the app's looks are loaded
  // Leaves the page with the user activation that `pick` looks for; without it, `pick` would wait
  // at its own question first.
  await userEvent.click(button)
  button.remove()
}

/** The picker opens and tells nothing. */
async function openSilently() {
  await tap()
  // From here `Date.now()` and the timeouts of `pick` move only with `advanceTimersByTime`.
  // Activation runs on the browser's own clock, so a minute of faked time doesn't use it up.
  vi.useFakeTimers()
  // `pick` makes its input itself and hands it to nobody; a spy on the prototype keeps it as the
  // `this` of the call, for `answer`.
  const opened = vi.spyOn(HTMLInputElement.prototype, 'click').mockImplementation(() => {})
  onTestFinished(() => opened.mockRestore())
  return opened
}

function answer(opened: Awaited<ReturnType<typeof openSilently>>, file: File) {
  const input = opened.mock.contexts[0] as HTMLInputElement
  // A `FileList` can't be constructed, but a `DataTransfer` holds one. Setting `files` from a
  // script fires no event, hence the `change` below.
  const picked = new DataTransfer()
  picked.items.add(file)
  input.files = picked.files
  input.dispatchEvent(new Event('change'))
}

it('hands over picked pictures with what is known of them, and no more than asked for', async () => {
  await tap()
  willPick(...['a', 'b', 'c'].map((name) => new File([name], `${name}.JPG`, { type: 'image/jpeg' })))
  const [first, ...others] = await pickImages({ count: 2 })
  expect(first).toMatchObject({ name: 'a.JPG', size: 1, type: 'image/jpeg' })
  expect(others).toHaveLength(1)
  expect(await toDataUrl(await readFile(first!.path))).toBe('data:image/jpeg;base64,YQ==')
})

it('keeps the picture of the picker that a double tap has opened', async () => {
  const opened = await openSilently()
  const first = pickImages()
  dispatchEvent(new PointerEvent('pointerdown'))
  expect(await pickImages()).toEqual([])
  expect(opened).toHaveBeenCalledOnce()

  // No time had passed since the opening, so the pointerdown was ignored as part of the double
  // tap. Had it counted, a timer of 1000 ms could have emptied `first` within this minute.
  vi.advanceTimersByTime(60_000)
  answer(opened, new File(['a'], 'a.jpg'))
  expect(await first).toMatchObject([{ name: 'a.jpg' }])
})

it('waits for what an iPhone still prepares, however often the page is touched', async () => {
  usePhone('ios')
  const opened = await openSilently()
  const picked = pickImages()
  dispatchEvent(new FocusEvent('focus'))
  // The first round is already 5000 ms after opening and focus, beyond the 2000 and 1000 that
  // `pick` allows where nothing tells that the picker was left. There this tap would end the wait
  // with nothing.
  for (let i = 0; i < 3; i++) {
    vi.advanceTimersByTime(5000)
    dispatchEvent(new PointerEvent('pointerdown'))
  }
  answer(opened, new File(['a'], 'a.jpg'))
  expect(await picked).toMatchObject([{ name: 'a.jpg' }])
})

it('picks anew at the first tap after a picker that told nothing when it was left', async () => {
  const opened = await openSilently()
  const first = pickImages()
  vi.advanceTimersByTime(10_000)
  dispatchEvent(new FocusEvent('focus'))
  // Past the 1000 ms in which a photo may still come after the focus, so the pointerdown ends the
  // wait at once; after 500 it would only start a timer.
  vi.advanceTimersByTime(1500)
  dispatchEvent(new PointerEvent('pointerdown'))
  expect(await first).toEqual([])
  const second = pickImages()
  // True without awaiting `second`: while the activation of the tap lasts, `pick` runs up to its
  // click without a pause.
  expect(opened).toHaveBeenCalledTimes(2)
  ;(opened.mock.contexts[1] as HTMLInputElement).dispatchEvent(new Event('cancel'))
  await second
})

/** Nothing of a film is there before it plays. */
function loadLate() {
  // Taken before the spies are in place: read later, the setter and `play` would be the mocks,
  // which would then call themselves.
  const { src } = Object.getOwnPropertyDescriptors(HTMLMediaElement.prototype)
  const { play } = HTMLMediaElement.prototype
  const addresses = new WeakMap<HTMLMediaElement, string>()
  const told = vi.spyOn(HTMLMediaElement.prototype, 'src', 'set').mockImplementation(function (
    this: HTMLMediaElement,
    address,
  ) {
    addresses.set(this, address)
  })
  const played = vi.spyOn(HTMLMediaElement.prototype, 'play').mockImplementation(function (this: HTMLMediaElement) {
    src.set!.call(this, addresses.get(this)!)
    return play.call(this)
  })
  onTestFinished(() => {
    told.mockRestore()
    played.mockRestore()
  })
}

it.each(['android', 'ios'] as const)('tells the length of a video and takes a picture from it: %s', async (phone) => {
  if (phone === 'ios') loadLate()
  await tap()
  willPick(new File([await readFile(fields)], '插秧.webm', { type: 'video/webm' }))
  const [video] = await pickVideos()
  expect(video).toMatchObject({
    duration: expect.closeTo(8, 1),
    width: 640,
    height: 360,
    thumbnail: { name: '插秧.jpg', type: 'image/jpeg' },
  })
  const drawn = await createImageBitmap(await readFile(video!.thumbnail.path))
  expect(drawn.width).toBe(640)
  const brush = document.createElement('canvas').getContext('2d')!
  brush.drawImage(drawn, 0, 0)
  // `inspect` takes the frame at second 1, the lesser of 1 and 8 / 2. The point lies within the
  // 300 × 150 px of a canvas without a given size.
  expect(brush.getImageData(100, 100, 1, 1).data.slice(0, 3)).not.toEqual(new Uint8ClampedArray(3)) // not black
})

it('reads a code from a picture when there is no camera', async () => {
  const svg = new Image()
  svg.src = `data:image/svg+xml,${encodeURIComponent(renderSVG('1001', { pixelSize: 8 }))}`
  await svg.decode()
  const canvas = Object.assign(document.createElement('canvas'), { width: 300, height: 300 })
  canvas.getContext('2d')!.drawImage(svg, 0, 0, 300, 300)
  const picture = new Promise<Blob>((drawn) => canvas.toBlob((blob) => drawn(blob!)))

  const code = device.scan()
  await expect.element(page.getByText('相机用不了，可以从相册里选一张带码的图片')).toBeVisible()
  willPick(new File([await picture], 'code.png', { type: 'image/png' }))
  await page.getByRole('button', { name: '从相册选取' }).click()
  expect(await code).toEqual({ text: '1001', kind: 'qr_code' })
})

it('shows pictures over the whole screen', async () => {
  const picture = `data:image/svg+xml,${encodeURIComponent(renderSVG('1', { pixelSize: 8 }))}`
  await previewImages([picture, picture], 1)
  await expect.element(page.getByText('2 / 2')).toBeVisible()
  document.querySelector<HTMLElement>('.van-image-preview__close-icon')!.click()
  await expect.element(page.getByText('2 / 2')).not.toBeInTheDocument()
})

it('copies a text where the clipboard is refused, and goes on with what is being typed', async () => {
  const refused = vi.spyOn(navigator.clipboard, 'writeText').mockRejectedValue(new DOMException('', 'NotAllowedError'))
  const typing = document.body.appendChild(document.createElement('input'))
  onTestFinished(() => {
    refused.mockRestore()
    typing.remove()
  })
  // `copyFromField` removes its field right after copying, so the text is read while the event is
  // being handled.
  const copied = new Promise((resolve) =>
    addEventListener('copy', ({ target }) => resolve((target as HTMLTextAreaElement).value), { once: true }),
  )
  await userEvent.click(typing)
  await copyText('收货人：林晓雨\n1号')
  expect(await copied).toBe('收货人：林晓雨\n1号')
  expect(document.activeElement).toBe(typing)
})

it('asks for one more tap where an iPhone has waited too long for a file, and fails when its user changes their mind', async () => {
  usePhone('ios')
  const share = vi.fn<Navigator['share']>(() => Promise.reject(new DOMException('', 'AbortError')))
  vi.stubGlobal('navigator', Object.assign(Object.create(navigator), { canShare: () => true, share }))
  onTestFinished(() => void vi.unstubAllGlobals())
  const file = new File(['1'], '账本.csv')
  // Used up in this order: refused, then accepted after the tap on the button. The second
  // `handOver` makes the third call, which falls back to the AbortError above.
  share.mockRejectedValueOnce(new DOMException('', 'NotAllowedError')).mockResolvedValueOnce()
  const done = device.handOver(file)
  await expect.element(page.getByText('文件已经准备好')).toBeVisible()
  await page.getByRole('button', { name: '打开' }).click()
  await done
  expect(share).toHaveBeenCalledTimes(2)
  await expect(device.handOver(file)).rejects.toThrow('cancel')
})

it('says so where a web view can save no file', async () => {
  usePhone('android')
  // Android's web views mark themselves with `wv` in the user agent.
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue('Linux; Android 14; Pixel 8; wv)')
  await expect(device.handOver(new File(['1'], '码.png'))).rejects.toThrow('cancel')
  await expect.element(page.getByText('这里还不能保存文件')).toBeVisible()
})
