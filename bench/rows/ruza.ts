/*
 * Measures what a ledger of 20,000 Dos costs beside one of 50. `withDos` hangs Dos on the
 * completed tasks of a planner of ten years. `withLedger` pairs two such planners, and `besideNew`
 * puts a new planner with the fifty in the first place. The scenes spread one of these and then
 * tick, walk through days, open the figures or pull at a Do, and they take back what they did so
 * that rounds can repeat.
 */
import { expect } from '@playwright/test'
import { minutesToTime, timeToMinutes } from '../../src/lib/civilDate'
import { aDo } from '../../src/ruza/dos.fixture'
import { seededChance, times } from '../chance'
import { newPlanner, type Planner, tenYears } from '../planners'
import { manyRounds } from '../rounds'
import { longestFrameUnder, type Scene, toPainted, wholeWork } from '../scene'
import { dragMeasures, lift } from './dragging'
import { complete, undo } from './editing'

/**
 * Built once and shared by all calls of `withDos`, which copies it and must not change it.
 */
const planner = tenYears()
const recent = 50

/** The last tasks that were done have one each, the older ones share the rest. */
function withDos(count: number): Planner {
  const chance = seededChance(6)
  // `filter` makes a new array, so reversing it leaves the order of the shared planner alone.
  const done = planner.tasks.filter(task => task.completed).reverse()
  const dos = times(count, index => {
    // With 1,000 done tasks, index 49 takes task 49, index 50 takes 50 + 50 % 950 = 100, index 949
    // takes 999, and index 950 starts over at 50. A count above 50 therefore needs more than 50
    // done tasks, or the remainder has nothing to divide by.
    const task = done[index < recent ? index : recent + (index % (done.length - recent))]
    const [date, stamp] = [String(task?.date), String(task?.completedAt)]
    // Held at 1380, which is 23:00, so that the half hour ends on the same day. A task at 22:30 is
    // 1350; with 60 added it would be 1410, and becomes 23:00–23:30.
    const start = Math.min(timeToMinutes(task?.startTime) + chance.between(0, 90), 1380)
    return aDo(`manual:${chance.id()}`, `${minutesToTime(start)}–${minutesToTime(start + 30)}`, {
      taskId: task?.id,
      title: task?.title,
      progress: chance.pick(['started', 'partial', 'mostly']),
      createdAt: stamp,
      updatedAt: stamp,
      observedAt: stamp,
      date,
      planSnapshot: { date, startTime: String(task?.startTime), duration: Number(task?.duration) },
    })
  })
  // By id, which is drawn by chance, so the order no longer follows that of the tasks.
  return { ...planner, dos: dos.sort((a, b) => (a.id < b.id ? -1 : 1)) }
}

/**
 * Both calls start from the same seed, so the fifty Dos of the first planner are also among the
 * 20,000 of the second.
 */
const withLedger = { address: '/?layout=classic', compared: [withDos(recent), withDos(20_000)], rounds: manyRounds }

/** The tick is recorded, and taken back. */
export const recordedTicks: Scene = {
  ...withLedger,
  async round(tab) {
    await complete(tab, 'tick, with Dos')
    await undo(tab, 'undo, with Dos')
  },
  measures: [longestFrameUnder(80), wholeWork],
}

export const recordedDays: Scene = {
  ...withLedger,
  async round(tab) {
    // The properties are the keys to press. Numeric ones come in ascending order, so the day view
    // is first.
    for (const [view, name] of Object.entries({ 2: 'another day, with Dos', 3: 'another week, with Dos' })) {
      await tab.press('', view)
      await tab.press(name, 'ArrowLeft')
      // Looked for only after the step into the past, where the done tasks lie.
      await expect(tab.page.locator('[data-ruza-past-do]').first()).toBeAttached()
      await tab.press(name, 'ArrowRight')
    }
  },
  measures: [longestFrameUnder(60), wholeWork],
}

/** The page answers while the figures of ten years are worked out. */
export const allTimeFigures: Scene = {
  ...withLedger,
  address: '/?layout=classic&view=ruza',
  async round(tab) {
    await tab.click('', tab.page.getByRole('button', { name: 'Statistics' }))
    await tab.click('all time', tab.page.getByRole('tab', { name: 'All time' }))
    // Pressed right after the click, while the figures may still be in the making. Focus on the
    // first tab proves that the key was answered.
    await tab.press('the day, meanwhile', 'Home')
    await expect(tab.page.getByRole('tab', { name: 'Day' })).toBeFocused()
    await tab.press('', 'Escape')
  },
  measures: [longestFrameUnder(50)],
  rounds: 5,
}

const besideNew = { ...withLedger, compared: [{ ...newPlanner(), dos: withDos(recent).dos }, withDos(20_000)] }
const anyDo = '[data-do]'

/** The view beside its plan, and another day in it. */
export const planAndDeed: Scene = {
  ...besideNew,
  async round(tab) {
    // The round ends in the view it measures, so it must leave that view before it can open it
    // again.
    await tab.press('', '1')
    await tab.press('open plan and deed', '6')
    await expect(tab.page.locator('[data-do-lane]')).toBeAttached()
    await tab.press('another day beside its plan', 'ArrowLeft')
    await expect(tab.page.locator(anyDo).first()).toBeAttached()
    await tab.press('another day beside its plan', 'ArrowRight')
  },
  measures: [toPainted, wholeWork],
}

/** Each move reaches another quarter hour. Escape takes all of it back. */
export const pulledDo: Scene = {
  ...besideNew,
  async prepare(tab) {
    await tab.press('', '6')
    // A day back, where `round` finds a Do to pull.
    await tab.press('', 'ArrowLeft')
  },
  async round(tab) {
    const end = tab.page.locator(`${anyDo} [data-do-end]`).first()
    // In the middle of the screen the pointer has room for the moves below, which go down as far
    // as 320 pixels.
    await end.evaluate(element => element.scrollIntoView({ block: 'center' }))
    const { x, y } = await lift(tab, end)
    // Each distance counts from where the Do was lifted, not from the last move: 40, 80 and so on
    // up to 320.
    for (const distance of times(8, index => 40 * (index + 1))) {
      await tab.step('pull a Do', () => tab.page.mouse.move(x, y + distance))
    }
    // Escape comes while the button is still down, since letting go first would end the drag as a
    // drop.
    await tab.page.keyboard.press('Escape')
    await tab.step('', () => tab.page.mouse.up())
  },
  measures: dragMeasures,
}
