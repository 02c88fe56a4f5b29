// Makes the icon font and its styles from the table beside this file.
import { createHash } from 'node:crypto'
import { createReadStream, mkdirSync, writeFileSync } from 'node:fs'
import { format, resolveConfig } from 'prettier'
import svg2ttf from 'svg2ttf'
import { SVGIcons2SVGFontStream } from 'svgicons2svgfont'
import { compress } from 'wawoff2'
import { iconFile } from './draw.mjs'
import { glyphs, vantIcons } from './iconfont.table.mjs'

const icons = [...new Set([...Object.values(glyphs), ...Object.values(vantIcons)])]
const codeOf = (icon) => 0xe000 + icons.indexOf(icon)

async function makeFont() {
  // An eighth of each icon hangs below the baseline: so it stands in the middle of a line of Chinese text.
  const stream = new SVGIcons2SVGFontStream({ fontName: 'iconfont', fontHeight: 1024, descent: 128 })
  for (const icon of icons) {
    const metadata = { name: icon, unicode: [String.fromCodePoint(codeOf(icon))] }
    stream.write(Object.assign(createReadStream(iconFile(icon)), { metadata }))
  }
  stream.end()
  const svg = (await stream.setEncoding('utf8').toArray()).join('')
  return compress(svg2ttf(svg, { ts: 0, copyright: 'Copyright (c) 2023 Phosphor Icons, MIT License' }).buffer)
}

/** One rule for each icon, shared by all names that show it. */
const rules = (table, selector) =>
  icons
    .map((icon) => [icon, Object.keys(table).filter((name) => table[name] === icon)])
    .filter(([, names]) => names.length)
    .map(([icon, names]) => `${names.map(selector)} { content: '\\${codeOf(icon).toString(16)}'; }`)
    .join('')

async function writeStyles(file, css) {
  const made = `/* Made by scripts/iconfont.mjs. */\n${css}`
  writeFileSync(file, await format(made, { ...(await resolveConfig(file)), filepath: file }))
}

const font = await makeFont()
const version = createHash('sha256').update(font).digest('hex').slice(0, 8)
mkdirSync('public/static/iconfont', { recursive: true })
writeFileSync('public/static/iconfont/iconfont.woff2', font)
await writeStyles(
  'src/app/iconfont.css',
  `@font-face { font-family: iconfont; src: url(/static/iconfont/iconfont.woff2?v=${version}) format("woff2"); font-display: block; }
  .iconfont { font-family: iconfont; font-size: 16px; font-style: normal; -webkit-font-smoothing: antialiased; }
  ${rules(glyphs, (name) => `.vmr-${name}:before`)}`,
)
// The build drops Vant's own glyphs by their ":before"; these, with two colons, stay.
await writeStyles(
  'src/app/vantIcons.css',
  `:root { --van-icon-font-family: iconfont; }
  ${rules(vantIcons, (name) => `.van-icon-${name}::before`)}`,
)
