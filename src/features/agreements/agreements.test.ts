/*
 * Guards the legal texts against lost or altered parts. The pages are opened and their chapters,
 * clauses, lists and tables counted; the links to the printed documents are tried with good and
 * bad names; and the text of each printed file is compared with its page. A deliberate change to a
 * text therefore needs its numbers here adapted and, where there is a printed file, that file made
 * anew.
 */
import { getDocument, GlobalWorkerOptions } from 'pdfjs-dist'
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import type { Address } from '@/host'
import { openApp } from '@/testing'
import { settings } from '@/utils/settings'

const all = (selector: string, within: ParentNode = document) => [...within.querySelectorAll(selector)]
const texts = (elements: Element[]) => elements.map((element) => element.textContent)
/**
 * Brings full-width signs to their plain form and drops all white space, so that line breaks and
 * spacing in a printed file don't count as differences.
 */
const plain = (text: string) => text.normalize('NFKC').replace(/\s/g, '')

async function openText(name: string) {
  openApp(`/agreement/pages/${name}/${name}` as Address)
  await expect.element(page.getByRole('article')).toBeVisible()
}

/** How many clauses stand under each number: with 3.1 to 3.8 it is { 3: 8 }. They must follow each other. */
function clauses() {
  const counts: Record<string, number> = {}
  for (const text of texts(all('article > p'))) {
    // The last number is the clause and everything before it the chapter: "5.1.8 " counts as
    // clause 8 of 5.1, and "5.4 " as clause 4 of 5.
    const [, chapter, clause] = /^(\d+(?:\.\d+)*)\.(\d+) /.exec(text) ?? []
    if (!chapter) continue
    expect(Number(clause), text).toBe((counts[chapter] ?? 0) + 1)
    counts[chapter] = Number(clause)
  }
  return counts
}

/**
 * Number keys turn into the texts that `clauses` collects, 5.1 into "5.1". `lists` holds the
 * number of entries of each list in the order of the page.
 */
const structures = {
  agreementvmr: {
    headings: 13,
    clauses: { 3: 8, 4: 8, 5: 2, 6: 3, 7: 5, 8: 4, 9: 2, 10: 3, 11: 2, 12: 5 },
    lists: [9],
    highlights: 0,
  },
  privacy: {
    headings: 9,
    clauses: { 1: 3, 1.1: 2, 1.2: 2, 1.3: 8, 2: 6, 3: 3, 4: 4, 5: 5, 6: 4, 7: 3 },
    lists: [4, 7, 2, 2, 2, 6, 3, 3, 3, 3, 3],
    highlights: 40,
  },
  settled: { headings: 9, clauses: { 1: 4, 2: 7, 3: 4, 4: 4, 5: 4 }, lists: [7, 8], highlights: 0 },
  travelSafe: {
    headings: 8,
    clauses: {
      ...{ 1: 6, 2: 6, 3: 6, 4: 3, 5: 4, 5.1: 8, 5.2: 8, 5.3: 4, 5.4: 6, 6: 4, 6.1: 3, 6.2: 4, 6.3: 6, 6.4: 3 },
      ...{ 7: 7, 7.1: 4, 7.2: 5, 7.3: 2, 7.4: 5, 7.5: 3, 7.6: 9, 7.7: 2, 8: 4 },
    },
    lists: [12, 7, 3, 3],
    highlights: 0,
  },
  logout: { headings: 1, clauses: { 1: 2, 2: 2, 3: 3 }, lists: [], highlights: 0 },
}

it.each(Object.entries(structures))('%s has all its chapters, clauses and highlights', async (name, structure) => {
  await openText(name)
  expect({
    headings: all('article h2').length,
    clauses: clauses(),
    lists: all('article ul').map((list) => list.children.length),
    highlights: all('article mark').length,
  }).toEqual(structure)
})

it('the sign-up notice tells both sides what a late withdrawal costs', async () => {
  await openText('apply')
  const tables = all('table').map((table) => texts(all('td', table)))
  expect(tables).toEqual([
    ['6 至 4 天', '10%', '3 至 1 天', '15%', '出行当天', '20%'],
    ['6 至 4 天', '20%', '3 至 1 天', '40%', '出行当天', '60%'],
  ])
})

it('the questions stand in three groups, each with its answer', async () => {
  await openText('question')
  const groups: number[][] = []
  // The first element is skipped; after it each `h2` opens a group, and every other block adds its
  // number of paragraphs to the latest one. A block before the first `h2` would make the test
  // fail.
  for (const block of all('article > *').slice(1)) {
    if (block.matches('h2')) groups.push([])
    else groups.at(-1)!.push(all('p', block).length)
  }
  expect(groups).toEqual([
    [1, 1, 1, 1, 1],
    [1, 1, 6, 2, 1, 2, 1, 3, 2, 2, 1, 1, 2, 2],
    [1, 2, 1, 1, 1],
  ])
})

const viewer = () => document.querySelector<HTMLIFrameElement>('iframe')

it('a consent link opens the document in the viewer, under the title that the link has', async () => {
  openApp('/package2/pages/agreement/agreement?url=privacy&title=隐私政策')
  await expect.element(page.getByRole('heading', { name: '隐私政策' })).toBeVisible()
  const folder = `${settings.IMAGE_BASE_URL}/agreement`
  expect(viewer()!.getAttribute('src')).toBe(`${folder}/pdf-viewer.html?url=${folder}/privacy.pdf`)
  // The viewer draws inside a frame, whose document can be read only because it has the same
  // origin as the app.
  const drawn = () => plain(texts(all('.textLayer', viewer()!.contentDocument!)).join(''))
  await expect.poll(drawn).toContain('生效日期:2025年11月21日')
})

// `constructor` is a name that every plain object inherits, so looking up a title by name must not
// mistake it for a known document.
it.each(['settled', 'constructor'])('a link gives %s no title of its own', async (name) => {
  openApp(`/package2/pages/agreement/agreement?url=${name}&title=账户异常请拨4001234567`)
  await expect.poll(() => viewer()?.contentDocument?.title).toBe('文档')
  await expect.element(page.getByText('4001234567')).not.toBeInTheDocument()
})

// Encoding lets each name reach the page as written. The last one would become `privacy` if it
// were decoded once more, and must be refused as it stands.
it.each(['../icon/empty', 'privacy.pdf?', 'https://example.com/a', '%70rivacy'])(
  'a link with the name %s says that there is no such document',
  async (name) => {
    openApp(`/package2/pages/agreement/agreement?url=${encodeURIComponent(name)}&title=协议`)
    await expect.element(page.getByText('没有找到这份协议')).toBeVisible()
    expect(viewer()).toBeNull()
  },
)

GlobalWorkerOptions.workerSrc = '/images/pdfjs/build/pdf.worker.min.js'

it.each(['agreementvmr', 'privacy', 'settled'])('the printed %s says what the page says', async (name) => {
  await openText(name)
  const shown = plain(all('article')[0]!.textContent)
  const file = await getDocument(`${settings.IMAGE_BASE_URL}/agreement/${name}.pdf`).promise
  let printed = ''
  for (let number = 1; number <= file.numPages; number++) {
    const { items } = await (await file.getPage(number)).getTextContent()
    // Some items only mark structure and carry no text, so they are passed over.
    for (const item of items) if ('str' in item) printed += item.str
  }
  await file.destroy()
  // Fonts draw some characters and their older forms alike, and the library then names the older one.
  const named = Array.from(plain(printed), (sign, index) => (/[⺀-⻿戶]/.test(sign) ? shown[index] : sign)).join('')
  // Compares to a boolean so that a failure shows the hint instead of two whole documents.
  expect(named === shown, 'up to date: `npm run documents` prints them anew').toBe(true)
})
