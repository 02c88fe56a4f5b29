/*
 * Sets up how the walks run: in parallel, on a touch screen of phone size with Chinese language,
 * time zone and place. With CI set, a test.only is refused, a failed walk gets a second try and
 * all cores are used.
 */
import { defineConfig } from 'playwright/test'
import { findChromium } from '../scripts/chromium.mjs'
import { patience } from '../scripts/patience.ts'

/**
 * WALK_DIST has to be set by the caller, since it names the folder for results.
 */
export default defineConfig({
  testMatch: '*.walk.ts',
  outputDir: `../${process.env.WALK_DIST}-results`,
  fullyParallel: true,
  forbidOnly: Boolean(process.env.CI),
  retries: process.env.CI ? 1 : 0,
  timeout: patience.test,
  expect: { timeout: patience.step },
  workers: process.env.CI ? '100%' : '50%',
  reporter: [['dot'], ['./summary.ts']],
  use: {
    reuseContext: true, // a new page costs more than most walks
    actionTimeout: patience.step,
    navigationTimeout: patience.step,
    viewport: { width: 390, height: 844 },
    hasTouch: true,
    screenshot: 'only-on-failure',
    locale: 'zh-CN',
    timezoneId: 'Asia/Shanghai',
    permissions: ['geolocation'],
    geolocation: { latitude: 30.66, longitude: 104.06 },
    contextOptions: { reducedMotion: 'reduce' },
    launchOptions: { executablePath: findChromium() },
  },
})
