// Phones that are some years old overlook what their browser does not know, so the page falls apart on them alone.
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'

const tooNew = [
  { part: /^\s*(translate|scale|rotate):/, why: 'Chrome 104 and later alone know it: take `transform`' },
  // Scripts fail at it.
  { part: /:has\(/, why: 'Chrome 105 and later alone know it: take a class', alsoInScripts: true },
]

let faults = 0
for (const name of readdirSync('src', { recursive: true })) {
  if (!/\.(css|vue|ts)$/.test(name)) continue
  const file = join('src', name)
  let isStyle = name.endsWith('.css')
  readFileSync(file, 'utf8')
    .split('\n')
    .forEach((line, index) => {
      if (/^<\/?style/.test(line)) isStyle = line[1] !== '/'
      for (const { part, why, alsoInScripts } of tooNew) {
        if (!(isStyle || alsoInScripts) || !part.test(line)) continue
        faults++
        console.error(`${file}:${index + 1}  ${line.trim()}  ${why}`)
      }
    })
}
process.exitCode = faults ? 1 : 0
