import { describe, expect, it } from 'vitest'
import type { Task, TaskLists } from '../../tasks'
import { defaultTodoistSettings } from '../rules/settings'
import type { TodoistCatalog, TodoistItem, TodoistSettings } from '../todoistTypes'
import { withoutConflicts } from './conflicts'
import { runTodoistImport, type TodoistPlacing } from './runTodoistImport'

/**
 * The first task made of item `a` in account `7`. `set` and `edit` reach only this one, not later
 * tasks of the same item, whose ids have a date behind.
 */
const id = 'todoist:7:a'

/** A planner that imports from one account. */
function planner(settings: Partial<TodoistSettings> = {}) {
  let items: Record<string, TodoistItem> = {}
  let lists: TaskLists = { tasks: [], unscheduledTasks: [], recycleBin: [], recurringTasks: [] }
  let placing: TodoistPlacing | undefined
  let chosen = { ...defaultTodoistSettings, mode: 'all' as const, destination: 'due' as const, ...settings }
  const all = () => [...lists.tasks, ...lists.unscheduledTasks]
  const edit = (change: (task: Task) => Task) => {
    const changed = (list: Task[]) => list.map(task => (task.id === id ? change(task) : task))
    lists = { ...lists, tasks: changed(lists.tasks), unscheduledTasks: changed(lists.unscheduledTasks) }
  }
  return {
    lists: () => lists,
    all,
    task: (taskId = id) => all().find(task => task.id === taskId),
    setItem: (item: Partial<TodoistItem>, itemId = 'a') => {
      // One test uses `__proto__` as an item id. Without the check for an own key, the lookup
      // would find the prototype of the object instead of nothing.
      const known = Object.hasOwn(items, itemId) && items[itemId]
      items = { ...items, [itemId]: { ...known, ...item, id: itemId } }
    },
    choose: (changes: Partial<TodoistSettings>) => {
      chosen = { ...chosen, ...changes } as typeof chosen
    },
    set: (fields: Partial<Task>) => edit(task => ({ ...task, ...fields })),
    edit,
    put: (changes: Partial<TaskLists>) => {
      lists = { ...lists, ...changes }
    },
    // Unless a test gives another time, each sync happens at the same moment, so a second one
    // shows that nothing changes by mere repetition.
    sync(now = '2024-05-03T10:00:00Z', blocked: string[] = []) {
      const user = { id: '7', timezone: 'Europe/Berlin' }
      const cache: TodoistCatalog = { cursor: '1', user, items, projects: {}, labels: {} }
      const {
        report,
        placing: placed,
        ...next
      } = runTodoistImport({
        ...lists,
        ...{
          cache,
          settings: chosen,
          blockedIds: Object.fromEntries(blocked.map(blockedId => [blockedId, ''])),
          now: new Date(now),
        },
        placing: placing ?? { destination: chosen.destination, day: '' },
      })
      // Handed to the next sync, which can then tell a new day or a new destination from the one
      // it placed tasks by.
      placing = placed
      lists = { ...lists, ...next }
      return report
    },
  }
}

it('makes an ordinary task of an item', () => {
  const { setItem, sync, lists } = planner()
  setItem({ content: 'Water', priority: 4, due: { date: '2024-05-04T10:00' }, deadline: { date: '2024-05-06' } })
  setItem({ content: 'Some day' }, '__proto__')
  expect(sync()).toMatchObject({ scanned: 2, matched: 2, added: 2, calendar: 1, inbox: 1, reason: 'done' })
  const base = { title: 'Water', notes: '', priority: 3, deadline: '2024-05-06', completed: false }
  expect(lists().tasks).toMatchObject([
    {
      id,
      ...base,
      date: '2024-05-04',
      startTime: '10:00',
      duration: 30,
      color: 'bg-red-500',
      todoist: { base, conflicts: {} },
    },
  ])
  expect(lists().unscheduledTasks).toMatchObject([{ id: 'todoist:7:__proto__', date: null }])

  // The lists must be the very same arrays, not just equal ones: `runTodoist` takes a list for
  // changed when its identity differs, and would write it again.
  const before = lists()
  expect(sync()).toMatchObject({ added: 0, unchanged: 2, reason: 'unchanged' })
  expect(lists().tasks).toBe(before.tasks)
  expect(lists().unscheduledTasks).toBe(before.unscheduledTasks)
})

describe('the merge of one task', () => {
  // Starts after a first sync, so the task already has a `base` and what follows are changes to
  // it.
  const withItem = (settings?: Partial<TodoistSettings>) => {
    const world = planner(settings)
    world.setItem({ content: 'Water', due: { date: '2024-05-04T10:00' } })
    world.sync()
    return world
  }

  it('takes what only Todoist has changed, and keeps what only the user has', () => {
    const { setItem, set, sync, task } = withItem()
    set({ title: 'Own' })
    setItem({ description: 'Theirs' })
    sync()
    expect(task()).toMatchObject({ title: 'Own', notes: 'Theirs', todoist: { conflicts: {} } })
  })

  it.each([
    [true, 'Theirs'],
    [false, 'Own'],
  ])('asks once about what both have changed (Todoist’s value taken: %s)', (useTodoist, title) => {
    const { setItem, set, edit, sync, task } = withItem()
    set({ title: 'Own' })
    setItem({ content: 'Theirs' })
    sync()
    sync()
    expect(task()).toMatchObject({ title: 'Own', todoist: { conflicts: { title: 'Theirs' } } })
    edit(asked => withoutConflicts(asked, useTodoist))
    // The item still says `Theirs`. Even when the user has kept `Own`, this sync must not raise
    // the settled conflict again.
    sync()
    expect(task()).toMatchObject({ title, todoist: { conflicts: {} } })
  })

  it('sees no conflict where both have come to the same', () => {
    const { setItem, set, sync, task } = withItem()
    set({ title: 'Same' })
    setItem({ content: 'Same' })
    sync()
    expect(task()?.todoist?.conflicts).toEqual({})
  })

  it('follows a new time until somebody has moved the task', () => {
    const { setItem, set, sync, task } = withItem()
    setItem({ due: { date: '2024-05-04T11:00' } })
    sync()
    expect(task()?.startTime).toBe('11:00')
    set({ startTime: '14:00' })
    setItem({ due: { date: '2024-05-04T12:00' } })
    sync()
    expect(task()?.startTime).toBe('14:00')
  })

  it('does not take for an edit that a planned task has lost its deadline', () => {
    const { setItem, edit, sync, task } = withItem()
    setItem({ deadline: { date: '2024-05-06' } })
    sync()
    // Takes the keys away altogether. A missing key is no edit, whereas the `null` in the next
    // test is a deadline cleared on purpose.
    edit(({ deadline, priority, ...planned }) => planned)
    setItem({ deadline: { date: '2024-05-07' } })
    sync()
    expect(task()?.todoist?.conflicts).toEqual({})
  })

  it('leaves a planned task without the deadline that somebody has cleared', () => {
    const { setItem, set, sync, task } = withItem()
    setItem({ deadline: { date: '2024-05-06' } })
    sync()
    set({ deadline: null })
    sync()
    expect(task()?.deadline).toBeNull()
  })

  it('takes over when it was done, by the clock of the device', () => {
    const { set, setItem, sync, task } = withItem()
    // 22:30 UTC is already 00:30 on May 4 at two hours ahead, so the expected stamp falls on the
    // next day.
    setItem({ checked: true, completed_at: '2024-05-03T22:30:00.000000Z' })
    sync('2024-05-04T10:00:00Z')
    expect(task()).toMatchObject({ completed: true, completedAt: '2024-05-04T00:30:00+02:00', date: '2024-05-04' })
    set({ archived: true })
    setItem({ checked: false })
    sync()
    expect(task()).toMatchObject({ completed: false, completedAt: null, archived: false })
  })

  it('gives no later stamp, but for a move between day and inbox', () => {
    const { setItem, set, sync, task } = withItem()
    // Five minutes later than the clock of the sync. A new title leaves this stamp as it is. The
    // move to the inbox sets it to 10:05:01, one second on, since the sync's own 10:00 would be
    // older than the task.
    set({ lastModified: '2024-05-03T10:05:00.000Z' })
    setItem({ content: 'New', project_id: 'p' })
    sync()
    expect(task()).toMatchObject({ title: 'New', lastModified: '2024-05-03T10:05:00.000Z' })
    setItem({ due: null })
    sync()
    expect(task()).toMatchObject({ date: null, lastModified: '2024-05-03T10:05:01.000Z' })
  })

  it('leaves alone what Todoist has deleted or no longer tells of', () => {
    const { setItem, sync, task, put, lists } = withItem()
    // The new content comes along with the deletion and must not reach the task, which keeps
    // `Water` and only gets the mark.
    setItem({ content: 'Gone', is_deleted: true })
    sync()
    expect(task()).toMatchObject({ title: 'Water', todoist: { remoteDeleted: true } })
    // The catalog has no item `b`. Such a task is counted as unknown and comes back exactly as it
    // was.
    const unknown = { ...(lists().tasks[0] as Task), id: 'todoist:7:b' }
    put({ tasks: [unknown] })
    expect(sync()).toMatchObject({ unknown: 1, updated: 0 })
    expect(lists().tasks).toEqual([unknown])
  })

  it('links a task again that has lost its link', () => {
    const { edit, setItem, set, sync, all } = withItem()
    // Without its link the task can still be recognised by its id. The first sync links it again
    // and keeps `Own` without a conflict, and the second shows that news arrives as before. No
    // second task may appear.
    edit(({ todoist, ...bare }) => bare)
    set({ title: 'Own' })
    sync()
    setItem({ description: 'New' })
    sync()
    expect(all()).toMatchObject([{ title: 'Own', notes: 'New', todoist: { id: 'a', conflicts: {} } }])
  })
})

describe('the day on which a task stands', () => {
  it('goes on with each day under "today", until the task is done here or in Todoist', () => {
    const { setItem, set, sync, task } = planner({ destination: 'today' })
    for (const itemId of ['a', 'b', 'c']) setItem({ content: itemId }, itemId)
    sync()
    set({ completed: true })
    setItem({ checked: true }, 'b')
    sync('2024-05-04T10:00:00Z')
    expect([id, 'todoist:7:b', 'todoist:7:c'].map(other => task(other)?.date)).toEqual([
      '2024-05-03',
      '2024-05-03',
      '2024-05-04',
    ])
  })

  // An untouched task follows its item to May 9, or to the inbox when the due date is gone. One
  // that the user has given a time or ticked stays on May 3.
  it.each([
    ['today' as const, { date: '2024-05-09' }, {}, '2024-05-09'],
    ['due' as const, { date: '2024-05-09' }, {}, '2024-05-09'],
    ['today' as const, null, {}, null],
    ['today' as const, { date: '2024-05-09' }, { startTime: '14:00' }, '2024-05-03'],
    ['today' as const, { date: '2024-05-09' }, { completed: true }, '2024-05-03'],
  ])('is left when the item is put off beyond today (%s, %j, %j)', (destination, due, own, date) => {
    const { setItem, set, sync, task } = planner({ mode: 'today', destination })
    setItem({ due: { date: '2024-05-03' } })
    sync()
    set(own)
    setItem({ due })
    sync()
    // A day later, the destination `today` must not pull the task that was put off back to May 4.
    sync('2024-05-04T10:00:00Z')
    expect(task()?.date).toBe(date)
  })

  it('is not that of another device’s destination', () => {
    const { setItem, sync, choose, put, lists, task } = planner({ destination: 'due' })
    setItem({ due: { date: '2024-05-09' } })
    sync()
    // The other device has placed it on its own day.
    const [own] = lists().tasks as [Task]
    // The day and `scheduleBase` change together, so the task looks placed by a sync and not moved
    // by the user.
    const elsewhere = {
      ...own,
      date: '2024-05-03',
      todoist: { ...own.todoist, scheduleBase: { ...own.todoist?.scheduleBase, date: '2024-05-03' } },
    }
    put({ tasks: [elsewhere as Task] })
    sync()
    expect(task()?.date).toBe('2024-05-03')
    // Only a change of the destination on this device moves the task. Before, it stayed on May 3
    // although `due` alone would have meant May 9.
    choose({ destination: 'inbox' })
    sync()
    expect(task()?.date).toBeNull()
  })
})

it('leaves a ticked task on its day when its item goes on to the next date', () => {
  const { setItem, set, sync, all } = planner()
  const due = { date: '2024-05-03', is_recurring: true }
  setItem({ content: 'Rubbish', due })
  sync()
  set({ completed: true, completedAt: '2024-05-03T12:00:00+02:00' })
  sync()
  // On May 10 the ticked task stays behind and a new one is made. By May 17 that one is still
  // open, so it moves along and keeps the id with May 10. The second sync in each round must not
  // add another.
  for (const date of ['2024-05-10', '2024-05-17']) {
    setItem({ due: { ...due, date } })
    sync()
    sync()
  }
  // The second was done in Todoist only, so its task has gone along.
  expect(all()).toMatchObject([
    { id, completed: true, date: '2024-05-03', todoist: { isOver: true } },
    { id: `${id}:2024-05-10`, completed: false, date: '2024-05-17' },
  ])
})

it('has a task for each time at which an item is due in one day', () => {
  const { setItem, sync, all, put } = planner({ mode: 'today' })
  for (const time of ['09:00', '14:00', '18:00']) {
    // The item moves on within the same day, so the date alone can't tell its tasks apart. Each
    // earlier one is done by then, and the new time has to bring an open one.
    setItem({ content: 'Pill', due: { date: `2024-05-03T${time}`, is_recurring: true } })
    sync()
    expect(
      all()
        .map(({ startTime, completed }) => [startTime, completed])
        .at(-1),
    ).toEqual([time, false])
    put({ tasks: all().map(task => ({ ...task, completed: true })) })
  }
  expect(all()).toHaveLength(3)
})

it('keeps one task of an item for which two devices have each made one', () => {
  const { setItem, set, sync, lists, put } = planner()
  setItem({ content: 'Rubbish', due: { date: '2024-05-10', is_recurring: true } })
  sync()
  const [one] = lists().tasks as [Task]
  // Two tasks of one item, neither touched by the user. The one with the plain id goes to the
  // recycle bin and the dated one stays.
  put({ tasks: [one, { ...one, id: `${id}:2024-05-10` }] })
  sync()
  expect(lists()).toMatchObject({ tasks: [{ id: `${id}:2024-05-10` }], recycleBin: [{ id }] })
  put({ tasks: [one, { ...one, id: `${id}:2024-05-10` }], recycleBin: [] })
  // Now the task that would go carries something the user has typed. It is kept and marked as
  // over, and nothing lands in the recycle bin.
  set({ notes: 'typed' })
  sync()
  expect(lists()).toMatchObject({ tasks: [{ id, notes: 'typed', todoist: { isOver: true } }, {}], recycleBin: [] })
})

it('brings nothing back that the user has deleted', () => {
  const { setItem, sync, lists, put } = planner()
  setItem({ content: 'Water' })
  // Here the id is among the deleted ones before the task was ever made. Further down, the task
  // lies in the recycle bin and no id is blocked, which has to hold it back just as well.
  expect(sync(undefined, [id])).toMatchObject({ added: 0, suppressed: 1, reason: 'suppressed' })
  sync()
  put({ unscheduledTasks: [], recycleBin: lists().unscheduledTasks })
  expect(sync()).toMatchObject({ added: 0, suppressed: 1 })
})

it('brings no later date of a repeating item after its open task was deleted for good', () => {
  const { setItem, set, sync, lists, put } = planner()
  const due = { date: '2024-05-03', is_recurring: true }
  setItem({ content: 'Rubbish', due })
  sync()
  set({ completed: true, completedAt: '2024-05-03T12:00:00+02:00' })
  setItem({ due: { ...due, date: '2024-05-10' } })
  sync()
  // Done in Todoist, so the second task goes along. Then it is made a series here.
  setItem({ due: { ...due, date: '2024-05-17' } })
  sync()
  const [first, second] = lists().tasks as [Task, Task]
  put({ tasks: [first] })
  // The deleted id ends in May 10, while the item is due on May 17 and later on May 24. Looking
  // only for an id with the current date would miss the deletion and bring the task back.
  const deleted = [String(second.id)]
  expect(sync(undefined, deleted)).toMatchObject({ added: 0, suppressed: 1 })
  setItem({ due: { ...due, date: '2024-05-24' } })
  expect(sync(undefined, deleted)).toMatchObject({ added: 0, suppressed: 1 })
  // Undo brings it back, but leaves the mark of its deletion. The next date comes once this one is done.
  put({ tasks: [first, { ...second, completed: true }] })
  expect(sync(undefined, deleted)).toMatchObject({ added: 1, suppressed: 0 })
})

it('brings the next date of a repeating item after its done tasks have left the recycle bin', () => {
  const { setItem, sync, lists, put } = planner({ mode: 'today' })
  const deleted: string[] = []
  for (const date of ['2024-05-03', '2024-05-10', '2024-05-17']) {
    setItem({ content: 'Rubbish', due: { date, is_recurring: true } })
    expect(sync(`${date}T10:00:00Z`, [...deleted])).toMatchObject({ added: 1, suppressed: 0 })
    put({ tasks: lists().tasks.map(task => ({ ...task, completed: true })) })
    // The item goes on while its done task is still in the list. Only after this sync is the task
    // removed and its id counted as deleted.
    setItem({ due: { date: '2024-05-24', is_recurring: true } })
    sync(`${date}T12:00:00Z`, [...deleted])
    // These ids pile up over the rounds, yet each new date must still add a task. Unlike in the
    // test before, the deleted tasks were done, so their deletion says nothing about later dates.
    deleted.push(...lists().tasks.map(task => String(task.id)))
    put({ tasks: [] })
  }
})

// The same undated item gives `noToday` under `today` but `noMatch` under `filtered`. `noActive`
// is the answer when there is no item at all.
it.each([
  [{}, [], 'noActive'],
  [{}, [{ content: 'Undated' }], 'noToday'],
  [{ mode: 'filtered' as const, priorities: [] }, [{ content: 'Undated' }], 'noMatch'],
])('says why nothing has come (%j)', (settings, items, reason) => {
  const { setItem, sync } = planner({ mode: 'today', ...settings })
  for (const item of items) setItem(item)
  expect(sync()).toMatchObject({ added: 0, reason })
})
