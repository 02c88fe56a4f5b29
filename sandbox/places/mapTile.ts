import type { Place } from './places.ts'

/** A tile of the map: its corner and side, measured in tiles of level 14, which are some two kilometres wide. */
interface Tile {
  x: number
  y: number
  side: number
}

const greens = ['#e6efd3', '#dde9c6', '#eef0d2', '#d6e6c3', '#f2eed3', '#e3ecd9']
/** A number from 0 to 1 that belongs to a spot of the land, so that neighbouring tiles agree. */
function at(i: number, j: number) {
  const wave = Math.sin(i * 127.1 + j * 311.7) * 43758.5453
  return wave - Math.floor(wave)
}

const pixel = ({ side }: Tile, length: number) => Math.round((length / side) * 2560) / 10

/** Patchwork of fields. */
function fields(tile: Tile) {
  const size = tile.side / 4
  const corner = (i: number, j: number) =>
    `${pixel(tile, (i + at(i, j) * 0.6) * size - tile.x)},${pixel(tile, (j + at(j, i) * 0.6) * size - tile.y)}`
  const [left, top] = [Math.round(tile.x / size), Math.round(tile.y / size)]
  let drawn = ''
  for (let i = left - 1; i < left + 5; i++)
    for (let j = top - 1; j < top + 5; j++) {
      const corners = [corner(i, j), corner(i + 1, j), corner(i + 1, j + 1), corner(i, j + 1)]
      drawn += `<path d="M${corners.join('L')}z" fill="${greens[Math.floor(at(i + 7, j) * greens.length)]}"/>`
    }
  return drawn
}

/** Winding lines that run on from tile to tile, one about every `gap`. */
function lines(tile: Tile, gap: number, sway: number, isLevel: boolean) {
  const [along, aside] = isLevel ? [tile.x, tile.y] : [tile.y, tile.x]
  let path = ''
  for (let k = Math.floor((aside - sway) / gap); k * gap < aside + tile.side + sway; k++)
    for (let i = -1; i <= 9; i++) {
      const run = (i / 8) * tile.side
      const shift = k * gap + sway * Math.sin(((along + run) * 2.2) / gap + k * 2.4) - aside
      const [x, y] = isLevel ? [run, shift] : [shift, run]
      path += `${i < 0 ? 'M' : 'L'}${pixel(tile, x)},${pixel(tile, y)}`
    }
  return path
}

const stroke = (path: string, colour: string, width: number) =>
  `<path d="${path}" fill="none" stroke="${colour}" stroke-width="${width}" stroke-linejoin="round"/>`

function label(tile: Tile, { title, lat, lng }: Place) {
  const x = pixel(tile, ((lng + 180) / 360) * 2 ** 14 - tile.x)
  const y = pixel(tile, (0.5 - Math.asinh(Math.tan((lat * Math.PI) / 180)) / (2 * Math.PI)) * 2 ** 14 - tile.y)
  if (x < -90 || x > 346 || y < -10 || y > 276) return ''
  return `<circle cx="${x}" cy="${y}" r="3.5" fill="#8a9a78"/><text x="${x}" y="${y + 17}">${title}</text>`
}

/** Draws a quiet piece of countryside: fields, rivers, roads, and the names of known places. */
export function drawTile(z: number, x: number, y: number, places: Place[]) {
  const side = 2 ** (14 - z)
  const tile = { x: x * side, y: y * side, side }
  const far = Math.max(1, side / 4) // from afar only every other river and road is drawn
  const near = Math.min(2, Math.max(0.5, 1 / side))
  const roads = lines(tile, 2 * far, 0.3 * far, true) + lines(tile, 2.6 * far, 0.4 * far, false)
  const lanes = side <= 1 ? lines(tile, 0.45, 0.06, true) + lines(tile, 0.6, 0.08, false) : ''
  const names = side <= 2 ? places.map((place) => label(tile, place)).join('') : ''
  return (
    '<svg xmlns="http://www.w3.org/2000/svg" width="256" height="256" viewBox="0 0 256 256"><rect width="256" height="256" fill="#e8eed8"/>' +
    fields(tile) +
    stroke(lines(tile, 5 * far, 1.1 * far, false), '#b5d9ea', 12 * near) +
    stroke(lanes, '#fbfaf5', 3 * near) +
    stroke(roads, '#e9d9b4', 7 * near) +
    stroke(roads, '#fff8e4', 5 * near) +
    `<g font-family="sans-serif" font-size="12" text-anchor="middle" fill="#5d6b4e" stroke="#fff" stroke-width="3" paint-order="stroke">${names}</g></svg>`
  )
}
