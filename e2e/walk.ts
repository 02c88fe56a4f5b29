import { expect, test as base, type Page } from 'playwright/test'
import { preview } from 'vite'
import type { Hero } from '../sandbox/account/people'
import type { Address, Stored } from '../src/host'
import { moveClock } from '../src/testing/clock'
import { ahead } from './clock'
import { leaveOnDevice, signedIn } from './device'

export { expect }

export interface Start {
  /** Who is signed in: the buyer, unless told otherwise. */
  as?: Hero | 'nobody'
  /** What other pages have left on the device. */
  stored?: Partial<Stored>
}

/** Hears everything that goes wrong behind a page. */
function listen(page: Page) {
  const faults: string[] = []
  page.on('pageerror', (error) => faults.push(`script error: ${error.stack ?? error}`))
  page.on('console', (message) => {
    const isNew = !message.text().startsWith('Failed to load resource') // told below, with its address
    if (message.type() === 'error' && isNew) faults.push(`console: ${message.text()}`)
  })
  page.on('requestfailed', (request) => {
    const why = request.failure()?.errorText
    if (why !== 'net::ERR_ABORTED') faults.push(`${why}: ${request.url()}`)
  })
  page.on('response', (response) => {
    const isPicture = response.request().resourceType() === 'image'
    if (response.status() >= 400) faults.push(`${response.status()}: ${response.url()}`)
    else if (isPicture && response.headers()['content-type']?.startsWith('text/'))
      faults.push(`no picture at ${response.url()}`)
  })
  return faults
}

interface Tools {
  /** What went wrong so far; anything in it fails the walk. */
  faults: string[]
  /** Opens the app at a page. */
  open(address: Address | `${Address}?${string}`, start?: Start): Promise<void>
}

export const test = base.extend<Tools, { origin: string }>({
  // A server for each worker, and a world for each walk: none meets what another did.
  origin: [
    async ({}, use) => {
      const server = await preview({
        preview: { port: 0 },
        build: { outDir: process.env.WALK_DIST },
        logLevel: 'error',
      })
      await use(server.resolvedUrls!.local[0])
      await server.close()
    },
    { scope: 'worker' },
  ],

  faults: [
    async ({ page }, use) => {
      const faults = listen(page)
      await use(faults)
      const all = [...new Set(faults)].join('\n')
      if (all) throw Object.assign(new Error(all), { stack: all }) // where it is thrown tells nothing
    },
    { auto: true },
  ],

  open: async ({ page, origin }, use) => {
    await fetch(`${origin}sandbox/restart`, { method: 'POST' })
    await page.context().addInitScript(moveClock, ahead)
    await use(async (address, { as = 'buyer', stored } = {}) => {
      await page.goto(`${origin}images/1f33e.svg`) // any address of the app's that starts nothing
      await page.evaluate(leaveOnDevice, { ...(as !== 'nobody' && signedIn(as)), ...stored })
      await page.goto(`${origin}#${address}`)
    })
  },
})
