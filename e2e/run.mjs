// Builds the app and walks through it. `npm run walk -- mimelist/fans` takes only the walks with this in their name,
// and leaves pictures of their pages in node_modules/.walk/pictures: on a small phone, and with large letters.
import { spawnSync } from 'node:child_process'
import { rmSync } from 'node:fs'
import { build } from 'vite'

const outDir = `node_modules/.walk/${process.pid}` // several may run at the same time
process.env.VITE_CONFIG_NATIVE_IGNORE_WARNING = 'true'
await build({ build: { outDir }, logLevel: 'warn' })

const pictures = 'node_modules/.walk/pictures'
const only = process.argv.length > 2 ? ['--grep', process.argv.slice(2).join('|')] : []
const { status } = spawnSync(process.execPath, ['node_modules/playwright/cli.js', 'test', '--config', 'e2e', ...only], {
  stdio: 'inherit',
  env: { ...process.env, WALK_DIST: outDir, ...(only.length && { WALK_PICTURES: pictures }) },
})
rmSync(outDir, { recursive: true })
if (status === 0) rmSync(`${outDir}-results`, { recursive: true, force: true })
process.exitCode = status ?? 1
