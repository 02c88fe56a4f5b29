import { readFileSync } from 'node:fs'

export const accent = '#fea738'
export const green = '#52b44f'
export const red = '#ff4d4f'
export const blue = '#4d97d5'
export const dark = '#333'
export const middle = '#666'
export const weak = '#999'
export const pale = '#c3c3c3'
export const white = '#fff'

/** The SVG file of a Phosphor icon; the end of its name tells its weight, as in "heart-fill". */
export function iconFile(name) {
  const weight = /-(thin|light|bold|fill|duotone)$/.exec(name)?.[1] ?? 'regular'
  return `node_modules/@phosphor-icons/core/assets/${weight}/${name}.svg`
}

const svg = (attributes, ...parts) => `<svg xmlns="http://www.w3.org/2000/svg" ${attributes}>${parts.join('')}</svg>`

/** A picture; the lengths in it are its own. It stretches as a photo does. */
export const picture = (width, height, ...parts) =>
  svg(`width="${width}" height="${height}" viewBox="0 0 ${width} ${height}" preserveAspectRatio="none"`, ...parts)

/** A ground, which stretches to whatever stands on it. */
export const stretching = (width, height, ...parts) =>
  svg(`width="${width}" height="${height}" viewBox="0 0 ${width} ${height}" preserveAspectRatio="none"`, ...parts)

/** An icon, as a picture or as a part of one. */
export const icon = (name, colour, size = 96, x = 0, y = 0) =>
  svg(
    `x="${x}" y="${y}" width="${size}" height="${size}" viewBox="8 8 240 240" fill="${colour}"`,
    readFileSync(iconFile(name), 'utf8').replace(/^<svg[^>]*>|<\/svg>\s*$/g, ''),
  )

/** A 3D emoji, as a part of a picture. */
export function emoji(character, size, x = 0, y = 0) {
  const code = [...character].map((point) => point.codePointAt(0).toString(16).padStart(4, '0')).join('-')
  const image = readFileSync(`node_modules/@lobehub/fluent-emoji-3d/assets/${code}.webp`, 'base64')
  return `<image href="data:image/webp;base64,${image}" x="${x}" y="${y}" width="${size}" height="${size}"/>`
}

/** Colours that run from one to the other; `url(#id)` fills with them. Slanting ones would make a PNG five times as large. */
export const fade = (id, from, to, end = 'x2="0" y2="1"') =>
  `<linearGradient id="${id}" ${end}><stop stop-color="${from}"/><stop offset="1" stop-color="${to}"/></linearGradient>`

export const disc = (x, y, radius, fill, more = '') =>
  `<circle cx="${x}" cy="${y}" r="${radius}" fill="${fill}" ${more}/>`
export const box = (x, y, width, height, radius, fill, more = '') =>
  `<rect x="${x}" y="${y}" width="${width}" height="${height}" rx="${radius}" fill="${fill}" ${more}/>`
export const shape = (path, fill, more = '') => `<path d="${path}" fill="${fill}" ${more}/>`
export const text = (words, x, y, size, fill, more = '') =>
  `<text x="${x}" y="${y}" font-size="${size}" fill="${fill}" font-family="'PingFang SC','Noto Sans CJK SC',sans-serif" font-weight="700" text-anchor="middle" ${more}>${words}</text>`

/** An icon on a coloured disc. */
export const onDisc = (name, ground, colour = white, size = 96) =>
  picture(
    size,
    size,
    disc(size / 2, size / 2, size / 2, ground),
    icon(name, colour, size * 0.6, size * 0.2, size * 0.2),
  )

/** What an empty list shows: one thing on a soft ground. */
export const emptyScene = (character) =>
  picture(
    300,
    300,
    disc(150, 142, 112, '#fff1dc'),
    disc(44, 84, 9, '#ffd699'),
    disc(262, 196, 7, '#bfe3b4'),
    disc(248, 58, 13, '#d9f0d0'),
    `<ellipse cx="150" cy="262" rx="86" ry="10" fill="#dfe4e8"/>`,
    emoji(character, 176, 62, 74),
  )

/** The app's emblem: a rice ear over fields and a river, 256 by 256. */
export function emblem(ear = white, sky = ['#ffc25c', '#fd9426']) {
  const grain = (x, y, turn) =>
    `<path transform="translate(${x} ${y}) rotate(${turn})" d="M0 0C-14-13-14-33 0-49 14-33 14-13 0 0Z"/>`
  return [
    `<defs>${fade('sky', ...sky)}<clipPath id="round"><circle cx="128" cy="128" r="128"/></clipPath></defs>`,
    `<g clip-path="url(#round)">`,
    disc(128, 128, 128, 'url(#sky)'),
    shape('M0 178C60 148 150 160 256 190V256H0Z', '#7cc95f'),
    shape('M0 206C70 176 170 190 256 168V256H0Z', green),
    shape('M-6 232C50 204 90 246 140 224S220 204 262 222', 'none', 'stroke="#fff" stroke-width="11"'),
    `<g fill="${ear}">${grain(128, 66, 0)}`,
    ...[98, 131, 164].map((y) => grain(123, y, -38) + grain(133, y, 38)),
    `${box(124, 62, 8, 136, 4, ear)}</g></g>`,
  ].join('')
}

/** The emblem with the app's name beside it, three times as wide as high. */
export const wordmark = (colour, ...look) =>
  picture(
    288,
    96,
    `<svg x="6" y="8" width="80" height="80" viewBox="0 0 256 256">${emblem(...look)}</svg>`,
    text('禾川汇', 190, 66, 56, colour, 'letter-spacing="4"'),
  )

/** Files that show one icon each, all in one colour. */
export const icons = (colour, names) =>
  Object.fromEntries(Object.entries(names).map(([file, name]) => [file, icon(name, colour)]))

/** One drawing in several colours or with several things: "#" in the file's name stands for the key. */
export const series = (file, variants, draw) =>
  Object.fromEntries(Object.entries(variants).map(([key, variant]) => [file.replace('#', key), draw(variant, key)]))

/** One thing on a soft ground, for a message in the middle of the page. */
export const message = (name, colour, ground) =>
  picture(
    320,
    320,
    disc(160, 150, 118, ground),
    disc(46, 96, 9, colour, 'opacity=".45"'),
    disc(276, 210, 7, colour, 'opacity=".45"'),
    disc(262, 62, 13, colour, 'opacity=".25"'),
    icon(name, colour, 150, 85, 75),
  )

/** A rubber stamp. */
export const stamp = ([words, colour]) =>
  picture(
    180,
    180,
    `<g transform="rotate(-18 90 90)" stroke="${colour}" fill="none">`,
    disc(90, 90, 80, 'none', 'stroke-width="5"'),
    disc(90, 90, 69, 'none', 'stroke-width="2" stroke-dasharray="3 6"'),
    `</g><g transform="rotate(-18 90 90)">`,
    box(4, 66, 172, 48, 8, white),
    box(6, 68, 168, 44, 6, 'none', `stroke="${colour}" stroke-width="4"`),
    text(words, 90, 102, 34, colour),
    '</g>',
  )

/** The left half of a coupon. */
export const halfCoupon = (from, to) =>
  stretching(
    220,
    180,
    `<defs>${fade('coupon', from, to)}</defs>`,
    shape(
      'M16 0H206A14 14 0 0 0 220 14V166A14 14 0 0 0 206 180H16A16 16 0 0 1 0 164V16A16 16 0 0 1 16 0Z',
      'url(#coupon)',
    ),
  )
