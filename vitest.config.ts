import react from '@vitejs/plugin-react'
import { defineConfig } from 'vitest/config'

// A zone with summer time, the same on every machine: dates that are only right in UTC fail here.
process.env.TZ = 'Europe/Berlin'
// With "production", React lets no test draw.
process.env.NODE_ENV = 'test'

/** What reckons with dates runs also far west and far east of it. */
const datesIn = (TZ: string) => ({
  extends: true as const,
  test: {
    name: TZ,
    env: { TZ },
    include: [
      'src/tasks/{lookup,openers,recurrence,recurrenceLabels,taskChanges}.test.ts',
      'src/views/dayTasks/{agenda,dayLists}.test.ts',
      'src/tasks/quickEntry/{parser,suggestions}.test.ts',
      'src/lib/{busyTime,dateLabels}.test.ts',
    ],
  },
})

export default defineConfig({
  plugins: [react()],
  test: {
    projects: [
      {
        extends: true,
        test: { name: 'all', include: ['src/**/*.test.{ts,tsx}', '{server,hosted,scripts,vaultPlugin}/**/*.test.ts'] },
      },
      datesIn('America/New_York'),
      datesIn('Pacific/Auckland'),
    ],
    // Under a name of this machine, the page would ask its server for the assistants.
    environmentOptions: { happyDOM: { url: 'http://planner.test' } },
    // Generous, so that a busy machine fails nothing.
    testTimeout: 30_000,
    hookTimeout: 120_000,
    expect: { poll: { timeout: 25_000 } },
    setupFiles: 'scripts/setupUnitTests.ts',
  },
})
