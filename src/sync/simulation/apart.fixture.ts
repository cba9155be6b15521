/*
 * Holds tables of what two devices do to the same records without knowing of each other, with the
 * outcome that both must reach, and the functions that play them. A history begins with a task
 * that both devices know, goes on with the deeds of each, and ends when the world has settled. One
 * function returns the planners themselves. The other boils them down to lists of subtasks and
 * repeats the history under different clocks and orders.
 */
import { expect } from 'vitest'
import type { Task } from '../../tasks'
import type { SyncData } from '../merge/syncData'
import { taskPlaces } from '../merge/taskLists'
import { type Fate, type Step, type Transport, World } from './history.fixture'

/** A second press takes the tick back. */
const tickedRoutine = ['addRoutine', 'pickForToday', 'completeRoutine', 'all meet']
/**
 * Words count up with the deeds: the task planned at the start is w1, so the routine added next
 * has the id w2. Its value is the day on which it was ticked.
 */
const ticked = { w2: '2026-03-10' }

/** What is done with one task, first on one device, then on another that doesn't know of it, and what both have afterwards. */
export const deedsApart: [first: string[], second: string[], outcome: SyncData][] = [
  [['renamePlanned'], ['tick'], { tasks: [{ title: 'w2', completed: true }] }],
  [['tick'], ['renamePlanned'], { tasks: [{ title: 'w3', completed: true }] }],
  [['renamePlanned'], ['moveToInbox'], { tasks: [], unscheduledTasks: [{ title: 'w2' }] }],
  [['renamePlanned'], ['postpone'], { tasks: [{ title: 'w2', date: '2026-03-11' }] }],
  [['renamePlanned'], ['renamePlanned'], { tasks: [{ title: 'w3' }] }],
  [['renameSubtask'], ['renameSubtask'], { tasks: [{ subtasks: [{ title: 'w3' }, { title: 'bread' }] }] }],
  [['repeatPlanned'], ['renamePlanned'], { tasks: [], recurringTasks: [{ title: 'w3' }] }],
  [['renamePlanned'], ['repeatPlanned'], { tasks: [], recurringTasks: [{ title: 'w2' }] }],
  [['repeatPlanned', 'renameSeries'], ['renamePlanned'], { tasks: [], recurringTasks: [{ title: 'w3' }] }],
  [['repeatPlanned', 'renameSeries'], ['tick'], { tasks: [], recurringTasks: [{ title: 'w3' }] }],
  [[...tickedRoutine, 'planTask'], ['completeRoutine'], { routineCompletions: expect.not.objectContaining(ticked) }],
  [[...tickedRoutine, 'completeRoutine', 'all meet', 'planTask'], ['completeRoutine'], { routineCompletions: ticked }],
]

export async function liveApart(transport: Transport, first: string[], second: string[]) {
  const world = new World(transport, [0, 0])
  // Both devices must know the task before they part, or the second would have nothing to change.
  await world.live(['all meet', { device: 0, deed: 'planTask', choice: 0 }])
  await world.settle()
  // The index in the pair is the device: the first list runs on device 0, the second on device 1.
  // The first runs to its end before the second begins, so a single rename on each side gives w2
  // and then w3. "all meet" belongs to no device and passes through as it is.
  await world.live(
    [first, second].flatMap((deeds, device) =>
      deeds.map(deed => (deed === 'all meet' ? deed : { device, deed, choice: 0 })),
    ),
  )
  await world.settle()
  return world.planners()
}

const deedOn =
  (device: number) =>
  (deed: string): Step => ({ device, deed, choice: 0 })
/**
 * A deed uses up a word even if it writes none. After the planned task (w1) and a deletion here
 * (w2), a new title there is w3, as in "bread w3".
 */
const [here, there] = [deedOn(0), deedOn(1)]
const sync = (device: number, fate: Fate = 'stored'): Step => ({ device, fate, typed: null, quicker: null })

/** What two people do with a task's subtasks, "milk" and "bread", and which ones both have afterwards. "+" is for a tick. */
export const subtasksApart: [deeds: string, steps: Step[], outcome: string][] = [
  ['two ticks', [here('tickFirstSubtask'), there('tickLastSubtask')], '+bread +milk'],
  [
    'a tick and one that was taken back',
    [here('tickFirstSubtask'), 'all meet', here('tickFirstSubtask'), there('tickLastSubtask')],
    '+bread milk',
  ],
  ['a tick and a move to the inbox', [here('tickFirstSubtask'), there('moveToInbox')], '+milk bread'],
  [
    'a tick and a new title of its series',
    [here('repeatPlanned'), 'all meet', here('tickSubtaskOfSeries'), there('renameSeries')],
    '+milk bread',
  ],
  ['a new title and a tick of the same', [here('renameSubtask'), there('tickFirstSubtask')], '+w2 bread'],
  ['a deletion and a tick of the same', [here('deleteSubtask'), there('tickFirstSubtask')], 'bread'],
  ['a deletion and a new title of the same', [here('deleteSubtask'), there('renameSubtask')], 'bread w3'],
  ['a deletion and a new one', [here('deleteSubtask'), there('addSubtaskToPlanned')], 'bread w3'],
  [
    'a deletion that was taken back before anybody knew whether it had arrived, and another one',
    [here('deleteSubtask'), sync(0, 'answer lost'), sync(1), there('deleteSubtask'), here('bringBackSubtask')],
    'milk',
  ],
]

const hour = 60 * 60_000

/** Each list to which that comes, whoever's clock is ahead and whoever syncs first. */
export async function listsAfter(openTransport: () => Transport, steps: Step[]): Promise<string[]> {
  // A set, so that equal results fall together: one entry at the end means that neither the clocks
  // nor the order made a difference.
  const lists = new Set<string>()
  for (const clocks of [
    [0, hour],
    [hour, 0],
  ]) {
    for (const first of [0, 1]) {
      // Each history needs a transport of its own; a file left by the one before would be merged
      // into it.
      const world = new World(openTransport(), clocks)
      // The last step lets one device sync before the world settles, which decides whose text the
      // other one meets.
      await world.live([here('planTask'), 'all meet', ...steps, sync(first)])
      await world.settle()
      for (const planner of world.planners()) {
        // The task may have moved to another list or become a series, so all of these are searched
        // and the first record found is taken.
        const [task] = [...taskPlaces, 'recurringTasks'].flatMap(list => planner[list] as Task[])
        const subtasks = task?.subtasks?.map(({ title, completed }) => (completed ? `+${title}` : title))
        // The plus sign sorts before letters, so ticked ones come first: "+milk bread". Sorting
        // also means that the order of subtasks isn't checked.
        lists.add(subtasks?.sort().join(' ') ?? '')
      }
    }
  }
  // More than one entry shows which different lists the histories have led to.
  return [...lists]
}
