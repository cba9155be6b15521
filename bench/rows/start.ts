/*
 * Measures a start of the planner until its first day shows, until it answers a key, and the work
 * done by then. A script added to both tabs begins the watch in each new document, `open` loads
 * the address and collects the three figures, and `start` makes a line of each. All rounds at full
 * speed come before the slowed ones.
 */
import { handled, type Planner } from '../planners'
import { alternate, manyRounds } from '../rounds'
import { openBoth, pairOf } from '../scene'
import type { Bench, Tab } from '../tab'
import { answersTo, type Line, median, ratioUnder } from '../table'
import { traceSteps } from '../trace'

/**
 * `firstDay` is a promise that `open` awaits later. `performance.now` counts from the start of the
 * navigation, so its value needs nothing subtracted and is free of the way between benchmark and
 * page.
 */
const watchStart = `
  probe.begin('start')
  probe.markInput()
  window.firstDay = probe.shown(${JSON.stringify(handled.title)}).then(() => performance.now())`

/** By the clock, as a user waits for it, and as work, in which fetching the files hides nothing. */
export const start = (layout: string, address: string, planners?: Planner[]) => async (bench: Bench) => {
  const tabs = await openBoth(bench, { compared: planners })
  async function open(tab: Tab, rate: number) {
    // Filled in by `act`, because `traceSteps` answers only with what it traced.
    const times = { drawn: 0, answered: 0 }
    const act = async () => {
      // Goes on as soon as the document begins to arrive. Waiting for its load event could delay
      // the key press beyond the first day.
      await tab.page.goto(address, { waitUntil: 'commit' })
      times.drawn = await tab.run('firstDay')
      await tab.page.keyboard.press('Tab')
      // Also counted from the navigation, so it contains the time until the first day was drawn.
      times.answered = await tab.run('probe.settle().then(() => performance.now())')
    }
    const [step] = await traceSteps(bench.browser, () => tab.slowed(rate, act))
    // A trace without a step gives no number, as 0 would look like a start without work.
    return { ...times, work: step?.whole ?? Number.NaN }
  }
  const limits = [ratioUnder(2)]
  type Start = Awaited<ReturnType<typeof open>>
  const typical = (field: keyof Start) => (starts: Start[]) => median(starts.map(start => start[field]))
  const startsAt = (rate: number) =>
    alternate(bench, tabs, {
      rate,
      round: tab => open(tab, rate),
      answersOf: results =>
        (['drawn', 'answered', 'work'] as const).flatMap(field =>
          answersTo(limits, pairOf(results, typical(field)), rate),
        ),
      most: manyRounds,
    })
  // Added once, it runs at every navigation, so each round has a `firstDay` of its own.
  for (const tab of tabs) await tab.page.addInitScript(watchStart)
  const full = await startsAt(1)
  const slowed = await startsAt(4)
  await Promise.all(tabs.map(tab => tab.close()))

  const line = (name: string, field: keyof Start): Line => ({
    name: `start, ${layout}: ${name}`,
    full: pairOf(full, typical(field)),
    slowed: pairOf(slowed, typical(field)),
    limits,
  })
  return [line('first day drawn', 'drawn'), line('key answered', 'answered'), line('work until then', 'work')]
}
