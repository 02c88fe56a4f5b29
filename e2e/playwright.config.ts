import { defineConfig } from 'playwright/test'
import { findChromium } from '../scripts/chromium.mjs'

const patience = process.env.CI ? 4 : 1 // a busy machine may take its time

export default defineConfig({
  testMatch: '*.walk.ts',
  outputDir: `../${process.env.WALK_DIST}-results`,
  fullyParallel: true,
  forbidOnly: Boolean(process.env.CI),
  retries: process.env.CI ? 1 : 0,
  timeout: 30_000 * patience,
  expect: { timeout: 5000 * patience },
  workers: process.env.CI ? '100%' : '50%',
  reporter: [['dot'], ['./summary.ts']],
  use: {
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
