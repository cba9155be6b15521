/*
 * Compares the heaps of two planners before and after the same burst of use. The readings are
 * pairs in the order of `openBoth`, and only the growth between them has a limit.
 */
import { handled } from '../planners'
import { enter, openBoth } from '../scene'
import type { Bench, Tab } from '../tab'
import { type Line, type Pair, ratioUnder } from '../table'

/** 200 edits and 100 changes of the view, without a pause. */
async function useForAnHour({ page }: Tab) {
  const box = page.locator(`[data-date-column] [data-task-id=${handled.id}] button[aria-label^=Mark]`).first()
  for (let turn = 0; turn < 20; turn++) {
    // Looked up and focused anew in each turn, because the view keys take the focus's element
    // away. Ten presses are an even number, so a box that toggles ends the turn as it began.
    await box.focus()
    for (let edit = 0; edit < 10; edit++) await page.keyboard.press('Enter')
    // Ends with 1, so each later turn starts in the same view.
    for (const view of '23451') await page.keyboard.press(view)
  }
}

export async function memory(bench: Bench): Promise<Line[]> {
  const tabs = await openBoth(bench)
  const heaps = () => Promise.all(tabs.map(tab => tab.heapMegabytes())) as Promise<Pair>
  await Promise.all(tabs.map(tab => enter(tab, { address: '/?layout=classic' })))
  // A start puts off what can wait a second.
  await tabs[0]?.page.waitForTimeout(3000)
  // The pause above was asked of one tab, but the same three seconds passed for the other.
  const before = await heaps()
  await Promise.all(tabs.map(useForAnHour))
  const after = await heaps()
  await Promise.all(tabs.map(tab => tab.close()))
  return [
    { name: 'heap after an hour, MB', full: after, limits: [] },
    { name: 'its growth, MB', full: [after[0] - before[0], after[1] - before[1]], limits: [ratioUnder(2)] },
  ]
}
