// Makes the pictures under public/static/ from the table beside this file.
import { mkdirSync, writeFileSync } from 'node:fs'
import { dirname } from 'node:path'
import { Resvg } from '@resvg/resvg-js'
import { pictures } from './pictures.table.mjs'

for (const [name, svg] of Object.entries(pictures)) {
  const file = `public/static/${name}`
  mkdirSync(dirname(file), { recursive: true })
  writeFileSync(file, name.endsWith('.png') ? new Resvg(svg).render().asPng() : svg)
}
