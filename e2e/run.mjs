// Builds the app and walks through it. `npm run walk -- mimelist/fans` takes only the walks with this in their name.
import { spawnSync } from 'node:child_process'
import { rmSync } from 'node:fs'
import { build } from 'vite'

const outDir = `node_modules/.walk/${process.pid}` // several may run at the same time
process.env.VITE_CONFIG_NATIVE_IGNORE_WARNING = 'true'
await build({ build: { outDir }, logLevel: 'warn' })

const only = process.argv.slice(2).flatMap((name) => ['--grep', name])
const { status } = spawnSync(process.execPath, ['node_modules/playwright/cli.js', 'test', '--config', 'e2e', ...only], {
  stdio: 'inherit',
  env: { ...process.env, WALK_DIST: outDir },
})
rmSync(outDir, { recursive: true })
if (status === 0) rmSync(`${outDir}-results`, { recursive: true, force: true })
process.exitCode = status ?? 1
