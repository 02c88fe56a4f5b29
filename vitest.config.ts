import { playwright } from '@vitest/browser-playwright'
import { defineConfig, mergeConfig } from 'vitest/config'
import { findChromium } from './scripts/chromium.mjs'
import app from './vite.config.ts'

export default mergeConfig(
  app,
  defineConfig({
    optimizeDeps: { include: ['hono'] }, // for the sandbox, which runs in the browser here
    test: {
      include: ['{src,sandbox}/**/*.test.ts'],
      isolate: false,
      silent: 'passed-only',
      slowTestThreshold: 2000,
      fakeTimers: { toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date'] }, // transitions go on
      testTimeout: 5000, // a missing element is waited for as long as the test may take
      browser: {
        enabled: true,
        headless: true,
        screenshotFailures: false,
        viewport: { width: 390, height: 844 },
        provider: playwright({
          launchOptions: { executablePath: findChromium() },
          contextOptions: { reducedMotion: 'reduce' },
        }),
        instances: [{ browser: 'chromium' }],
      },
    },
  }),
)
