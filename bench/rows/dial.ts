/*
 * Puts the classic layout with `dial` in its address under load and then at rest. One scene adds
 * sixty tasks for today and measures the work of eight clock ticks. The resting check is a
 * function of its own: it opens a tab on ten years of data, goes through ten minutes once to warm
 * up and once between two readings of the heap, and turns the counted frames and the growth into
 * table lines.
 */
import { seededChance, times } from '../chance'
import { storedTexts, tenYears } from '../planners'
import { scheduledTask, today } from '../records'
import { enter, longestFrameUnder, type Scene, wholeWork } from '../scene'
import { type Bench, openTab } from '../tab'
import { fewerThan, type Line, type Pair } from '../table'
import { countPaintsAtRest } from '../trace'
import { timeComponents, twoMinutes } from './idle'

const address = '/?layout=classic&dial'

export const dialTick: Scene = {
  address,
  change(planner) {
    // Made within the call, so the sequence begins anew for each planner that is passed in.
    const chance = seededChance(6)
    return { ...planner, tasks: [...planner.tasks, ...times(60, () => scheduledTask(chance, today))] }
  },
  round: twoMinutes('dial with 60 tasks, clock tick'),
  measures: [wholeWork, longestFrameUnder(65), timeComponents],
}

/** Ten minutes in which nobody touches it: once a tick or a shift of the picture has settled, nothing may happen. */
export async function restingDial(bench: Bench): Promise<Line[]> {
  const tab = await openTab(bench, storedTexts(tenYears()))
  await enter(tab, { address: `${address}&ambient` })
  async function tenMinutes(settleMs: number, restMs: number) {
    // Forty ticks, and after each fourth one a further call with 60,000: ten of those in a run, at
    // ticks 4, 8 and so on up to 40.
    for (let tick = 1; tick <= 40; tick++) {
      await tab.run('probe.tick()')
      if (tick % 4 === 0) await tab.run('probe.tick(60_000, 0)')
      // The wait comes before `probe.rest()`, so what a tick still has to draw falls outside the
      // stretch between rest and stir.
      await tab.page.waitForTimeout(settleMs)
      await tab.run('probe.rest()')
      await tab.page.waitForTimeout(restMs)
      await tab.run('probe.stir()')
    }
  }
  // Code takes its memory when it first runs.
  await tenMinutes(50, 0)
  const before = await tab.heapMegabytes()
  // This run waits 40 × (300 + 300) ms, or 24 seconds; the warm-up waited only 2.
  const paints = await countPaintsAtRest(bench.browser, () => tenMinutes(300, 300))
  const growth = (await tab.heapMegabytes()) - before
  await tab.close()
  // One planner is measured here, while a line wants a pair, so the same figure fills both places.
  const both = (figure: number): Pair => [figure, figure]
  return [
    { name: 'resting dial, ten minutes: frames between ticks', full: both(paints), limits: [fewerThan(1)] },
    { name: 'resting dial, ten minutes: growth of the heap, MB', full: both(growth), limits: [fewerThan(0.2)] },
  ]
}
