/*
 * Follows a completed task from two versions of the lists to the line and the path of the daily
 * note that receives it. Comparing, formatting and choosing the note are checked apart from each
 * other, with plain objects and no vault. The builders fill in only what a case needs, and a
 * task's title doubles as its id.
 */
import { expect, it } from 'vitest'
import type { RecurringTask, Task } from '../../tasks'
import {
  buildCompletionLogEntry,
  type CompletionLogCandidate,
  detectCompletionLogCandidates,
  formatCompletionLogLine,
} from './completionLog'

const task = (id: string, fields: Partial<Task> = {}): Task => ({ id, title: id, ...fields })
const series = (completedDates: string[]) => [{ id: 's', title: 'Water', completedDates }] as RecurringTask[]
const done = { completed: true, completedAt: '2026-03-04T09:15:00+01:00' }

it('writes what was done in one line', () => {
  const line = { ...done, fallbackDate: null, priority: 3, deadline: '2026-03-05', recurring: false }
  // The line break becomes a space and the tag moves to the end. 09:15 is read from the stamp
  // itself, so the result doesn't depend on the time zone of the machine.
  expect(formatCompletionLogLine({ ...line, title: 'Write\n#work report', projectName: '[[Book]]' })).toBe(
    '- ✅ 09:15 Write report [completion:: 2026-03-04T09:15:00+01:00] [project:: [[Book]]] [priority:: 3] [due:: 2026-03-05] #work',
  )
  // Without a stamp there is no time, and the fallback date fills `completion`. The `#x` inside
  // the address is no tag and stays in the title.
  const bare = { ...line, completedAt: null, fallbackDate: '2026-03-04', priority: 0, deadline: null }
  expect(formatCompletionLogLine({ ...bare, title: '#books https://a.example/#x' })).toBe(
    '- ✅ https://a.example/#x [completion:: 2026-03-04] #books',
  )
})

it('finds what was ticked, also on its way from the inbox to the day, and nothing that came done', () => {
  const call = task('call')
  const before = { tasks: [task('a'), task('b')], unscheduledTasks: [call], recurringTasks: series(['2026-03-01']) }
  // 'call' changes lists and is done in the same step, while 'new' arrives already done and was
  // never seen open.
  const after = {
    tasks: [before.tasks[0] as Task, { ...call, ...done }, before.tasks[1] as Task, task('new', done)],
    unscheduledTasks: [],
    recurringTasks: series(['2026-03-01', '2026-03-03']),
  }
  expect(detectCompletionLogCandidates(before, after, () => true)).toMatchObject([
    { title: 'call', completedAt: done.completedAt },
    { title: 'Water', bucketOverride: '2026-03-03', recurring: true },
  ])
  expect(detectCompletionLogCandidates(after, after, () => true)).toEqual([])
})

it('logs what this user sees, on the day itself where that has people of its own', () => {
  const mine = { assignedUserSyncIds: ['me'] }
  const [water] = series([])
  // The series itself has nobody assigned. Only its exception for 2026-03-03 names this user, so
  // 2026-03-02 must not be logged.
  const lists = (fields: Partial<Task>, completedDates: string[]) => ({
    tasks: [task('theirs', fields), task('mine', { ...mine, ...fields })],
    unscheduledTasks: [],
    recurringTasks: [{ ...(water as RecurringTask), completedDates, exceptions: { '2026-03-03': mine } }],
  })
  const candidates = detectCompletionLogCandidates(
    lists({}, []),
    lists(done, ['2026-03-02', '2026-03-03']),
    ({ assignedUserSyncIds }) => assignedUserSyncIds?.includes('me') ?? false,
  )
  expect(candidates.map(({ title, bucketOverride }) => bucketOverride ?? title)).toEqual(['mine', '2026-03-03'])
})

it('puts a line into the note of its day', () => {
  const settings = {
    dailyNotesPath: 'Daily/',
    dailyNoteTemplate: '',
    today: '2026-03-09',
    projectReference: () => null,
  }
  const call: CompletionLogCandidate = {
    ...{ title: 'Call', completedAt: done.completedAt, projectId: null, priority: 0 },
    ...{ deadline: null, recurring: false, bucketOverride: null },
  }
  const of = (fields: Partial<CompletionLogCandidate>) => buildCompletionLogEntry({ ...call, ...fields }, settings)
  // In order of precedence: the stamp's date, the day of a series in spite of a stamp, and today
  // when there is neither.
  expect([of({}), of({ bucketOverride: '2026-03-02' }), of({ completedAt: null })].map(({ path }) => path)).toEqual([
    'Daily/2026-03-04.md',
    'Daily/2026-03-02.md',
    'Daily/2026-03-09.md',
  ])
})
