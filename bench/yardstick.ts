import type { Browser } from '@playwright/test'
import { median, type Speed, speedOf } from './table'

/** What the work takes, in milliseconds, on the machine for which the limits are set, while nothing else runs there. */
const expected: Record<Speed, number> = { full: 7.6, slowed: 36 }

/**
 * Sorts words, which takes hardly any new memory. Work that does, such as drawing rows, is up to thrice as slow until the page
 * has as much as it needs: a short scene would find the machine slower than a long one.
 */
const preparation = `
  words = Array.from({ length: 9000 }, (_, index) => 'Row ' + ((index * 7919) % 9000))
  order = new Intl.Collator('en').compare
`
const work = 'words.toSorted(order).length'

export type Yardstick = Awaited<ReturnType<typeof openYardstick>>

/** The same piece of work beside every round: it tells how fast the machine is meanwhile. */
export async function openYardstick(browser: Browser) {
  const page = await browser.newPage()
  const session = await page.context().newCDPSession(page)
  await session.send('Performance.enable', { timeDomain: 'threadTicks' })
  const threadTime = async () => {
    const { metrics } = await session.send('Performance.getMetrics')
    return 1000 * (metrics.find(({ name }) => name === 'ThreadTime')?.value ?? Number.NaN)
  }
  const evaluate = (expression: string) => session.send('Runtime.evaluate', { expression })
  await evaluate(preparation)
  for (let warmUp = 0; warmUp < 10; warmUp++) await evaluate(work)

  let taken: Record<Speed, number[]> = { full: [], slowed: [] }
  return {
    async lay(rate: number) {
      await session.send('Emulation.setCPUThrottlingRate', { rate })
      for (let time = 0; time < 3; time++) {
        const before = await threadTime()
        await evaluate(work)
        taken[speedOf(rate)].push((await threadTime()) - before)
      }
      await session.send('Emulation.setCPUThrottlingRate', { rate: 1 })
    },
    /** How many times as long as expected the work has taken since this was last asked. */
    read(): Record<Speed, number> {
      const { full, slowed } = taken
      taken = { full: [], slowed: [] }
      return { full: median(full) / expected.full, slowed: median(slowed) / expected.slowed }
    },
  }
}
