// Prints what the app costs on a cheap phone with a slow network, beside what it may cost.
import { rmSync } from 'node:fs'
import { chromium, devices } from 'playwright'
import { build, preview, runnerImport } from 'vite'
import { findChromium } from './chromium.mjs'

/**
 * The keys are only words for the printout; the values are put after "#" in the address, so each
 * of these pages is measured as the one a visitor opens first.
 */
const firstScreens = {
  home: '/pages/home/home',
  market: '/pages/market/market',
  community: '/pages/community/community',
  messages: '/pages/msg/msg',
  mine: '/pages/mine/mine',
}
const follows = '/package3/pages/mimelist/fans/fans?type=1'
const fans = '/package3/pages/mimelist/fans/fans?type=2&id=1002'

/**
 * The process id keeps two benches that run at once from overwriting each other's build. The last
 * line of the script removes the folder.
 */
const outDir = `node_modules/.bench/${process.pid}`
process.env.VITE_CONFIG_NATIVE_IGNORE_WARNING = 'true'
await build({ build: { outDir }, logLevel: 'warn' })
/**
 * Port 0 lets the system pick a free port, so the address must be read from the server afterwards.
 */
const server = await preview({ preview: { port: 0 }, build: { outDir }, logLevel: 'error' })
// Not before the build, which would become one for development.
const { module: device } = await runnerImport('./e2e/device.ts')
const origin = server.resolvedUrls.local[0]
const browser = await chromium.launch({ executablePath: findChromium() })

const show = (what, value, limit = '') => console.log(`  ${what.padEnd(36)}${value.padStart(10)}   ${limit}`)
/**
 * Sorts the given array in place and takes the middle: index 1 of three runs, index 2 of five. One
 * slow outlier therefore does not count.
 */
const median = (values) => values.sort((a, b) => a - b)[values.length >> 1]
const kB = (bytes) => `${(bytes / 1000).toFixed(1)} kB`
const ms = (time) => `${Math.round(time)} ms`
const sleep = (time) => new Promise((resolve) => setTimeout(resolve, time))

/** A phone with a processor 4 times slower than this machine's, on which the buyer has signed in. */
async function takePhone() {
  const context = await browser.newContext({ ...devices['Pixel 7'], reducedMotion: 'reduce' })
  const page = await context.newPage()
  // What a page stores belongs to its origin, so the phone must be on this origin before anything
  // can be left on it. A picture does that without starting the app.
  await page.goto(`${origin}images/1f33e.svg`)
  await page.evaluate(device.leaveOnDevice, device.signedIn('buyer'))
  const tools = await context.newCDPSession(page)
  await tools.send('Emulation.setCPUThrottlingRate', { rate: 4 })
  return { page, tools }
}

async function firstOpening(address) {
  const { page, tools } = await takePhone()
  // Throughput is given in bytes per second: 1.6 Mbps become 200,000 and 750 kbps become 93,750.
  const slow = { offline: false, latency: 150, downloadThroughput: 1.6e6 / 8, uploadThroughput: 750e3 / 8 }
  await tools.send('Network.emulateNetworkConditions', slow)
  const files = []
  page.on('requestfinished', (request) => {
    // Answers from the sandbox are left out, so that the sizes below count only what the app
    // itself loads.
    if (!request.url().includes('/sandbox/')) files.push(request)
  })
  await page.goto(`${origin}#${address}`, { waitUntil: 'networkidle' })
  await sleep(3000) // a busy machine takes a while from the services' answers to the pictures
  await page.waitForFunction(() => performance.getEntriesByName('first-contentful-paint').length)

  const times = await page.evaluate(async () => {
    const [paint] = performance.getEntriesByName('first-contentful-paint')
    // Gets entries of a type from before this call too, thanks to `buffered`. Without any entry
    // the observer never calls back, so after 500 ms the timer answers with an empty list;
    // whichever comes second is ignored.
    const seen = (type) =>
      new Promise((resolve) => {
        new PerformanceObserver((found) => resolve(found.getEntries())).observe({ type, buffered: true })
        setTimeout(resolve, 500, [])
      })
    const largest = (await seen('largest-contentful-paint')).at(-1)
    const moved = (await seen('layout-shift')).reduce((sum, { value }) => sum + value, 0)
    // Only the part of a long task beyond 50 ms counts as blocking: tasks of 120 and 70 ms make 70
    // + 20 = 90 ms.
    const blocked = (await seen('longtask')).reduce((sum, { duration }) => sum + duration - 50, 0)
    return { paint: paint.startTime, largest: largest.startTime, moved, blocked }
  })
  const sizeOf = async (type) => {
    const sizes = await Promise.all(files.filter((file) => file.resourceType() === type).map((file) => file.sizes()))
    return sizes.reduce((sum, { responseBodySize }) => sum + responseBodySize, 0)
  }
  const sizes = { script: await sizeOf('script'), styles: await sizeOf('stylesheet') }
  await page.context().close()
  return { ...times, ...sizes }
}

for (const [name, address] of Object.entries(firstScreens)) {
  // Each run takes a new phone with an empty cache, and one waits for the other so that they don't
  // compete for the processor.
  const runs = [await firstOpening(address), await firstOpening(address), await firstOpening(address)]
  const middle = (what) => median(runs.map((run) => run[what]))
  console.log(`\nFirst screen of ${name} (150 ms latency, 1.6 Mbps, slow processor)`)
  show('script, compressed', kB(middle('script')), name === 'home' ? 'at most 90 kB' : '')
  show('styles, compressed', kB(middle('styles')))
  show('first paint', ms(middle('paint')), 'at most 1800 ms')
  show('largest paint', ms(middle('largest')), 'at most 2500 ms')
  show('moved while loading', middle('moved').toFixed(3), 'none')
  show('blocked', ms(middle('blocked')), 'at most 200 ms')
}

/** The services know too little for long lists: every further page shows the first one again, with other ids. */
const repeat = (page, path, id, rowsOf) =>
  page.route(`**${path}`, async (route) => {
    // The page number is taken out of the question and kept for the ids. On page 2, id 17 becomes
    // 2000017, while page 0 keeps its ids; without this, rows of different pages would share their
    // ids.
    const { current_page, ...asked } = route.request().postDataJSON()
    const reply = await route.fetch({ postData: { ...asked, current_page: 0 } })
    const answer = await reply.json()
    for (const row of rowsOf(answer)) row[id] += current_page * 1e6
    await route.fulfill({ response: reply, json: answer })
  })

async function scrollMarket() {
  const { page, tools } = await takePhone()
  await repeat(page, '/api/ma/goods/goodsList', 'goods_id', ({ data }) => data)
  await tools.send('Performance.enable')
  const metric = async (wanted) =>
    (await tools.send('Performance.getMetrics')).metrics.find(({ name }) => name === wanted).value
  await page.goto(`${origin}#${firstScreens.market}`, { waitUntil: 'networkidle' })
  await sleep(6000) // until all categories have their first goods

  /** Scrolls on at the speed of a thumb, past this many cards; tells the longest frame and the work for each card. */
  async function pass(cards) {
    // TaskDuration counts seconds since the page began, so the work of one pass is the difference
    // of two readings, times 1000 for milliseconds.
    const before = await metric('TaskDuration')
    const frame = await page.locator('.scroll-area').evaluate(async (view, cards) => {
      // Cards stand two to a row, so 100 cards are 50 times the height of the element around a
      // card.
      const end = view.scrollTop + (cards / 2) * view.querySelector('.goods-card').parentElement.offsetHeight
      let longest = 0
      // The browser may round `scrollTop`, so arriving within a pixel of the end is enough;
      // waiting for the exact value might never finish.
      for (let last = performance.now(); view.scrollTop < end - 1;) {
        view.scrollTop = Math.min(view.scrollTop + 60, end)
        const now = await new Promise(requestAnimationFrame)
        longest = Math.max(longest, now - last)
        last = now
      }
      return longest
    }, cards)
    return { frame, work: (((await metric('TaskDuration')) - before) * 1000) / cards }
  }
  // Together 1000 goods. The first and last pass are equally long, so their work for each card
  // shows whether the list slows down as it grows.
  const parts = [await pass(100), await pass(800), await pass(100)]
  await tools.send('HeapProfiler.collectGarbage')
  console.log('\nThe market scrolled past a thousand goods (slow processor)')
  show('script memory', `${((await metric('JSHeapUsedSize')) / 1e6).toFixed(1)} MB`, 'at most 40 MB')
  show('longest frame', ms(Math.max(...parts.map(({ frame }) => frame))), 'at most 100 ms')
  show('work for each of the last goods', ms(parts[2].work), `${ms(parts[0].work)} for each of the first`)
  await page.context().close()
}
await scrollMarket()

const { page, tools } = await takePhone()
await repeat(page, '/api/farmerFansList', 'user_id', ({ data }) => data.list)
/**
 * The locator is looked up anew at each use, so it means whichever page is on top at that moment,
 * not the one that was there first.
 */
const view = page.locator('.page:not([inert]) .view')
const position = () => view.evaluate((view) => view.scrollTop)

/**
 * Garbage is collected first, so that the numbers show what is still held rather than what merely
 * awaits collection.
 */
async function costs() {
  await tools.send('HeapProfiler.collectGarbage')
  const { metrics } = await tools.send('Performance.getMetrics')
  return Object.fromEntries(metrics.map(({ name, value }) => [name, value]))
}

/**
 * Changes only the hash, so the document stays loaded and the page below can be kept. `void` keeps
 * the assigned value from being sent back.
 */
const cover = (address) => page.evaluate((address) => void (location.hash = address), address)

/** Goes back to a covered page, and tells how long that took until it was painted. */
const uncover = () =>
  page.evaluate(async () => {
    // The last page is the one on top, the one before it is covered. It must be found before going
    // back, which changes the order.
    const below = [...document.querySelectorAll('.page')].at(-2)
    const start = performance.now()
    history.back()
    while (below.inert) await new Promise((resolve) => setTimeout(resolve))
    // A frame's callback runs before painting; the timeout set within it runs after, so the
    // painting is part of the measured time.
    await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)))
    return performance.now() - start
  })

await tools.send('Performance.enable')
await page.goto(`${origin}#${fans}`, { waitUntil: 'networkidle' })
const few = await costs()
await view.evaluate(async (view) => {
  const row = view.querySelector('article').offsetHeight // only those near the screen exist
  while (view.scrollHeight < 1000 * row) {
    view.scrollTop = view.scrollHeight
    await new Promise((resolve) => setTimeout(resolve, 20))
  }
})
const many = await costs()
console.log('\nA list of a thousand rows (slow processor)')
show(
  'script memory',
  `${(many.JSHeapUsedSize / 1e6).toFixed(1)} MB`,
  `${(few.JSHeapUsedSize / 1e6).toFixed(1)} MB with its first rows`,
)
show('nodes', String(many.Nodes), `${few.Nodes} with its first rows`)

await view.evaluate((view) => (view.scrollTop = 12_345))
/**
 * Read back instead of assumed, since the browser may round or limit what was set.
 */
const before = await position()
const times = []
const requests = []
for (let i = 0; i < 5; i++) {
  await cover(follows)
  await page.waitForLoadState('networkidle')
  await sleep(500)
  const note = (request) => {
    const isApps = request.resourceType() !== 'other' // the browser asks for the app's icon by itself
    if (isApps) requests.push(new URL(request.url()).pathname)
  }
  // Listens only from here until shortly after the return, so requests made by opening the other
  // page don't count.
  page.on('request', note)
  times.push(await uncover())
  await sleep(300)
  page.off('request', note)
}
show('back to it', ms(median(times)), 'at most 100 ms')
show('moved by', `${(await position()) - before} px`, 'at most 0 px')
show('requests on the way back', String(requests.length), `none ${[...new Set(requests)].join(' ')}`)

async function openAndClose(times) {
  for (let i = 0; i < times; i++) {
    await cover(follows)
    await page.locator('.page:not([inert]) article').first().waitFor()
    await uncover()
  }
  await sleep(1000)
  return costs()
}
/**
 * Five openings come first, so that whatever is loaded or kept just once is already in `early` and
 * does not pass for growth.
 */
const early = await openAndClose(5)
const late = await openAndClose(50)
console.log('\nGrowth over 50 openings and closings of a page')
show('nodes', String(late.Nodes - early.Nodes), 'none')
show('listeners', String(late.JSEventListeners - early.JSEventListeners), 'none')
show('script memory', kB(late.JSHeapUsedSize - early.JSHeapUsedSize))

await browser.close()
await server.close()
rmSync(outDir, { recursive: true })
