import { readFileSync } from 'node:fs'

const licenseOf = (name: string) => readFileSync(`node_modules/${name}/LICENSE`, 'utf8').trim()
/** The MIT licence, for packages that come without its text. */
const mit = (owner: string) => licenseOf('@phosphor-icons/core').replace(/Copyright.*/, `Copyright (c) ${owner}`)

const texts = {
  'barcode-detector (MIT)': licenseOf('barcode-detector'),
  'zxing-wasm (MIT)': licenseOf('zxing-wasm'),
  'zxing-cpp, in zxing-wasm (Apache-2.0)': licenseOf('pdfjs-dist'),
  'Sortable, in vue-draggable-plus (MIT)': mit('All contributors to Sortable'),
  'Phosphor Icons (MIT)': licenseOf('@phosphor-icons/core'),
  'Fluent Emoji (MIT)': mit('Microsoft Corporation, LobeHub'),
}

/** The licences of what the app carries beside the modules that Vite finds: the reader of codes, icons and emoji. */
export const otherLicenses = Object.entries(texts)
  .map(([name, text]) => `\n## ${name}\n\n${text}\n`)
  .join('')
