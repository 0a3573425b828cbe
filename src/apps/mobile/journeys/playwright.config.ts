import { randomUUID } from 'node:crypto'
import { join } from 'node:path'
import { defineConfig } from '@playwright/test'

const ROOT = join(__dirname, '../../../..')
const port = Number(process.env.JOURNEYS_PORT || 4300)

/** Known to this run only: with it the journeys steer the hub (see journey.ts). */
process.env.HUB_CONTROL_KEY ??= randomUUID()

export default defineConfig({
  testDir: '.',
  testMatch: '**/*.journey.ts',
  outputDir: './results',
  fullyParallel: true,
  workers: process.env.CI ? 5 : 4,
  retries: process.env.CI ? 1 : 0,
  timeout: 45_000,
  expect: { timeout: 10_000 },
  reporter: 'list',
  use: {
    baseURL: `http://127.0.0.1:${port}`,
    viewport: { width: 390, height: 844 },
    locale: 'en-US',
    colorScheme: 'dark',
    // Without a graphics card each moving BOKO would keep a processor busy.
    contextOptions: { reducedMotion: 'reduce' },
    trace: process.env.CI ? 'on-first-retry' : 'retain-on-failure',
    screenshot: 'only-on-failure',
    launchOptions: { executablePath: process.env.CHROMIUM_PATH || undefined },
  },
  webServer: {
    command: 'node --import tsx src/apps/hub/src/main.ts',
    cwd: ROOT,
    url: `http://127.0.0.1:${port}`,
    // The hub then deletes its copies of the example project.
    gracefulShutdown: { signal: 'SIGTERM', timeout: 5000 },
    env: {
      PORT: String(port),
      HUB_WEB_ROOT: join(ROOT, 'build/web'),
      HUB_CONTROL_KEY: process.env.HUB_CONTROL_KEY,
      HUB_QUIET: '1',
    },
  },
})
