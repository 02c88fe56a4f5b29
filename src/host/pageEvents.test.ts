/*
 * Checks with real layout and frames when `watchBottom` asks for more in a view 100 px high, and
 * when it stops.
 */
import { expect, it, onTestFinished } from 'vitest'
import { watchBottom } from './pageEvents'

function openView() {
  const view = document.body.appendChild(document.createElement('div'))
  view.style.cssText = 'height: 100px; overflow: auto'
  onTestFinished(() => view.remove())
  return view
}
const frames = async (count: number) => {
  for (let frame = 0; frame < count; frame++) await new Promise(requestAnimationFrame)
}

it('asks until the screen is full, also where a row gets its height later', async () => {
  const view = openView()
  const stop = watchBottom(view, () => {
    const row = document.createElement('div')
    row.style.height = '300px'
    setTimeout(() => view.append(row))
    setTimeout(() => (row.style.height = '30px'), 40)
  })
  onTestFinished(stop)
  await frames(60)
  // Asked at the lengths 0, 30, 60, 90 and 120; at 150 the end is 50 px away, no longer less than
  // `distance`.
  expect(view.children).toHaveLength(5)
})

it('does not ask for ever when what it asks for fails', async () => {
  const view = openView()
  view.innerHTML = '<div style="height: 200px"></div>'
  view.scrollTop = 100
  const failure = document.createElement('div')
  failure.textContent = 'Try again'
  let asked = 0
  const stop = watchBottom(view, () => {
    asked++
    failure.remove()
    setTimeout(() => view.append(failure), 40) // some frames later
  })
  onTestFinished(stop)
  await frames(20)
  // Once at 200 px and once with the failure below it; then both lengths are in `toldAt`, however
  // often the failure goes and comes.
  expect(asked).toBe(2)
})
