/*
 * Makes one walk for each address found in the route table, opened as its entry in openings says.
 * Once the page is quiet it is scrolled to its end and examined, and complaints about pictures,
 * width, tap targets and accessibility are pushed to faults together, so that one doesn't hide the
 * others. The functions given to evaluate run in the browser and can't use anything else from this
 * module.
 */
import { readFileSync } from 'node:fs'
import axe from 'axe-core'
import type { Page } from 'playwright/test'
import type { Address } from '../src/host'
import { openings } from './routes'
import { expect, test } from './walk'

const table = readFileSync(new URL('../src/app/routes.ts', import.meta.url), 'utf8')
/**
 * Reads the table as text: an indented line that starts with 'pages/home/home': gives
 * /pages/home/home. A key without quotes or indentation would get no walk.
 */
const pages = Array.from(table.matchAll(/^ +'(.+?)':/gm), ([, route]) => `/${route}` as Address)

const settled = (page: Page) => page.waitForLoadState('networkidle', { timeout: 5000 }).catch(() => {}) // some pages keep asking

for (const address of pages) {
  // Without an entry the page opens by its bare address and has to stay there.
  const { query, leadsTo = address, ...start } = openings[address] ?? {}

  test(address, async ({ page, open, faults }) => {
    await open(query ? `${address}?${query}` : address, start)
    await settled(page)
    expect(page.url(), 'the page stays open').toContain(`#${leadsTo}`)
    const keepPictures = process.env.WALK_PICTURES ? picturesOf(page, address) : undefined
    await keepPictures?.('')
    await page.evaluate(scrollDown)
    await settled(page)
    await keepPictures?.('-end')

    faults.push(...(await page.evaluate(looksPoor)), ...(await hardToTap(page)))
    // This defines axe on the window, where isInaccessible picks it up, so it has to run first.
    await page.evaluate(axe.source)
    faults.push(...(await page.evaluate(isInaccessible)))
  })
}

/** Takes pictures of what is on the screen of a small phone, with letters of the usual size and with large ones. */
const picturesOf = (page: Page, address: string) => async (part: string) => {
  const size = page.viewportSize()!
  await page.setViewportSize({ width: 360, height: 720 })
  for (const [letters, name] of Object.entries({ 1: '', 1.3: '-large' })) {
    await page.evaluate((scale) => document.documentElement.style.setProperty('--letters', scale), letters)
    await page.waitForTimeout(300)
    // The end of the home page with large letters becomes pages.home.home-end-large.png.
    const path = `${process.env.WALK_PICTURES}/${address.slice(1).replaceAll('/', '.')}${part}${name}.png`
    await page.screenshot({ path })
  }
  await page.evaluate(() => document.documentElement.style.removeProperty('--letters'))
  await page.setViewportSize(size)
}

/** Lets everything load that waits to be seen. */
function scrollDown() {
  for (const part of document.querySelectorAll('.page:not([inert]) *')) part.scrollTop = part.scrollHeight
}

function looksPoor() {
  // Complete but without a width means that loading failed; pictures still on their way don't
  // count.
  const missing = [...document.images].filter((picture) => picture.complete && !picture.naturalWidth)
  const parts = [...document.querySelectorAll('.page:not([inert]) *')]
  const tooWide = parts.filter((part) => {
    // Only what scrolls down and is taller than half the screen counts, so rows meant to be swiped
    // sideways raise no complaint.
    const scrollsDown = /auto|scroll/.test(getComputedStyle(part).overflowY) && part.clientHeight > innerHeight / 2
    return scrollsDown && part.scrollWidth > part.clientWidth + 1
  })
  return [
    ...missing.map((picture) => `missing picture: ${picture.currentSrc}`),
    ...tooWide.map((part) => {
      const edge = part.getBoundingClientRect().right + 1
      const widest = [...part.querySelectorAll('*')].find((inner) => inner.getBoundingClientRect().right > edge)
      return `wider than the screen: ${(widest ?? part).outerHTML.replace(/\s+/g, ' ').slice(0, 200)}`
    }),
  ]
}

/** Looks again while lists grow: until they have, their last row may lie under what floats over the page. */
async function hardToTap(page: Page) {
  let found: string[] = []
  for (let looks = 0; looks < 5; looks++) {
    found = await page.evaluate(isHardToTap)
    if (!found.length) break
    await page.waitForTimeout(500)
    await settled(page)
  }
  return found
}

/** A finger needs 44px, and finds the edge of the screen by itself. */
function isHardToTap() {
  const fields = [...document.querySelectorAll('.page:not([inert]) :is(button, input, select, textarea)')]
  // A field within a label is judged by the label, as a tap there reaches it too; the Set keeps a
  // shared label from being judged twice.
  return [...new Set(fields.map((field) => field.closest('label') ?? field))].flatMap((part) => {
    part.scrollIntoView({ block: 'center', inline: 'nearest', behavior: 'instant' })
    const { left, top, width, height } = part.getBoundingClientRect()
    const takes = (right: number, down: number) => {
      // Points outside the screen are moved to 1px within it: 20px to the left of a centre at 15
      // would be -5, and is probed at 1.
      const x = Math.min(Math.max(1, left + width / 2 + right), innerWidth - 1)
      const y = Math.min(Math.max(1, top + height / 2 + down), innerHeight - 1)
      return part.contains(document.elementFromPoint(x, y))
    }
    const isThere = width && takes(0, 0) // not hidden, nor covered
    const reach = 20
    if (!isThere || (takes(0, -reach) && takes(0, reach) && takes(-reach, 0) && takes(reach, 0))) return []
    const size = `${Math.round(width)} x ${Math.round(height)}`
    return [`too small for a finger (${size}): ${part.outerHTML.replace(/\s+/g, ' ').slice(0, 200)}`]
  })
}

async function isInaccessible() {
  const { axe } = window as unknown as { axe: typeof import('axe-core') }
  // Their colours stay, however weak.
  const agreed = ['.button.cart', 'mark.hit', 'mark.clause', '.strip *', '.read-state', '.project-state'].join()
  axe.configure({ rules: [{ id: 'color-contrast', selector: `:not(${agreed})` }] })
  // Vant gives the text of its dialogs where an id belongs, and takes its toasts for dialogs.
  const context = { exclude: ['.van-dialog', '.van-toast'] }
  const { violations } = await axe.run(context, { resultTypes: ['violations'] })
  // Lists each element by itself, with the message of its first check or else the help of the
  // rule.
  return violations
    .filter(({ impact }) => impact === 'serious' || impact === 'critical')
    .flatMap(({ help, nodes }) => nodes.map(({ html, any }) => `${any[0]?.message ?? help}: ${html}`))
}
