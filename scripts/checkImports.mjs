// Imports run one way, app → features → components → records → utils → host, and never in a circle, neither of files nor of features.
// The sandbox has no layers, but no circles either.
import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { dirname, join, normalize } from 'node:path'

/**
 * The order is the rule: a layer may import from itself and from those after it.
 */
const layers = ['app', 'features', 'components', 'records', 'utils', 'host']
const statement = /^\s*(?:import|export)\s+(?:(type\s)?([\w\s$*{},]*?)\s*from\s*)?['"]([^'"]+)['"]/gm
const lazy = /\bimport\(\s*['"]([^'"]+)['"]/g

const isTest = (file) => file.endsWith('.test.ts') || file.startsWith('src/testing/')
const isSandbox = (file) => file.startsWith('sandbox/')
/**
 * For `src/features/cart/list.ts` the layer is `features` and the feature `cart`.
 */
const layerOf = (file) => file.split('/')[1]
const featureOf = (file) => file.split('/')[2]

/** The file that an import means, or nothing for a library. */
function resolve(from, name) {
  const path = name.startsWith('@/') ? `src/${name.slice(2)}` : name.startsWith('.') && join(dirname(from), name)
  // The name is tried as written, then with both endings. Demanding an extension keeps a folder
  // such as `src/utils` from passing for a file before its `index.ts` is tried.
  return (
    path &&
    ['', '.ts', '/index.ts'].map((end) => normalize(path + end)).find((file) => /\.\w+$/.test(file) && existsSync(file))
  )
}

function importsOf(file) {
  const text = readFileSync(file, 'utf8')
  const found = [
    ...Array.from(text.matchAll(statement), ({ index, 0: all, 1: type, 2: names = '', 3: name }) => {
      const onlyTypes = type || /^{(\s*type\s[\w\s$]+,?)+\s*}$/.test(names)
      // The position is the end of the match, because a match may begin with blank lines or span
      // several; the line told is the one with the module's name.
      return { name, runs: !onlyTypes, at: index + all.length }
    }),
    ...Array.from(text.matchAll(lazy), ({ index, 1: name }) => ({ name, runs: false, at: index })),
  ]
  return found.flatMap(({ name, runs, at }) => {
    const to = resolve(file, name)
    return to ? { to, runs, line: text.slice(0, at).split('\n').length } : []
  })
}

const files = ['src', 'sandbox']
  .flatMap((folder) => readdirSync(folder, { recursive: true }).map((file) => join(folder, file)))
  .filter((file) => /\.(ts|vue)$/.test(file) && !file.endsWith('.d.ts'))
const imports = new Map(files.map((file) => [file, importsOf(file)]))
/**
 * The pages are the feature files that the routes import, lazily or not.
 */
const pages = new Set(
  imports
    .get('src/app/routes.ts')
    .map(({ to }) => to)
    .filter((file) => file.startsWith('src/features/')),
)

function faultOf(from, to) {
  const [fromLayer, toLayer] = [from, to].map(layerOf)
  if (isSandbox(to)) return 'the app must not know the sandbox'
  if (toLayer === 'testing') return 'only tests may import src/testing'
  // A file directly in `src` has no layer and gets -1: it may import from any layer, but no layer
  // may import it.
  if (layers.indexOf(toLayer) < layers.indexOf(fromLayer)) return `${fromLayer} must not import from ${toLayer}`
  if (fromLayer === 'features' && pages.has(to) && featureOf(from) !== featureOf(to))
    return "open another feature's page by its route"
}

/** The shortest way back to a file, or a feature, through what it imports. */
function circleFrom(start, importsOf) {
  // The list grows while it is walked, so shorter ways are tried before longer ones and the first
  // hit is the shortest. For a → b → c → a it returns a, b, c; without a circle, nothing.
  const ways = [[start]]
  const seen = new Set()
  for (const way of ways) {
    for (const to of importsOf(way.at(-1))) {
      if (seen.has(to)) continue
      if (to === start) return way
      seen.add(to)
      ways.push([...way, to])
    }
  }
}

const faults = []
for (const [from, found] of imports) {
  if (isTest(from) || isSandbox(from)) continue
  for (const { to, line } of found) {
    const fault = faultOf(from, to)
    if (fault) faults.push(`${from}:${line}  imports ${to}: ${fault}`)
  }
}
const running = (file) => (imports.get(file) ?? []).flatMap(({ to, runs }) => (runs ? [to] : []))

/** What each feature takes from others, types too: features that know each other can't be understood apart. */
const features = new Map()
for (const [from, found] of imports) {
  if (layerOf(from) !== 'features' || isTest(from)) continue
  const taken = features.get(featureOf(from)) ?? features.set(featureOf(from), new Set()).get(featureOf(from))
  for (const { to } of found)
    if (layerOf(to) === 'features' && featureOf(to) !== featureOf(from)) taken.add(featureOf(to))
}

function tellCircles(starts, importsOf) {
  // Files of a circle already told are not started from again, so a circle of three is reported
  // once, not three times.
  const told = new Set()
  for (const start of starts) {
    const circle = !told.has(start) && circleFrom(start, importsOf)
    if (!circle) continue
    circle.forEach((one) => told.add(one))
    faults.push(`${[...circle, start].join(' → ')}: a circle; move what both need further down`)
  }
}
tellCircles(
  files.filter((file) => !isTest(file)),
  running,
)
// Here imports of types count too, unlike in the circles of files above.
tellCircles(features.keys(), (feature) => features.get(feature) ?? [])

console.log(faults.join('\n') || `Imports of ${files.length} files run one way.`)
process.exitCode = faults.length && 1
