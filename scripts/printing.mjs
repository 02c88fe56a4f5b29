import { writeFileSync } from 'node:fs'
import { getDocument } from 'pdfjs-dist/legacy/build/pdf.mjs'
import { chromium } from 'playwright'
import { createServer } from 'vite'
import { findChromium } from './chromium.mjs'

const names = ['agreementvmr', 'privacy', 'settled']

// On paper there is no phone around the text. It keeps its proportions, so that a page fits a phone's width.
const paper = `
  html { --rpx: calc(100vw / 750) !important; background: none !important }
  body, body :has(article) { all: unset !important; display: block !important }
  body :not(:has(article), article, article *) { display: none !important }
  article { padding-block: 0 !important; background: none !important }
  h2 { break-after: avoid }`

/** Packs the many small parts that Chromium writes, which takes a third off. */
async function pack(data) {
  const file = await getDocument({ data: new Uint8Array(data), verbosity: 0 }).promise
  return file.extractPages([{ document: null }]).finally(() => file.destroy())
}

/** The app with the sandbox's files, as `npm start` serves it. */
export async function serveApp(mode) {
  const server = await createServer({
    mode,
    server: { port: 0 },
    cacheDir: 'node_modules/.vite-documents',
    logLevel: 'warn',
  })
  await server.listen()
  return server
}

/** Prints the agreements as PDF files into a folder. */
export async function printAgreements({ resolvedUrls }, folder) {
  const browser = await chromium.launch({ executablePath: findChromium() })
  const page = await browser.newPage()
  for (const name of names) {
    await page.goto(`${resolvedUrls.local[0]}#/agreement/pages/${name}/${name}`)
    await page.reload() // another address within the app does not load it anew
    await page.getByRole('article').waitFor()
    await page.addStyleTag({ content: paper })
    const margin = { top: '12mm', bottom: '12mm' }
    const data = await page.pdf({ format: 'A5', margin, printBackground: true, tagged: true })
    writeFileSync(`${folder}/${name}.pdf`, await pack(data))
  }
  await browser.close()
}
