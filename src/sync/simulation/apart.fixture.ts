import { expect } from 'vitest'
import type { SyncData } from '../merge/syncData'
import { type Transport, World } from './history.fixture'

/** A second press takes the tick back. */
const tickedRoutine = ['addRoutine', 'pickForToday', 'completeRoutine', 'all meet']
const ticked = { w2: '2026-03-10' }

/** What is done with one task, first on one device, then on another that doesn't know of it, and what both have afterwards. */
export const deedsApart: [first: string[], second: string[], outcome: SyncData][] = [
  [['renamePlanned'], ['tick'], { tasks: [{ title: 'w2', completed: true }] }],
  [['tick'], ['renamePlanned'], { tasks: [{ title: 'w3', completed: true }] }],
  [['renamePlanned'], ['moveToInbox'], { tasks: [], unscheduledTasks: [{ title: 'w2' }] }],
  [['renamePlanned'], ['postpone'], { tasks: [{ title: 'w2', date: '2026-03-11' }] }],
  [['renamePlanned'], ['renamePlanned'], { tasks: [{ title: 'w3' }] }],
  [['repeatPlanned'], ['renamePlanned'], { tasks: [], recurringTasks: [{ title: 'w3' }] }],
  [['renamePlanned'], ['repeatPlanned'], { tasks: [], recurringTasks: [{ title: 'w2' }] }],
  [['repeatPlanned', 'renameSeries'], ['renamePlanned'], { tasks: [], recurringTasks: [{ title: 'w3' }] }],
  [['repeatPlanned', 'renameSeries'], ['tick'], { tasks: [], recurringTasks: [{ title: 'w3' }] }],
  [[...tickedRoutine, 'planTask'], ['completeRoutine'], { routineCompletions: expect.not.objectContaining(ticked) }],
  [[...tickedRoutine, 'completeRoutine', 'all meet', 'planTask'], ['completeRoutine'], { routineCompletions: ticked }],
]

export async function liveApart(transport: Transport, first: string[], second: string[]) {
  const world = new World(transport, [0, 0])
  await world.live(['all meet', { device: 0, deed: 'planTask', choice: 0 }])
  await world.settle()
  await world.live(
    [first, second].flatMap((deeds, device) =>
      deeds.map(deed => (deed === 'all meet' ? deed : { device, deed, choice: 0 })),
    ),
  )
  await world.settle()
  return world.planners()
}
