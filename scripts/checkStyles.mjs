// Phones that are some years old overlook what their browser does not know, so the page falls apart on them alone.
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'

const tooNew = [[/^\s*(translate|scale|rotate):/, 'Chrome 104 and later alone know it: take `transform`']]

let faults = 0
for (const name of readdirSync('src', { recursive: true })) {
  if (!/\.(css|vue)$/.test(name)) continue
  const file = join('src', name)
  let isStyle = name.endsWith('.css')
  readFileSync(file, 'utf8')
    .split('\n')
    .forEach((line, index) => {
      if (/^<\/?style/.test(line)) isStyle = line[1] !== '/'
      for (const [part, why] of tooNew) {
        if (!isStyle || !part.test(line)) continue
        faults++
        console.error(`${file}:${index + 1}  ${line.trim()}  ${why}`)
      }
    })
}
process.exitCode = faults ? 1 : 0
