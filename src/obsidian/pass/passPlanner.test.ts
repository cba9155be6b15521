// @vitest-environment happy-dom
import { afterEach, expect, it, vi } from 'vitest'
import type { Project } from '../../goals'
import { observedStore } from '../../platform/localStore'
import { readTombstones } from '../../platform/tombstones'
import { type DailyNotes, deletedVaultKeysKey, everybodysReader, type Task, type TaskLists } from '../../tasks'
import { moveToProjectNotes } from '../linked/projectTasks'
import { openVault } from '../vault'
import { readWaiting } from '../waitingList'
import { createPassPlanner, type PassPlannerInput } from './passPlanner'
import type { FoldResult } from './passTypes'

const now = '2026-03-11T09:00:00.000Z'

// The waiting list and the tombstones are read back through shared storage, so what one test
// leaves there would count in the next.
afterEach(() => {
  // Also covers a test that fails before its own `mockRestore`: a store that still refuses writes
  // would break the tests after it.
  vi.restoreAllMocks()
  localStorage.clear()
})

const task = (id: string, fields: Partial<Task> = {}): Task => ({ id, title: id, projectId: 'garden', ...fields })
const screen = { planner: () => ({ config: null }), showBridge: () => {} } as unknown as Parameters<typeof openVault>[0]

/** A planner whose project "Garden" has a note. */
function openPlanner(unscheduledTasks: Task[], changes: Partial<PassPlannerInput> = {}, project = {}) {
  let lists: TaskLists = { tasks: [], unscheduledTasks, recurringTasks: [], recycleBin: [] }
  // `changes` are spread last, so a test can replace what stands above them. By default `saveData`
  // names no refused key, which the planner takes as stored.
  const input = {
    ...{
      goals: [],
      projects: [{ id: 'garden', title: 'Garden', obsidianNotePath: 'Garden.md', ...project } as unknown as Project],
    },
    ...{ listsNow: () => lists, saveData: () => [], setObsidianConfig: { now: () => null } },
    ...{ users: [], notesReader: everybodysReader },
    // A list that `next` leaves out stays the very same object.
    changeLists(next: Partial<TaskLists>) {
      lists = { ...lists, ...next }
    },
    ...changes,
  } as unknown as PassPlannerInput
  const planner = createPassPlanner(() => input)
  const { write } = openVault(screen)
  const move = () =>
    planner.moveToProjectNotes({
      projectTasks: wanted => moveToProjectNotes({ ...wanted, textOf: () => '' }),
      write,
    })
  return { ...planner, move, lists: () => lists, ids: () => lists.unscheduledTasks.map(({ id }) => id) }
}

it('moves all or nothing, whatever the store refuses', () => {
  const tasks = [task('Dig'), task('Sow')]
  // One refused key is enough for the planner to undo: it puts back the former waiting list and
  // the former lists, saves again and answers false.
  const planner = openPlanner(tasks, { saveData: () => ['dar-adarave-unscheduled-tasks'] })
  expect(planner.move()).toBe(false)
  expect([planner.ids(), readWaiting(observedStore)]).toEqual([['Dig', 'Sow'], []])

  const other = openPlanner(tasks)
  const { write } = observedStore
  // `write` was taken before the spy, since a call of `observedStore.write` in here would end in
  // the mock again.
  const refusal = vi.spyOn(observedStore, 'write').mockImplementation((key, text) => {
    if (text.includes('Sow')) throw new Error('full')
    write(key, text)
  })
  // The error has to come before `changeLists`, because the planner puts the lists back after a
  // refused save, not after an exception. Nor may Dig be left waiting alone.
  expect(other.move).toThrow('full')
  refusal.mockRestore()
  expect([other.ids(), readWaiting(observedStore)]).toEqual([['Dig', 'Sow'], []])

  // The same planner tries again: the failed move must neither block this one nor double a line,
  // hence two entries for two tasks.
  expect(other.move()).toBe(true)
  expect(readWaiting(observedStore)).toHaveLength(2)
})

// After the name come `meUserSyncId`, extra fields of the project and the ids expected to stay. In
// the last row Bob is not among the project's people, so its note drops out and the move ends
// before any task is looked at, even the one assigned to nobody.
it.each([
  ['nobody knows whose device it is', null, {}, ['Ann’s']],
  ['it is Bob’s', 'bob', {}, ['Ann’s']],
  ['the project is Ann’s', 'bob', { assignedUserSyncIds: ['ann'] }, ['Ann’s', 'Everybody’s']],
])('leaves what is somebody else’s while %s', (_, meUserSyncId, project, left) => {
  const tasks = [task('Ann’s', { assignedUserSyncIds: ['ann'] }), task('Everybody’s')]
  const planner = openPlanner(tasks, { multiUserEnabled: true, meUserSyncId }, project)
  planner.move()
  // A task that has moved goes by a new id beginning with `obsidian`, so the ids left over are
  // those of tasks that stayed.
  expect(planner.ids().filter(id => !String(id).startsWith('obsidian'))).toEqual(left)
})

it('keeps the vault of whoever had it first, and lets it wait until somebody has', () => {
  const day = '2026-03-11'
  // Three notes share one day and differ by the person in their key, so a single word tells whose
  // notes the planner sees.
  const notes: DailyNotes = {
    [day]: { text: 'Milk' },
    [`${day}:ann`]: { text: 'Gift' },
    [`${day}:bo`]: { text: 'Paint' },
  }
  const stored = { notes }
  const users = ['ann', 'bo'].map(id => ({ id, syncId: id, name: id }))
  const device = {
    ...{ multiUserEnabled: true, isEverybodys: false, users, bridgeHeartbeat: null, projects: [], goals: [] },
    ...{ meUserSyncId: null as string | null, notesReader: everybodysReader, setObsidianConfig: { now: () => null } },
    ...{ listsNow: () => ({ tasks: [], unscheduledTasks: [], recycleBin: [] }), changeLists() {}, saveData: () => [] },
    setDailyNotes: Object.assign((next: DailyNotes) => Object.assign(stored, { notes: next }), {
      // Looked up at each call, as the setter puts a new object under `notes`.
      now: () => stored.notes,
    }),
  }
  // The planner asks for its input anew each time and gets this same object, so the assignments to
  // `device` below take effect at once.
  const planner = createPassPlanner(() => device as unknown as PassPlannerInput)
  const texts = () => Object.values(planner.now().dailyNotes).map(({ text }) => text)
  expect(planner.isWaiting()).toBe(true)
  device.meUserSyncId = 'ann'
  planner.settlePerson({})
  expect([planner.isWaiting(), texts()]).toEqual([false, ['Gift']])
  // Ann was stored as the vault's person by `settlePerson`, and that outweighs a later change of
  // the device's user.
  device.meUserSyncId = 'bo'
  expect(texts()).toEqual(['Gift'])
  device.multiUserEnabled = false
  // With the mode off, `viewer` is still Ann because the reader is that of a vault; otherwise it
  // would be null.
  expect([planner.now().settings.viewer, texts()]).toEqual(['ann', ['Gift']])

  const dailyNotes = { [day]: { text: 'Gift\nCake', fromObsidian: true } }
  // The fold speaks of bare dates. `take` turns `2026-03-09` into `2026-03-09:ann` and lays the
  // new text over Ann's note, leaving the other two alone.
  const folded = { ...device.listsNow(), dailyNotes, deletedKeys: { '2026-03-09': now }, retirements: [], newIds: [] }
  planner.take(folded as unknown as FoldResult)
  expect(stored.notes).toEqual({ ...notes, [`${day}:ann`]: dailyNotes[day] })
  expect(readTombstones(deletedVaultKeysKey)).toEqual({ '2026-03-09:ann': now })
})

it('ticks no task of somebody else whose line says the same', () => {
  const users = ['ann', 'bo'].map(id => ({ id, syncId: id, name: id }))
  const hers = task('obsidian-tl-abcd1234', { obsidianPerson: 'ann' })
  // Bo uses the device, so Ann is one of the others. Her task is filtered out before the ticks are
  // matched, although the tick names its very id.
  const planner = openPlanner([hers], { users, multiUserEnabled: true, meUserSyncId: 'bo' })
  const tick = { actionId: 'a', type: 'task_complete', taskId: String(hers.id), createdAt: new Date().toISOString() }
  planner.takeTicks([tick])
  expect(planner.lists().unscheduledTasks).toEqual([hers])
})
