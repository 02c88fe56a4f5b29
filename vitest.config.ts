import { playwright } from '@vitest/browser-playwright'
import { defineConfig, mergeConfig } from 'vitest/config'
import { findChromium } from './scripts/chromium.mjs'
import { patience } from './scripts/patience.ts'
import { aheadFor } from './src/testing/clock.ts'
import app from './vite.config.ts'

export default mergeConfig(
  app,
  defineConfig({
    optimizeDeps: { include: ['hono', '@vant/area-data', 'pdfjs-dist'] }, // of tests and the sandbox, which runs in the browser here
    test: {
      include: ['{src,sandbox}/**/*.test.ts'],
      setupFiles: 'src/testing/failFast.ts',
      env: { VITE_AHEAD: String(aheadFor(process.env.VITE_NOW)) },
      isolate: false,
      silent: 'passed-only',
      slowTestThreshold: 2000,
      fakeTimers: { toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date'] }, // transitions go on
      retry: process.env.CI ? 1 : 0, // and one hiccup must not stop a release
      testTimeout: patience.test,
      expect: { poll: { timeout: patience.step } },
      browser: {
        enabled: true,
        headless: true,
        screenshotFailures: false,
        viewport: { width: 390, height: 844 },
        provider: playwright({
          launchOptions: { executablePath: findChromium() },
          contextOptions: { reducedMotion: 'reduce', timezoneId: 'Asia/Shanghai' }, // as the app's users and the sandbox
          actionTimeout: patience.step,
        }),
        instances: [{ browser: 'chromium' }],
      },
    },
  }),
)
