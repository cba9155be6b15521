import { afterAll, vi } from 'vitest'

// So that a busy machine fails no unit test. What is fetched or drawn may take as long here as for `expect.poll` in
// vitest.config.ts: less than a test has, which can then still say what was missing.
const timeout = 25_000

const { waitFor } = vi
vi.waitFor = (check, limits) => waitFor(check, typeof limits === 'number' ? limits : { timeout, ...limits })

if (typeof document !== 'undefined') {
  const { cleanup, configure } = await import('@testing-library/react')
  configure({ asyncUtilTimeout: timeout })
  // Else a timer of what was drawn may go off when the window is gone.
  afterAll(cleanup)
}
