import { handled, type Planner } from '../planners'
import { alternate, manyRounds, openBoth, pairOf } from '../scene'
import type { Bench, Tab } from '../tab'
import { type Line, median, ratioUnder } from '../table'
import { traceSteps } from '../trace'

const watchStart = `
  probe.begin('start')
  probe.markInput()
  window.firstDay = probe.shown(${JSON.stringify(handled.title)}).then(() => performance.now())`

/** By the clock, as a user waits for it, and as work, in which fetching the files hides nothing. */
export const start = (layout: string, address: string, planners?: Planner[]) => async (bench: Bench) => {
  const tabs = await openBoth(bench, { compared: planners })
  const open = (rate: number) => (tab: Tab) =>
    tab.slowed(rate, async () => {
      const times = { drawn: 0, answered: 0 }
      const [step] = await traceSteps(bench.browser, async () => {
        await tab.page.goto(address, { waitUntil: 'commit' })
        times.drawn = await tab.run('firstDay')
        await tab.page.keyboard.press('Tab')
        times.answered = await tab.run('probe.settle().then(() => performance.now())')
      })
      return { ...times, work: step?.whole ?? Number.NaN }
    })
  for (const tab of tabs) await tab.page.addInitScript(watchStart)
  const full = await alternate(tabs, open(1), manyRounds)
  const slowed = await alternate(tabs, open(4), manyRounds)
  await Promise.all(tabs.map(tab => tab.close()))

  const line = (name: string, field: 'drawn' | 'answered' | 'work'): Line => {
    const of = (starts: typeof full) => pairOf(starts, rounds => median(rounds.map(round => round[field])))
    return { name: `start, ${layout}: ${name}`, full: of(full), slowed: of(slowed), limits: [ratioUnder(2)] }
  }
  return [line('first day drawn', 'drawn'), line('key answered', 'answered'), line('work until then', 'work')]
}
