import { expect } from '@playwright/test'
import { minutesToTime, timeToMinutes } from '../../src/lib/civilDate'
import { seededChance, times } from '../chance'
import { type Planner, tenYears } from '../planners'
import { manyRounds, type Scene, toPainted, wholeWork } from '../scene'
import { complete, undo } from './editing'

const planner = tenYears()
const recent = 50

/** The last tasks that were done have one each, the older ones share the rest. */
function withDos(count: number): Planner {
  const chance = seededChance(6)
  const done = planner.tasks.filter(task => task.completed).reverse()
  const dos = times(count, index => {
    const task = done[index < recent ? index : recent + (index % (done.length - recent))]
    const { date = '', completedAt: stamp = '' } = task ?? {}
    const start = Math.min(timeToMinutes(task?.startTime) + chance.between(0, 90), 1380)
    return {
      id: `manual:${chance.id()}`,
      taskId: task?.id,
      title: task?.title,
      source: 'manual',
      progress: chance.pick(['started', 'partial', 'mostly']),
      deleted: false,
      createdAt: stamp,
      updatedAt: stamp,
      observedAt: stamp,
      date,
      timing: 'timed',
      startTime: minutesToTime(start),
      endDate: date,
      endTime: minutesToTime(start + 30),
      planSnapshot: { date, startTime: task?.startTime, duration: task?.duration },
    }
  })
  return { ...planner, dos: dos.sort((a, b) => (a.id < b.id ? -1 : 1)) }
}

const withLedger = { address: '/?layout=classic', compared: [withDos(recent), withDos(20_000)], rounds: manyRounds }

/** The tick is recorded, and taken back. */
export const recordedTicks: Scene = {
  ...withLedger,
  async round(tab) {
    await complete(tab, 'tick, with Dos')
    await undo(tab, 'undo, with Dos')
  },
  measures: [toPainted, wholeWork],
}

export const recordedDays: Scene = {
  ...withLedger,
  async round(tab) {
    for (const [view, name] of Object.entries({ 2: 'another day, with Dos', 3: 'another week, with Dos' })) {
      await tab.press('', view)
      await tab.press(name, 'ArrowLeft')
      await expect(tab.page.locator('[data-ruza-past-do]').first()).toBeAttached()
      await tab.press(name, 'ArrowRight')
    }
  },
  measures: [toPainted, wholeWork],
}
