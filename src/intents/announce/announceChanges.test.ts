/*
 * Leads the announcers through successive versions of the lists and checks which events come out,
 * with what payload and when. Every step goes to `note` first; `take` then gets the newest lists,
 * since it compares them with the copies remembered from the steps. The two tables for tasks share
 * the helper `announced`, which chooses the times itself, while the other tests call `note` and
 * `take` directly, where the exact second matters.
 */
import { expect, it } from 'vitest'
import { fromEvent, fromSync } from '../../core'
import type { Goal } from '../../goals'
import type { Task } from '../../tasks'
import { parseIntentFileName } from '../event/eventIds'
import { buildIntentEvent } from '../event/schemas'
import { createGoalAnnouncer, createTaskAnnouncer } from './announceChanges'

const source = { source_app: 'app.lastzelvo', source_entity_id: '7' }
const milk: Task = { id: 'a', title: 'Milk', notes: '', date: '2026-07-12', startTime: '17:00', ...source }
const goal: Goal = { id: 'g', title: 'Run', status: 'active', targetDate: '2026-06-01', ...source }

const start = Date.parse('2026-03-12T16:00:00Z')
const at = (seconds: number) => new Date(start + seconds * 1000)
/**
 * Changes are taken at 10 s, so this is their timestamp. Deletions are taken later, which is why
 * the table containing them compares only the names of the events.
 */
const timestamp = at(10).toISOString()

type Lists = [tasks: Task[], inbox: Task[], series?: Task[]]

/** What is announced after some versions of the lists, one a second. */
function announced(given: Lists[], meUserSyncId: string | null = null) {
  // Fills in the series, because `note` pairs the lists of two versions by their index.
  const versions = given.map(([tasks, inbox, series = []]) => [tasks, inbox, series])
  const announcer = createTaskAnnouncer()
  // After `slice(1)` the index points at the version before `lists`. The first step is thus noted
  // at 0 s and the second at 1 s.
  for (const [index, lists] of versions.slice(1).entries()) announcer.note(versions[index] ?? [], lists, at(index))
  // One take for each waiting time: after a second step at 1 s, a changed record has rested at 6 s
  // and a deleted one at 61 s.
  const announcements = [10, 70].flatMap(time => announcer.take(versions.at(-1) ?? [], { now: at(time), meUserSyncId }))
  // Even `atOnce` finds nothing now, as each record stops waiting when it is taken.
  expect(announcer.take(versions.at(-1) ?? [], { now: at(80) }, true)).toEqual([])
  return announcements.map(({ payload: { event_id, source_app, source_entity_id, ...told }, ...intent }) => {
    // The event id is made anew for each announcement, so its form is checked and it is left out
    // of the comparison.
    expect(parseIntentFileName(`${event_id}.json`)).not.toBeNull()
    expect(intent.event_id).toBe(event_id)
    expect({ source_app, source_entity_id }).toEqual(source)
    return told
  })
}

const told = { task_id: 'a', title: 'Milk', timestamp, entity_type: 'task' }
const due = '2026-07-12T17:00:00+02:00'

// The last column gives only what differs from `told`. Colour and duration are not among the
// compared fields, so they yield nothing. A tick together with a new title yields two events: once
// the completion is told, it is copied into the known record, and the next comparison finds the
// title. Without a `completedAt`, the moment of the take is used.
it.each<[string, Partial<Task>, object[]]>([
  ['another colour', { color: 'bg-red-500', duration: 5 }, []],
  ['another title', { title: 'Oat milk' }, [{ event: 'updated', title: 'Oat milk', due }]],
  ['notes', { notes: 'two litres' }, [{ event: 'updated', due }]],
  [
    'another time',
    { startTime: '18:00' },
    [{ event: 'rescheduled', due: '2026-07-12T18:00:00+02:00', previous_due: due }],
  ],
  ['no date', { date: null, startTime: null }, [{ event: 'rescheduled', previous_due: due }]],
  [
    'a tick',
    { completed: true, completedAt: '2026-03-12T16:30:00+01:00' },
    [{ event: 'completed', completed_at: '2026-03-12T15:30:00.000Z' }],
  ],
  [
    'a tick and another title',
    { completed: true, title: 'Oat milk' },
    [
      { event: 'completed', completed_at: timestamp, title: 'Oat milk' },
      { event: 'updated', title: 'Oat milk', due },
    ],
  ],
])('announces what the user has changed: %s', (_, changes, events) => {
  const versions: Lists[] = [
    [[milk], []],
    [[{ ...milk, ...changes }], []],
  ]
  expect(announced(versions)).toEqual(events.map(event => ({ ...told, ...event })))
})

const renamed = { ...milk, title: 'Oat milk' }
/**
 * The key takes precedence over the id as a record's identity, so this task "a" and the series "s"
 * below count as one record.
 */
const sent = { ...milk, _intentKey: 'key' }
const series = { ...sent, id: 's', date: undefined, recurrence: { type: 'weekly', startDate: '2026-07-12' } }

// Several rows rest on the known copy staying that of the first step. In the move to the inbox,
// the deletion would rest until 60 s, but the return at 1 s shortens that to 6 s, and the
// comparison with `milk` then finds only the lost date. Where both sides have changed something,
// the synced title is merged into the known copy, which leaves the tick as the only difference.
it.each<[string, Lists[], string[]]>([
  [
    'nothing of a task that is no sibling’s',
    [
      [[{ id: 'b', title: 'Own' }], []],
      [[], []],
    ],
    [],
  ],
  [
    'a deletion',
    [
      [[milk], []],
      [[], []],
    ],
    ['deleted'],
  ],
  [
    'no deletion when it moves to the inbox',
    [
      [[milk], []],
      [[], []],
      [[], [{ ...milk, date: null }]],
    ],
    ['rescheduled'],
  ],
  [
    'nothing when it is made to repeat',
    [
      [[sent], []],
      [[], [], [series]],
    ],
    [],
  ],
  [
    'nothing when it no longer repeats',
    [
      [[], [], [series]],
      [[sent], []],
    ],
    [],
  ],
  [
    'the deletion of the series that it has become',
    [
      [[], [], [series]],
      [[], []],
    ],
    ['deleted'],
  ],
  [
    'nothing when it was taken back at once',
    [
      [[milk], []],
      [[renamed], []],
      [[{ ...milk }], []],
    ],
    [],
  ],
  [
    'nothing that a sync has brought',
    [
      [[milk], []],
      [fromSync([renamed]), []],
    ],
    [],
  ],
  [
    'nothing that a sibling has changed',
    [
      [[milk], []],
      [fromEvent([renamed]), []],
    ],
    [],
  ],
  [
    'nothing that another device has deleted',
    [
      [[milk], []],
      [[renamed], []],
      [fromSync([]), []],
    ],
    [],
  ],
  [
    'the user’s own part when both have changed something',
    [
      [[milk], []],
      [[{ ...milk, completed: true }], []],
      [fromSync([{ ...renamed, completed: true }]), []],
    ],
    ['completed'],
  ],
])('announces %s', (_, versions, events) => {
  expect(announced(versions).map(({ event }) => event)).toEqual(events)
})

it('says who has completed a task, in a form that others accept', () => {
  const versions: Lists[] = [
    [[milk], []],
    [[{ ...milk, completed: true }], []],
  ]
  const [payload] = announced(versions, 'ana')
  expect(payload).toMatchObject({ completed_by_user_id: 'ana' })
  // `announced` has removed the event id and the source, so they are put back before the payload
  // is validated.
  const event = buildIntentEvent({ action: 'notify', payload: { event_id: 'x', ...source, ...payload } })
  expect(event.payload).toMatchObject({ event: 'completed' })
})

it('waits until a record has rested, or the page is put away', () => {
  const announcer = createTaskAnnouncer()
  const [first, second] = [
    { ...milk, notes: 't' },
    { ...milk, notes: 'tw' },
  ]
  announcer.note([[milk]], [[first]], at(0))
  // Starts the rest anew, from 5 s to 3 + 5 = 8 s, but the known copy is still `milk`.
  announcer.note([[first]], [[second]], at(3))
  expect(announcer.nextRest()).toBe(at(8).getTime())
  expect(announcer.take([[second]], { now: at(7) })).toEqual([])
  expect(announcer.take([[second]], { now: at(7) }, true)).toHaveLength(1)
  expect(announcer.nextRest()).toBeNull()

  // There is time to bring back what was deleted.
  announcer.note([[second]], [[]], at(10))
  // Gone at 10 s, it would be announced only from 70 s on.
  expect(announcer.take([[]], { now: at(60) })).toEqual([])
  announcer.note([[]], [[{ ...second }]], at(60))
  // It has rested since 65 s, but equals the known copy, so nothing is told.
  expect(announcer.take([[second]], { now: at(80) })).toEqual([])
})

it('announces a change when what was announced as deleted is back', () => {
  const announcer = createTaskAnnouncer()
  const told = (lists: Task[][], time: number) =>
    announcer.take(lists, { now: at(time) }).map(({ payload: { event, due } }) => [event, due])
  announcer.note([[milk]], [[]], at(0))
  expect(told([[]], 60)).toEqual([['deleted', undefined]])
  // Nothing was waiting and no earlier copy exists, so the record is marked as back. The
  // comparison finds no difference, and an "updated" is added, as the sibling would otherwise
  // still take it for deleted.
  announcer.note([[]], [[{ ...milk }]], at(100))
  expect(told([[milk]], 105)).toEqual([['updated', due]])

  announcer.note([[milk]], [[]], at(200))
  announcer.take([[]], { now: at(260) })
  announcer.note([[]], [[{ ...milk }]], at(300))
  // It goes again before its return was told. The sibling still believes it deleted, so a second
  // deletion would be no news.
  announcer.note([[milk]], [[]], at(302))
  expect(told([[]], 400)).toEqual([])
})

it.each<[Partial<Goal>, object[]]>([
  [{ areaId: 'home' }, []],
  [{ status: 'completed' }, [{ event: 'completed', completed_at: timestamp }]],
  [{ targetDate: undefined }, [{ event: 'rescheduled', previous_due: '2026-06-01' }]],
  [{ description: 'Ten miles' }, [{ event: 'updated', due: '2026-06-01' }]],
])('announces a goal with %o', (changes, events) => {
  const announcer = createGoalAnnouncer()
  const changed = { ...goal, ...changes }
  announcer.note([[goal]], [[changed]], at(0))
  // The user's id is passed, yet no expected payload has it: it is added only to completed tasks.
  const announcements = announcer.take([[changed]], { now: at(10), meUserSyncId: 'ana' })
  expect(announcements.map(({ payload: { event_id, source_app, source_entity_id, ...told } }) => told)).toEqual(
    events.map(event => ({ task_id: 'g', title: 'Run', timestamp, entity_type: 'goal', ...event })),
  )
})
