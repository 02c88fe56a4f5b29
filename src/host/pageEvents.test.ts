import { expect, it, onTestFinished } from 'vitest'
import { watchBottom } from './pageEvents'

it('does not ask for ever when what it asks for fails', async () => {
  const view = document.body.appendChild(document.createElement('div'))
  view.style.cssText = 'height: 100px; overflow: auto'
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
  onTestFinished(() => (stop(), view.remove()))
  for (let frame = 0; frame < 20; frame++) await new Promise(requestAnimationFrame)
  expect(asked).toBe(2)
})
