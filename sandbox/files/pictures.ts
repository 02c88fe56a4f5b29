import type { IncomingMessage, ServerResponse } from 'node:http'
import { box, emoji, picture } from '../../scripts/draw.mjs'
import { drawnSign } from './signs.ts'
import { drawScene } from './scene.ts'
import { serverPictures } from './serverPictures.ts'

const grounds = ['#fff0d9', '#dff3e2', '#e6f0ff', '#ffe6e6', '#f3ecff', '#fdf6c9']

const characterOf = (code: string) => String.fromCodePoint(...code.split('-').map((point) => parseInt(point, 16)))

const sign = (character: string, size: number, x: number, y: number) =>
  drawnSign(character, size, x, y) ?? emoji(character, size, x, y)

function drawEmoji(code: string) {
  const character = characterOf(code)
  const ground = grounds[parseInt(code, 16) % grounds.length]!
  try {
    return picture(400, 400, box(0, 0, 400, 400, 0, ground), sign(character, 280, 60, 60))
  } catch {
    return undefined // no such emoji
  }
}

/** An emoji out in the fields, as sellers take their photos; another place for each number. */
function drawPhoto(name: string) {
  const [code, place] = name.split('/')
  const shade = '<ellipse cx="400" cy="704" rx="200" ry="30" opacity=".18"/>'
  return picture(800, 800, drawScene(`photo-${place}`, 800, 800), shade, sign(characterOf(code), 420, 190, 300))
}

/** What is drawn here, by address; each gets what its address says in brackets. */
const kinds: [RegExp, (name: string) => string | undefined][] = [
  // The image host's own pictures.
  [/^\/images\/applet_image\/image\/((?:icon|img)\/[^?]*|tu\.png)/, (name) => serverPictures[name]],
  // Some countryside, another one for each name: headers, banners, covers of videos.
  [/^\/images\/scene\/([^?]+)\.svg/, (name) => drawScene(name)],
  [/^\/images\/upright\/([^?]+)\.svg/, (name) => drawScene(name, 675, 1200)],
  [/^\/images\/photo\/([\da-f-]+\/\d+)\.svg/, drawPhoto],
  // An emoji by its code, on a soft ground: goods, dishes, farms, faces.
  [/^\/images\/([\da-f-]+)\.svg/, drawEmoji],
]

/** Answers for the pictures of the remote services; one that is not known is missing, as it would be there. */
export function drawPicture(request: IncomingMessage, response: ServerResponse, next: () => void) {
  if (/^\/images\/applet_image\/image\/fonts\//.test(request.url ?? '')) {
    return response.writeHead(302, { Location: '/static/iconfont/iconfont.woff2' }).end() // has no letters: the phone's own show
  }
  for (const [address, draw] of kinds) {
    const name = address.exec(request.url ?? '')?.[1]
    if (!name) continue
    const svg = draw(name)
    if (!svg) response.statusCode = 404
    return response.setHeader('Content-Type', 'image/svg+xml').end(svg)
  }
  next()
}
