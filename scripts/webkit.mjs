import { spawnSync } from 'node:child_process'

/** Whether Safari's engine can be played here: its driver, a screen for it, and all that e2e/webkit.py takes. */
export const hasWebKit = () =>
  ['WebKitWebDriver --help', 'Xvfb -help', 'e2e/webkit.py --check'].every(
    (command) => spawnSync(command, { shell: true }).status === 0,
  )
