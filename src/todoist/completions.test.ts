import { expect, it } from 'vitest'
import type { Task } from '../tasks'
import {
  buildTodoistCloseQueue,
  splitTodoistCommandResults,
  type TodoistCloseCommand,
  todoistWritebackReadiness,
} from './completions'
import { defaultTodoistSettings } from './rules/settings'
import type { TodoistCatalog, TodoistItem, TodoistSettings } from './todoistTypes'

const now = new Date('2024-05-03T10:00:00Z')
const settings = { ...defaultTodoistSettings, mode: 'all' as const, completionWriteback: true }

const catalogOf = (...items: TodoistItem[]): TodoistCatalog => ({
  cursor: '1',
  user: { id: '7' },
  items: Object.fromEntries(items.map(item => [item.id, item])),
  projects: {},
  labels: {},
})
/**
 * Completed here while `base` still says open: this difference is what makes a tick worth sending.
 */
const ticked = (id: string, fields: Partial<Task> = {}): Task => ({
  id: `todoist:7:${id}`,
  title: id,
  completed: true,
  todoist: { accountId: '7', id, base: { completed: false } },
  ...fields,
})
const command = (id: string): TodoistCloseCommand => ({
  uuid: `uuid-${id}`,
  type: 'item_close',
  args: { id },
  accountId: '7',
  localId: `todoist:7:${id}`,
})

// Each row is laid over item `a` and its ticked task. A link without `base` gives `none`, because
// the test wants `base.completed` to be exactly false.
it.each<[string, Partial<TodoistItem>, Partial<Task>]>([
  ['ready', {}, {}],
  ['ready', { responsible_uid: '7' }, {}],
  ['none', {}, { completed: false }],
  ['none', {}, { todoist: { accountId: '7', id: 'a', base: { completed: true } } }],
  ['none', {}, { todoist: { accountId: '7', id: 'a' } }],
  ['none', {}, { id: 'copy' }],
  ['outOfScope', { checked: true }, {}],
  ['recurring', { due: { date: '2024-05-03', is_recurring: true } }, {}],
  ['parent', { id: 'parent' }, ticked('parent')],
  ['assignedElsewhere', { responsible_uid: '8' }, {}],
])('knows whether a tick may close its item: %s %j %j', (readiness, item, fields) => {
  // The row `parent` renames the item, so that `child` points to it. In the other rows `child` has
  // a parent that is not in the catalog, and `a` stays childless.
  const catalog = catalogOf({ id: 'a', ...item }, { id: 'child', parent_id: 'parent' })
  expect(todoistWritebackReadiness(ticked('a', fields), catalog, settings, now)).toBe(readiness)
})

it.each<[string, string, Partial<TodoistSettings>]>([
  ['ready', '2024-05-02', {}],
  ['ready', '2024-05-02', { mode: 'filtered', todayOnly: true, labels: ['home'] }],
  ['outOfScope', '2024-05-02', { mode: 'filtered', todayOnly: true, labels: ['work'] }],
  ['outOfScope', '2024-05-01', {}],
  ['outOfScope', '2024-05-09', {}],
])(
  'closes what was ticked the evening before, unless it was put off or left out: %s %s %j',
  (readiness, date, changes) => {
    const today = { ...settings, mode: 'today' as const, includeOverdue: false, priorities: [], ...changes }
    const link = { accountId: '7', id: 'a', base: { completed: false }, due: { date: '2024-05-02' } }
    const catalog = catalogOf({ id: 'a', labels: ['home'], due: { date } })
    expect(todoistWritebackReadiness(ticked('a', { todoist: link }), catalog, today, now)).toBe(readiness)
  },
)

const build = (queue: TodoistCloseCommand[], tasks: Task[], catalog: TodoistCatalog) =>
  buildTodoistCloseQueue(queue, tasks, catalog, settings, () => 'new', now)

it('sends at most 25 at once', () => {
  const ids = Array.from({ length: 30 }, (_, index) => `i${index}`)
  const catalog = catalogOf(...ids.map(id => ({ id })))
  const { queue, send } = build(
    [],
    ids.map(id => ticked(id)),
    catalog,
  )
  expect([queue.length, send.length]).toEqual([30, 25])
})

// `reopened` keeps its place but isn't sent, as its task is open. `closed` has a checked item,
// `unlisted` has no item and `deleted` has no task, so these three drop out.
it('keeps what still waits with its name, and lets go of what never could be sent', () => {
  const queue = ['waiting', 'reopened', 'closed', 'unlisted', 'deleted'].map(command)
  const catalog = catalogOf({ id: 'waiting' }, { id: 'reopened' }, { id: 'closed', checked: true }, { id: 'deleted' })
  const tasks = [ticked('waiting'), ticked('reopened', { completed: false }), ticked('closed'), ticked('unlisted')]
  expect(build(queue, tasks, catalog)).toEqual({
    queue: [command('waiting'), command('reopened')],
    send: [command('waiting')],
  })
})

it('puts refused commands behind those that have yet to be sent', () => {
  const [one, two, three] = ['a', 'b', 'c'].map(command) as [
    TodoistCloseCommand,
    TodoistCloseCommand,
    TodoistCloseCommand,
  ]
  const statuses = { 'uuid-a': { error: 'Item not found' }, 'uuid-b': 'ok' }
  expect(splitTodoistCommandResults([one, two, three], [one, two], statuses)).toEqual({
    queue: [three, one],
    failed: [one],
    succeeded: ['uuid-b'],
  })
  // A missing status counts as a refusal, so the command is kept for another try under the same
  // uuid.
  expect(splitTodoistCommandResults([one], [one], {}).queue).toEqual([one])
})
