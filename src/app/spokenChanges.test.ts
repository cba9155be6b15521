/*
 * Generates random task lists and model replies, and sends each pair along the path of a spoken
 * change: the reply is normalised, its edits are matched to tasks, the result is applied and then
 * reverted. After applying, titles, dates and ids must be sound and no task may be missing. After
 * reverting, the lists must equal the first ones, apart from their stamps.
 */
import fc from 'fast-check'
import { it } from 'vitest'
import { applySpoken } from '../ai/voice/apply/applySpoken'
import { resolveTaskMatch } from '../ai/voice/parse/knownTasks'
import { normalizeAiTaskReply } from '../ai/voice/parse/taskReply'
import type { Task, TaskLists } from '../tasks'
import { revertChange } from './undone/undoHistory'

// Whatever a model replies, the lists stay sound, and one step takes all of it back.

const [now, today] = [new Date(2026, 2, 11, 10), '2026-03-11']
const words = ['standup', 'Report #work', '[Tax](https://a.example)', 'call', '#home']
const dates = ['2026-03-09', today, '2026-03-13']

const task = fc.record({
  title: fc.constantFrom(...words),
  completed: fc.boolean(),
  priority: fc.constantFrom(0 as const, 3 as const),
  notes: fc.constantFrom('', 'typed'),
})
const planned = fc.record({ date: fc.constantFrom(...dates), startTime: fc.constant('09:00'), isAllDay: fc.boolean() })
/**
 * Ids are the prefix and the index, such as plan0 and wait0, so none repeats across the two lists.
 * The check for distinct ids below rests on that.
 */
const numbered = (name: string, records: object[]) =>
  records.map((record, index) => ({ id: name + index, ...record }) as Task)
const lists = fc.tuple(fc.array(fc.tuple(task, planned), { maxLength: 5 }), fc.array(task, { maxLength: 5 })).map(
  ([scheduled, waiting]): TaskLists => ({
    tasks: numbered(
      'plan',
      scheduled.map(([one, plan]) => ({ ...one, ...plan })),
    ),
    unscheduledTasks: numbered('wait', waiting),
    recycleBin: [],
    recurringTasks: [],
  }),
)

/** What was asked for, or anything else. */
const orNot = <T>(value: fc.Arbitrary<T>) => fc.oneof({ weight: 5, arbitrary: value }, fc.jsonValue({ maxDepth: 1 }))
/**
 * By weight, five values in six are of the kind asked for; the sixth is any shallow JSON value, as
 * a model may answer anything.
 */
const fields = {
  date: orNot(fc.constantFrom(...dates, null)),
  time: orNot(fc.constantFrom('9:30', '15:00', null)),
  duration: orNot(fc.constantFrom(15, 90)),
  priority: orNot(fc.nat(3)),
}
const newTask = fc.record(
  { title: orNot(fc.constantFrom(...words)), tags: orNot(fc.constant(['home'])), ...fields },
  {},
)
const actions = ['move', 'changeDuration', 'rename', 'delete', 'complete', 'uncomplete', 'changePriority', 'addTag']
const edit = fc.record({
  action: orNot(fc.constantFrom(...actions, 'removeTag', 'archive')),
  taskMatch: orNot(fc.constantFrom('standup', 'report', 'tax', 'call', 'home', 'nothing')),
  newTitle: orNot(fc.constantFrom('Daily', '#new')),
  tag: orNot(fc.constantFrom('work', 'home')),
  ...fields,
})
const reply = fc.record({ newTasks: fc.array(orNot(newTask)), edits: fc.array(orNot(edit)) })

const rows = ({ tasks, unscheduledTasks, recycleBin, recurringTasks }: TaskLists) => ({
  tasks,
  unscheduledTasks,
  recycleBin,
  recurringTasks,
})
/**
 * The replacer drops lastModified at every depth. The round trip through JSON also drops undefined
 * fields, so that a field set to undefined equals an absent one.
 */
const unstamped = (all: TaskLists) =>
  JSON.parse(JSON.stringify(rows(all), (name, value) => (name === 'lastModified' ? undefined : value)))

it('applies any reply to any lists, and takes it back', () => {
  fc.assert(
    fc.property(lists, reply, (from, answer) => {
      const { newTasks, edits } = normalizeAiTaskReply(answer, today)
      const known = { ...from, today, isVisibleForUser: () => true }
      // Matches are resolved against the lists as they were before the reply, so an edit can't be
      // matched to a task that the same reply adds.
      const result = {
        tasks: newTasks.map((one, index) => ({ ...one, id: `new${index}` })),
        edits: edits.map((one, index) => ({ ...one, id: `edit${index}`, ...resolveTaskMatch(one.taskMatch, known) })),
      }
      const to = { ...from, ...applySpoken(from, result, { now }).changes }

      // A deleted task has to turn up in the bin, which is why the bin counts here.
      const all = [...to.tasks, ...to.unscheduledTasks, ...to.recycleBin]
      const isSound =
        all.every(({ title }) => title.trim()) && to.tasks.every(({ date }) => /^\d{4}-\d\d-\d\d$/.test(date ?? ''))
      // A set smaller than the list means that an id repeats. With 2 planned, 1 waiting and 1 new
      // task there must be 4 distinct ids, whatever the edits did.
      const ids = new Set(all.map(({ id }) => id))
      const isWhole =
        ids.size === all.length && ids.size === from.tasks.length + from.unscheduledTasks.length + newTasks.length

      // The lists to revert are the very ones just applied, so nothing was changed in between. The
      // comparison as text also holds the order of tasks and fields to what it was.
      const { lists: undone } = revertChange({ from, to }, to, { now, tombstoneOf: () => undefined })
      return isSound && isWhole && JSON.stringify(unstamped(undone)) === JSON.stringify(unstamped(from))
    }),
  )
})
