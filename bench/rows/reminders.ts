/*
 * Measures a tick of the clock with 60 more tasks on today and reminders switched on, and the
 * opening of the weekly review. The tasks come in through `change`, the switch is set in
 * `prepare`, and the rounds then only tick.
 */
import { seededChance, times } from '../chance'
import type { Planner } from '../planners'
import { scheduledTask, today } from '../records'
import { manyRounds } from '../rounds'
import { longestFrameUnder, type Scene, wholeWork } from '../scene'

function withFullDay(planner: Planner): Planner {
  // Seeded anew at each call, so every planner passed in draws from the same sequence.
  const chance = seededChance(6)
  return { ...planner, tasks: [...planner.tasks, ...times(60, () => scheduledTask(chance, today))] }
}

export const remindedTick: Scene = {
  address: '/?layout=classic',
  change: withFullDay,
  async prepare({ page }) {
    await page.getByRole('button', { name: 'Reminder', exact: true }).click()
    // A click turns the switch over, so this relies on reminders being off at first.
    await page.getByRole('switch', { name: 'Enable reminders' }).click()
    await page.keyboard.press('Escape')
  },
  async round(tab) {
    for (let tick = 0; tick < 8; tick++) {
      await tab.step('clock tick, 60 tasks to remind of', () => tab.run('probe.tick()'))
    }
  },
  measures: [wholeWork, longestFrameUnder(55)],
  rounds: manyRounds,
}

export const openedReview: Scene = {
  address: '/?layout=classic',
  async round(tab) {
    await tab.click('open the weekly review', tab.page.getByRole('button', { name: 'Weekly Review' }))
    await tab.page.getByRole('dialog', { name: 'Weekly Review' }).waitFor()
    // Closes the dialog, so that the next round can reach the button and open it again.
    await tab.press('', 'Escape')
  },
  // The first frame after the press does not hold it yet.
  measures: [wholeWork, longestFrameUnder(55)],
}
