/*
 * Plays random events and edits on two simulated devices and checks that syncing brings both to
 * the same lists. Each step is a pure function from lists and a clock to new lists; run sorts the
 * steps by time and folds them over a common start. sync then merges the results. A second, fixed
 * case shows that a typed note and a sibling's new title both survive.
 */
import fc from 'fast-check'
import { expect, it } from 'vitest'
import { withLaterEvents } from '../../lib/eventFields'
import { mergeListById } from '../../lib/mergeLists'
import { stampAfter } from '../../lib/mergeStamp'
import { inOnePlace } from '../../sync'
import { type Task, toBinEntry } from '../../tasks'
import { emptyLists as none } from '../receive/receiver.fixture'
import { dispatchIntent } from './dispatchIntent'
import type { IntentLists } from './handled'

// Two devices receive the same events, each in an order of its own and with edits of its own in between. When they sync,
// both have the same.

const begin = Date.UTC(2026, 2, 12, 9)
/**
 * When the step takes place on the device. For an event that is its arrival, not its sending.
 */
interface Step {
  /** In seconds after the beginning. */
  at: number
  apply(lists: IntentLists, now: Date): IntentLists
}

const source = { source_app: 'app.lastzelvo', source_entity_id: '7' }

/**
 * The id carries the time of sending: 600 gives 20260312T091000Z-000258, as 600 is 258 in
 * hexadecimal.
 */
const idAt = (second: number) =>
  `${new Date(begin + second * 1000).toISOString().replace(/[-:]|\.\d+/g, '')}-${second.toString(16).padStart(6, '0')}`

/**
 * second goes into the id while now is the arrival, so a late event keeps its original time.
 */
const receive =
  (action: string, payload: object, second: number): Step['apply'] =>
  (lists, now) => ({ ...lists, ...dispatchIntent(action, payload, lists, { eventId: idAt(second), now }).lists })

/**
 * Changes every task in the inbox; once moveToBin has emptied it, nothing happens.
 */
const edit =
  (change: Partial<Task>): Step['apply'] =>
  (lists, now) => ({
    ...lists,
    unscheduledTasks: lists.unscheduledTasks.map(task => ({
      ...task,
      ...change,
      lastModified: stampAfter(now, task.lastModified),
    })),
  })

const moveToBin: Step['apply'] = (lists, now) => ({
  ...lists,
  unscheduledTasks: [],
  recycleBin: [...lists.recycleBin, ...lists.unscheduledTasks.map(task => toBinEntry(task, 'inbox', now))],
})

const run = (steps: Step[], lists = none) =>
  steps
    .toSorted((one, other) => one.at - other.at)
    .reduce((present, { at, apply }) => apply(present, new Date(begin + at * 1000)), lists)

/**
 * Each list is merged by itself, so a task binned on one device only can come out in both.
 * inOnePlace therefore has to see the two together.
 */
function sync(own: IntentLists, other: IntentLists) {
  const merged = (name: 'unscheduledTasks' | 'recycleBin') =>
    mergeListById<Task>(own[name], other[name], {}, null, { timestampField: 'lastModified', join: withLaterEvents })
      .merged
  return inOnePlace({ unscheduledTasks: merged('unscheduledTasks'), recycleBin: merged('recycleBin') })
}

const second = fc.integer({ min: 1, max: 3000 })
const word = fc.constantFrom('Milk', 'Oat milk', 'Tea')
const event = fc.oneof(
  fc
    .record({ title: word, notes: fc.option(word, { nil: undefined }) })
    .map(payload => ['create', { ...payload, ...source }] as const),
  word.map(title => ['complete', { title }] as const),
)
/**
 * Events arrive at whole seconds, so the added half keeps an edit from sharing an instant with
 * one.
 */
const ownStep = fc.record({
  at: second.map(at => at + 0.5),
  apply: fc.oneof(
    word.map(notes => edit({ notes: `my ${notes}` })),
    word.map(title => edit({ title })),
    fc.constant(edit({ completed: true, completedAt: null })),
    fc.constant(edit({ completed: false, completedAt: null })),
    fc.constant(moveToBin),
  ),
})
/**
 * A delay can exceed the whole span of 3000 seconds, so any two events may arrive in reverse
 * order, and differently on each device.
 */
const delays = fc.tuple(fc.integer({ min: 0, max: 4000 }), fc.integer({ min: 0, max: 4000 }))

it('comes to the same on two devices', () => {
  // The second alone makes the event id, so two events in the same second would share one.
  const events = fc.uniqueArray(fc.tuple(second, event, delays), { selector: ([at]) => at, maxLength: 6 })
  fc.assert(
    fc.property(
      events,
      fc.array(ownStep, { maxLength: 4 }),
      fc.array(ownStep, { maxLength: 4 }),
      (received, first, other) => {
        const start = receive('create', { title: 'Milk', ...source }, 0)(none, new Date(begin))
        // An event sent at 100 with delays 0 and 4000 arrives at 100 on one device and at 4100 on
        // the other, under the same id.
        const [one, two] = [first, other].map((own, device) =>
          run(
            [
              // Nobody types on two devices in the same millisecond.
              ...own.map(step => ({ ...step, at: step.at + device / 10 })),
              ...received.map(([at, [action, payload], late]) => ({
                at: at + (late[device] ?? 0),
                apply: receive(action, payload, at),
              })),
            ],
            start,
          ),
        ) as [IntentLists, IntentLists]
        const synced = sync(one, two)
        // The second device merges with what the first has already made of both, and must add
        // nothing and lose nothing.
        expect(sync(two, { ...none, ...synced })).toEqual(synced)
      },
    ),
    { numRuns: 1000 },
  )
})

it('keeps what was typed on one device, and what a sibling has changed since', () => {
  const start = receive('create', { title: 'Milk', ...source }, 0)(none, new Date(begin))
  const typing = { at: 300, apply: edit({ notes: 'two litres' }) }
  // Sent at 600 but handled at 900: the sending lies after the typing at 300.
  const renaming = { at: 900, apply: receive('create', { title: 'Oat milk', ...source }, 600) }
  const other = run([renaming], start)
  // Whether the device has handled the event before it syncs, or not.
  for (const typed of [run([typing, renaming], start), run([typing], start)]) {
    // In the run without renaming, each copy holds one of the two changes, so taking either record
    // whole would lose something. Both directions are tried because the outcome must not depend on
    // which side is own.
    for (const { unscheduledTasks } of [sync(typed, other), sync(other, typed)]) {
      expect(unscheduledTasks).toMatchObject([{ title: 'Oat milk', notes: 'two litres' }])
    }
  }
})
