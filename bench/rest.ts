import { manyRounds } from './rounds'
import { type Scene, wholeWork } from './scene'
import { runUntilStored, type Tab } from './tab'
import { median, under } from './table'

const rest = `setTimeout(() => {
  probe.markInput()
  localStorage.rested = Math.random()
})`

/**
 * A page at rest works, too, while it is measured: it draws frames, and is asked whether the step is over. So each round has a
 * rest and the step, of which a few milliseconds are to be told.
 */
export const besideRest = (
  name: string,
  act: (tab: Tab) => Promise<unknown>,
): Pick<Scene, 'round' | 'measures' | 'rounds'> => ({
  async round(tab) {
    await tab.step(name, () => runUntilStored(tab, 'rested', rest))
    await tab.step(name, () => act(tab))
  },
  measures: [
    { ...wholeWork, of: rounds => median(rounds.map(([, step]) => step?.whole ?? Number.NaN)), limits: [] },
    {
      name: 'beyond a page at rest',
      of: rounds => median(rounds.map(([rest, step]) => (step?.whole ?? Number.NaN) - (rest?.whole ?? 0))),
      limits: [under(6, 'full')],
    },
  ],
  rounds: manyRounds,
})
