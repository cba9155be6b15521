import type { Browser } from '@playwright/test'
import { median, type Speed } from './table'

/** What the work takes, in milliseconds, on the machine for which the limits are set, while nothing else runs there. */
const expected: Record<Speed, number> = { full: 14, slowed: 67 }

/** Makes records, sorts and draws them: what the planner does at a press, by no line of its own. */
const work = `{
  const rows = Array.from({ length: 400 }, (_, index) => ({ title: 'Row ' + ((index * 7919) % 400), tags: ['home', 'work'] }))
  const sorted = JSON.parse(JSON.stringify(rows)).sort((a, b) => a.title.localeCompare(b.title))
  document.body.innerHTML = sorted.map(({ title }) => '<p>' + title + ' <b>of many</b></p>').join('')
  document.body.offsetHeight
}`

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
  const run = () => session.send('Runtime.evaluate', { expression: work })
  for (let warmUp = 0; warmUp < 10; warmUp++) await run()

  let taken: Record<Speed, number[]> = { full: [], slowed: [] }
  return {
    async lay(rate: number) {
      await session.send('Emulation.setCPUThrottlingRate', { rate })
      for (let time = 0; time < 3; time++) {
        const before = await threadTime()
        await run()
        taken[rate === 1 ? 'full' : 'slowed'].push((await threadTime()) - before)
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
