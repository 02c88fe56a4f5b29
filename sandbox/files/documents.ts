import { readFile } from 'node:fs/promises'
import type { IncomingMessage, ServerResponse } from 'node:http'
import { extname } from 'node:path'
import { transformWithOxc } from 'vite'

const viewer = () => 'sandbox/files/documents/viewer.html'
const library = 'node_modules/pdfjs-dist'

/** What the image host keeps besides pictures, by address; each gets what its address says in brackets. */
const files: [RegExp, (name: string) => string][] = [
  [/^\/images\/applet_image\/image\/(?:agreement\/)?(pdf-viewer)\.html/, viewer],
  [/^\/images\/applet_image\/image\/agreement\/([\w-]+)\.pdf/, (name) => `sandbox/files/documents/${name}.pdf`],
  // Phones that are some years old can only run the older kind of script. Few web servers know what ".mjs" is.
  [
    /^\/images\/pdfjs\/((?:build|web|web\/images)\/[\w-]+(?:\.[\w-]+)+)/,
    (name) => `${library}/legacy/${name.replace(/\.js$/, '.mjs')}`,
  ],
  [/^\/images\/pdfjs\/data\/((?:cmaps|standard_fonts|wasm)\/[\w-]+\.\w+)/, (name) => `${library}/${name}`],
]

const types: Record<string, string> = {
  '.css': 'text/css',
  '.gif': 'image/gif',
  '.html': 'text/html',
  '.js': 'text/javascript',
  '.mjs': 'text/javascript',
  '.pdf': 'application/pdf',
  '.svg': 'image/svg+xml',
  '.wasm': 'application/wasm',
}

/** The library's older scripts, too, have something in them that iPhones can't read before iOS 16.4. */
const olderScripts = new Map<string, Promise<string>>()
async function makeOlder(file: string) {
  const target = 'safari16' // for an earlier one it would import helpers, which nobody needs from 15.4 on
  return (await transformWithOxc(await readFile(file, 'utf8'), file, { target, sourcemap: false })).code
}
function readScript(file: string) {
  const script = olderScripts.get(file) ?? makeOlder(file)
  olderScripts.set(file, script)
  return script
}

/** Answers for the agreements as PDF files, and for the pages that show a PDF where the browser can't. */
export async function sendDocument(request: IncomingMessage, response: ServerResponse, next: () => void) {
  for (const [address, fileOf] of files) {
    const name = address.exec(request.url ?? '')?.[1]
    if (!name) continue
    const file = fileOf(name)
    const content = await (extname(file) === '.mjs' ? readScript(file) : readFile(file)).catch(() => undefined)
    if (!content) response.statusCode = 404
    else response.setHeader('Content-Type', types[extname(file)] ?? 'application/octet-stream')
    return response.end(content)
  }
  next()
}
