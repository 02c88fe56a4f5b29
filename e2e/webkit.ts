import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { writeFileSync } from 'node:fs'
import { createServer, type AddressInfo } from 'node:net'
import { fileURLToPath } from 'node:url'
import { patience } from '../scripts/patience'
import { moveClock } from '../src/testing/clock'
import { ahead } from './clock'
import { leaveOnDevice, signedIn } from './device'
import { expect, test as base } from './walk'

export { expect }

/** Keys without a sign of their own, as the driver names them. */
const codes: Record<string, string> = { enter: '\uE007', left: '\uE012' }
const untilDone = { timeout: patience.step }

async function freePort() {
  const server = createServer().listen(0, '127.0.0.1')
  await once(server, 'listening')
  const { port } = server.address() as AddressInfo
  server.close()
  return port
}

/** A phone with Safari's engine, on a screen that nobody sees. It lasts as long as the process that starts it. */
async function startPhone() {
  const screen = spawn('Xvfb', ['-displayfd', '3'], { stdio: ['ignore', 'ignore', 'ignore', 'pipe'] })
  process.once('exit', () => screen.kill()) // and with it the browser
  const [display] = await once(screen.stdio[3]!, 'data')
  const port = await freePort()
  const env = { ...process.env, DISPLAY: `:${display}`.trim(), GDK_BACKEND: 'x11', TZ: 'Asia/Shanghai' }
  const driver = spawn('WebKitWebDriver', [`--port=${port}`], { stdio: 'ignore', env })
  process.once('exit', () => driver.kill())

  async function call(method: 'GET' | 'POST', path: string, order?: object) {
    const signal = AbortSignal.timeout(patience.step)
    const reply = await fetch(`http://127.0.0.1:${port}/${path}`, { method, body: JSON.stringify(order), signal })
    const { value } = await reply.json()
    if (!reply.ok) throw new Error(`${path}: ${value.error} ${value.message}`)
    return value
  }
  await expect(() => call('GET', 'status')).toPass(untilDone)
  const binary = fileURLToPath(new URL('webkit.py', import.meta.url))
  const browser = { 'webkitgtk:browserOptions': { binary, args: [`(${moveClock})(${ahead})`] } }
  const { sessionId } = await call('POST', 'session', { capabilities: { alwaysMatch: browser } })
  const post = (path: string, order: object) => call('POST', `session/${sessionId}/${path}`, order)

  /** Runs a function on the page. */
  const run = <Given extends unknown[], Found>(work: (...given: Given) => Found, ...args: Given): Promise<Found> =>
    post('execute/sync', { script: `return (${work})(...arguments)`, args })
  const script = 'webkit.messageHandlers.inputMethod.postMessage(...arguments)'
  const tellMethod = (order: string) => post('execute/sync', { script, args: [order] })

  return {
    run,
    visit: (url: string) => post('url', { url }),
    screenshot: async () => Buffer.from(await call('GET', `session/${sessionId}/screenshot`), 'base64'),
    /** Taps on a field or a button once a finger can reach it. */
    async tap(name: string) {
      const named = `@placeholder="${name}" or @aria-label="${name}" or self::button[normalize-space()="${name}"]`
      const value = `//*[${named}][not(ancestor::*[@inert])]`
      await expect(async () => {
        const [id] = Object.values(await post('element', { using: 'xpath', value }))
        await post(`element/${id}/click`, {})
      }).toPass(untilDone)
    },
    /** Presses one key after the other: letters, figures, or what has a code. */
    async press(...keys: string[]) {
      const actions = keys.flatMap((key) => ['keyDown', 'keyUp'].map((type) => ({ type, value: codes[key] ?? key })))
      await post('actions', { actions: [{ type: 'key', id: 'keyboard', actions }] })
    },
    /** Composes a word from its letters, as an input method does. */
    async compose(letters: string, word: string) {
      for (let i = 1; i <= letters.length; i++) await tellMethod(`compose ${letters.slice(0, i)}`)
      await tellMethod(`commit ${word}`)
    },
    paste: (text: string) => tellMethod(`paste ${text}`),
    /** What stands in the field that has the cursor; in a formatted text, its lines. */
    typed: () =>
      run(() => {
        const field = document.activeElement as HTMLInputElement
        return field.value ?? Array.from(field.children, (line) => line.textContent)
      }),
  }
}

export const test = base.extend<object, { phone: Awaited<ReturnType<typeof startPhone>> }>({
  phone: [async ({}, use) => use(await startPhone()), { scope: 'worker' }],
  faults: ({}, use) => use([]), // nobody hears of errors on its pages
  open: async ({ phone, origin }, use, info) => {
    await fetch(`${origin}sandbox/restart`, { method: 'POST' })
    await use(async (address, { as = 'buyer', stored } = {}) => {
      await phone.visit(`${origin}images/1f33e.svg`)
      await phone.run(() => localStorage.clear())
      await phone.run(leaveOnDevice, { ...(as !== 'nobody' && signedIn(as)), ...stored })
      await phone.visit(`${origin}#${address}`)
    })
    if (info.status !== info.expectedStatus) writeFileSync(info.outputPath('page.png'), await phone.screenshot())
  },
})
