/*
 * Chooses the test files by environment variables, which the scripts set: `PICTURE_AREA` comes
 * before `RANDOM_SEED`, and that before `ELSEWHERE_FIREFOX`. With none of them, the `*.test.ts`
 * files run.
 */
import { defineConfig } from '@playwright/test'

/**
 * Also decides on the projects. "By hand" has a `testMatch` of its own, which replaces `walk*.ts`
 * for it.
 */
const isElsewhere = Boolean(process.env.ELSEWHERE_FIREFOX)

export default defineConfig({
  testDir: 'tests',
  testMatch: process.env.PICTURE_AREA
    ? 'takePictures.ts'
    : process.env.RANDOM_SEED
      ? 'random*.ts'
      : isElsewhere
        ? 'walk*.ts'
        : '*.test.ts',
  projects: isElsewhere
    ? [{ name: 'Firefox' }, { name: 'WebKit' }, { name: 'By hand', testMatch: 'byHand.ts' }]
    : undefined,
  fullyParallel: true,
  forbidOnly: Boolean(process.env.CI),
  // Generous, so that a busy machine fails nothing.
  timeout: 90_000,
  expect: { timeout: 15_000 },
  retries: process.env.CI ? 1 : 0,
  use: {
    actionTimeout: 20_000,
    launchOptions: {
      executablePath: process.env.CHROMIUM || undefined,
      // Nothing outside this machine answers, unless a test does.
      args: ['--host-resolver-rules=MAP * ~NOTFOUND, EXCLUDE 127.0.0.1'],
    },
    locale: 'en-GB',
    timezoneId: 'Europe/Berlin',
    contextOptions: { reducedMotion: 'reduce' },
    screenshot: 'only-on-failure',
  },
})
