// Lays out in dist-server/ the pictures and documents that the app asks the main server for; the agreements name whom
// the settings name.
import { cpSync, mkdirSync, rmSync, writeFileSync } from 'node:fs'
import { dirname } from 'node:path'
import { printAgreements, serveApp } from './printing.mjs'

const folder = 'dist-server/images'
const library = 'node_modules/pdfjs-dist'
// Starts from an empty folder, so that a picture dropped from the list doesn't linger; `force`
// lets the first run pass, when there is none.
rmSync(folder, { recursive: true, force: true })

const server = await serveApp('production')
/**
 * Vite loads the TypeScript module, and only its keys, the file names, are used here.
 */
const { serverPictures } = await server.ssrLoadModule('/sandbox/files/serverPictures.ts')
const files = [
  ...[...Object.keys(serverPictures), 'pdf-viewer.html', 'agreement/pdf-viewer.html'].map(
    (name) => `applet_image/image/${name}`,
  ),
  ...['build/pdf.min.js', 'build/pdf.worker.min.js', 'web/pdf_viewer.js', 'web/pdf_viewer.css'].map(
    (name) => `pdfjs/${name}`,
  ),
]
for (const name of files) {
  const answer = await fetch(`${server.resolvedUrls.local[0]}images/${name}`)
  // One missing file ends the run, rather than leaving an error page saved as a picture.
  if (!answer.ok) throw new Error(`${answer.status}: ${name}`)
  mkdirSync(dirname(`${folder}/${name}`), { recursive: true })
  writeFileSync(`${folder}/${name}`, Buffer.from(await answer.arrayBuffer()))
}
// Comes after the loop, which has made this folder for agreement/pdf-viewer.html; the printing
// doesn't make it.
await printAgreements(server, `${folder}/applet_image/image/agreement`)
const { otherLicenses } = await server.ssrLoadModule('/scripts/licenses.ts')
writeFileSync(`${folder}/applet_image/licenses.txt`, otherLicenses.trimStart())
// The loop, the printing and the licences all need the server, so it closes only now.
await server.close()

cpSync(`${library}/legacy/web/images`, `${folder}/pdfjs/web/images`, { recursive: true })
for (const part of ['cmaps', 'standard_fonts', 'wasm'])
  cpSync(`${library}/${part}`, `${folder}/pdfjs/data/${part}`, { recursive: true })
cpSync(`${library}/LICENSE`, `${folder}/pdfjs/LICENSE`)
