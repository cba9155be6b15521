// @vitest-environment happy-dom
import { act, cleanup, renderHook } from '@testing-library/react'
import { afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest'
import { fromSync, markUndone } from '../../core'
import { addDays } from '../../lib/civilDate'
import { observedStore } from '../../platform/localStore'
import { recordTombstones } from '../../platform/tombstones'
import { readRetiredTaskIds } from '../../sync'
import {
  type DailyNotes,
  deletedTaskIdsKey,
  everybodysReader,
  followNewIds,
  presentId,
  type Task,
  type TaskLists,
  toBinEntry,
} from '../../tasks'
import { memoryVault } from '../access/memoryVault.fixture'
import { noteSynced } from '../unseenNotes'
import { useObsidian } from '../useObsidian'
import { openVault } from '../vault'
import { readWaiting } from '../waitingList'
import { useObsidianSync } from './useObsidianSync'

/**
 * Runs the planner's two vault hooks together against a vault held in memory, and checks what ends
 * up in the notes, the task lists and the waiting list. Most tests fill `files`, open a planner
 * with `openPlanner`, move the faked clock with `wait`, and then compare the file text with the
 * lists. The planner's notes and lists are plain variables in a closure, so the hooks see a change
 * only after a redraw, and hear of a save only through `saveData`. `files` and `isAway` are shared
 * with the mocked vault access; a test swaps the vault or takes it away by assigning them.
 */
const date = '2026-03-04'
const path = `${date}.md`
let files = memoryVault()
let isAway = false
// Vitest lifts this call above the imports. That works because the functions read `files` and
// `isAway` only when they are called, so a vault assigned in the middle of a test is the one that
// the next pick or restore hands out.
vi.mock('../access/vaultAccess', () => ({
  checkVaultAccess: async () => (isAway ? 'lost' : 'ok'),
  pickVaultFolder: async () => files.root,
  restoreVaultAccess: async () => files.root,
  restoreVaultAccessWithPrompt: async () => files.root,
  disconnectVault: async () => {},
}))

// With faked timers, no test waits for a file.
beforeAll(() => import('./rounds'))
beforeEach(() => {
  // The time has no zone, so it is read as local time. The local day is therefore 2026-03-04, the
  // same as `date`, wherever the tests run.
  vi.useFakeTimers({ now: new Date('2026-03-04T09:00:00') })
  files = memoryVault()
  isAway = false
})
afterEach(() => {
  // Unmounting comes first, while the timers are still faked. Whatever the hooks store on their
  // way out is then wiped by the next line and can't reach the following test.
  cleanup()
  localStorage.clear()
  vi.useRealTimers()
})

/** Its note has gone. */
const house = { id: 'house', title: 'House', obsidianNotePath: 'House.md', obsidianNoteMissingAt: '2026-03-01' }
const note = (text: string): DailyNotes => ({ [date]: { text, lastModified: '2026-03-04T08:00:00.000Z' } })

/** The planner of somebody who has a vault, or is about to choose one. */
function openPlanner(present: DailyNotes, isConnected = true, unscheduledTasks: Task[] = [], household = {}) {
  // This has to be stored before the hook is first rendered, so that the planner starts as one
  // that already had a vault.
  if (isConnected) localStorage.setItem('dar-adarave-obsidian-config', '{"enabled":true}')
  let lists: TaskLists = { tasks: [], unscheduledTasks, recurringTasks: [], recycleBin: [] }
  let isFull = false
  let drawings = 0
  const observers = new Set<() => void>()
  const saveData = () => {
    // A full store tells no observer and returns the key that could not be saved. Code that relies
    // on a save must therefore look at the returned list: an empty one means that the save went
    // through.
    if (!isFull) for (const observer of observers) observer()
    return isFull ? ['dar-adarave-daily-notes'] : []
  }
  // Takes either new notes or a function of the present ones, as a React setter does, but applies
  // them at once. `now()` gives the new notes right after the call, while the hook's `storedNotes`
  // stay the old ones until `draw`.
  const setDailyNotes = Object.assign(
    (next: DailyNotes | ((notes: DailyNotes) => DailyNotes)) => {
      present = typeof next === 'function' ? next(present) : next
    },
    { now: () => present },
  )
  const shared = {
    ...{ users: [], notesReader: everybodysReader, dailyNotesNow: () => present },
    ...{ setDailyNotes, saveData, listsNow: () => lists, t: (key: string) => key, language: 'en' },
    ...{ goals: [], projects: [house], pushUndo: (change: () => void) => change(), isVisibleForUser: () => true },
    ...household,
    // Merges the changes without telling the observers of saves. `change`, further down, merges in
    // the same way but then saves, as an edit by the user would.
    changeLists(changes: Partial<TaskLists>) {
      lists = { ...lists, ...changes }
    },
    observeSaves(observer: () => void) {
      observers.add(observer)
      return () => observers.delete(observer)
    },
  }
  const hook = renderHook(
    (moment: { storedNotes: DailyNotes; dataLoaded: boolean }) => {
      drawings++
      // `lists` is read anew at each rendering, and `moment` comes last so that its notes and
      // `dataLoaded` win. What `useObsidian` returns is then laid over this input for
      // `useObsidianSync`, so the second hook works with the state of the first.
      const input = { ...shared, ...lists, ...moment } as unknown as Parameters<typeof useObsidian>[0]
      const obsidian = useObsidian(input)
      return {
        ...obsidian,
        ...useObsidianSync({ ...input, ...obsidian } as unknown as Parameters<typeof useObsidianSync>[0]),
      }
    },
    { initialProps: { storedNotes: present, dataLoaded: false } },
  )
  // Hands the closure's present notes to the hook and reports the data as loaded. The first
  // rendering had `dataLoaded: false`, so the hooks go through the same change as when an app
  // starts.
  const draw = () => act(() => hook.rerender({ storedNotes: present, dataLoaded: true }))
  // The default of 30 seconds moves the faked clock only. The redraw afterwards is needed because
  // notes and lists that changed meanwhile live outside React and cause no rendering by
  // themselves.
  const wait = async (ms = 30_000) => {
    await act(() => vi.advanceTimersByTimeAsync(ms))
    draw()
  }
  if (isConnected) act(() => hook.result.current.setObsidianConfig({ enabled: true }))
  present = fromSync({ ...present })
  draw()
  return {
    draw,
    wait,
    // The hook is drawn with the new notes before the save is announced, so an observer that runs
    // on the save finds a hook that already knows them.
    show(notes: DailyNotes) {
      present = notes
      draw()
      saveData()
    },
    planner: () => hook.result.current,
    drawings: () => drawings,
    openDay: (opened = date) =>
      act(async () => {
        // The load is started but not awaited until the clock has moved by 100 ms. Awaiting it
        // first would hang on a timer that nobody moves.
        const text = hook.result.current.loadFreshDailyNote(opened)
        await vi.advanceTimersByTimeAsync(100)
        return text
      }),
    text: () => present[date]?.text,
    textOf: (day: string) => present[day]?.text,
    lists: () => lists,
    change(next: (present: TaskLists) => Partial<TaskLists>) {
      lists = { ...lists, ...next(lists) }
      saveData()
    },
    fill: (full: boolean) => {
      isFull = full
    },
  }
}

/**
 * Drops empty lines, so a comparison says nothing about blank lines between merged parts. A
 * missing text stays missing instead of becoming an empty list.
 */
const linesOf = (text: string | null | undefined) => text?.split('\n').filter(Boolean)

it('brings a line into the lists, and what is changed there into the line', async () => {
  files.save(path, '- [ ] 14:00 Dentist\r\n- [ ] Milk\r\n')
  const day = openPlanner({})
  await day.wait()
  expect(day.lists().tasks).toMatchObject([{ title: 'Dentist #obsidian', startTime: '14:00' }])
  day.change(({ tasks }) => ({ tasks: tasks.map(task => ({ ...task, startTime: '15:00' })) }))
  await day.wait(3000)
  // Only the changed line is rewritten. It gets an end half an hour after its new start,
  // 15:00-15:30, and an id by which it can be found again; the line for Milk gets none, and the
  // `\r\n` endings stay.
  expect(files.read(path)).toMatch(/^- \[ ] 15:00-15:30 Dentist \^tl-\w{8}\r\n- \[ ] Milk\r\n$/)
  // Its own writes are no news.
  const { tasks } = day.lists()
  // Compares by identity: a round that read the planner's own write and built an equal list anew
  // would fail here.
  await day.wait()
  expect(day.lists().tasks).toBe(tasks)
})

it('lets everybody follow equal lines that pass their ids on, and tells other devices only which id has gone', async () => {
  files.save(path, '- [ ] 10:00 Pill\n- [ ] 13:00 Pill\n- [ ] 16:00 Pill')
  const day = openPlanner({})
  await day.wait()
  const ids = () => day.lists().tasks.map(({ id }) => id)
  // `followed` is filled by pushing, so a second announcement would leave six ids in it and fail
  // the comparison with the three present ones.
  const [before, followed] = [ids(), [] as unknown[]]
  const stop = followNewIds(() => followed.push(...before.map(presentId)))
  day.change(({ tasks: [first, ...others] }) => ({ tasks: [{ ...first, title: 'Vitamins' } as Task, ...others] }))
  await day.wait(3000)
  stop()
  expect(followed).toEqual(ids())
  // The ids move down by one. With a, b and c before, the renamed first task gets a new id, the
  // Pill of 13:00 now has a and that of 16:00 has b. Only c is no longer in use, so it is the only
  // id recorded as retired.
  expect(followed.slice(1)).toEqual(before.slice(0, 2))
  expect(Object.keys(readRetiredTaskIds())).toEqual(before.slice(2))
})

it('draws nothing anew while there is no news', async () => {
  files.save(path, '- [ ] 14:00 Dentist\n')
  const day = openPlanner({})
  await day.wait()
  const [drawings, lastSynced] = [day.drawings(), day.planner().obsidianLastSynced.now()]
  // Moves the clock without `wait`, which draws by itself and would raise the very count that is
  // compared. The time of the last sync must still change, which shows that rounds did run in
  // these eleven minutes.
  await act(() => vi.advanceTimersByTimeAsync(11 * 60_000))
  expect(day.drawings()).toBe(drawings)
  expect(day.planner().obsidianLastSynced.now()).not.toBe(lastSynced)
})

it('keeps what was ticked at once, and logs it when the day is opened or a moment later', async () => {
  files.save(path, 'milk')
  const day = openPlanner({})
  await day.wait()
  act(() => day.planner().setObsidianConfig({ enabled: true, completionLogEnabled: true }))
  // The task is added open and drawn before it is marked as done, so the hooks see it go from open
  // to done. Waiting 0 ms lets pending work run without reaching a later timer.
  const tick = async (title: string) => {
    const task = { id: title, title, completed: false } as Task
    day.change(({ unscheduledTasks }) => ({ unscheduledTasks: [...unscheduledTasks, task] }))
    await day.wait(0)
    const done = { ...task, completed: true, completedAt: '2026-03-04T09:00:00' }
    day.change(({ unscheduledTasks }) => ({
      unscheduledTasks: unscheduledTasks.map(other => (other === task ? done : other)),
    }))
    await day.wait(0)
  }
  await tick('Call')
  // Right after the tick the entry is kept in the waiting list while the file is still untouched.
  // Opening the day then brings out Call, whereas Post, ticked afterwards, goes into the file
  // within three seconds without the day being opened.
  expect([readWaiting(observedStore).length, files.read(path)]).toEqual([1, 'milk'])
  expect(await day.openDay()).toContain('Call')
  await tick('Post')
  expect(files.read(path)).not.toContain('Post')
  await day.wait(3000)
  expect(files.read(path)?.match(/Call|Post/g)).toEqual(['Call', 'Post'])
})

it('logs nothing when a task that was done before gets the id of an open one', async () => {
  files.save(path, '- [ ] 10:00 Pill\n- [ ] 13:00 Pill\n- [x] 16:00 Pill')
  const day = openPlanner({})
  await day.wait()
  act(() => day.planner().setObsidianConfig({ enabled: true, completionLogEnabled: true }))
  day.draw()
  // Renaming the first Pill makes the equal lines pass their ids on. The Pill of 16:00, done from
  // the start, takes the id that the open one of 13:00 had; compared by id alone, that would look
  // like a task just completed.
  day.change(({ tasks: [first, ...others] }) => ({ tasks: [{ ...first, title: 'Vitamins' } as Task, ...others] }))
  // The pass, and what is logged then.
  for (const _ of ['pass', 'log']) await day.wait(10_000)
  // The pattern has no `g` flag and removes one id at most. The comparison therefore also shows
  // that only the renamed line got an id and that no log was added below.
  expect(files.read(path)?.replace(/ \^tl-\w{8}/, '')).toBe('- [ ] 10:00 Vitamins\n- [ ] 13:00 Pill\n- [x] 16:00 Pill')
})

it('logs nothing of somebody else who uses the device beside the vault’s person', async () => {
  files.save(path, 'milk')
  observedStore.write('tolvane-vault-person', 'ann')
  // Both tasks are completed in the same change further down, so who they are assigned to is the
  // only thing that can keep By bo out of the log.
  const [hers, his] = ['ann', 'bo'].map(id => ({ id, title: `By ${id}`, assignedUserSyncIds: [id] }) as Task)
  const day = openPlanner({}, true, [hers, his] as Task[])
  await day.wait()
  act(() => day.planner().setObsidianConfig({ enabled: true, completionLogEnabled: true }))
  day.draw()
  day.change(({ unscheduledTasks }) => ({
    unscheduledTasks: unscheduledTasks.map(task => ({ ...task, completed: true })),
  }))
  day.draw()
  await day.wait(10_000)
  expect(files.read(path)?.match(/✅ By \w+/g)).toEqual(['✅ By ann'])
})

it('writes no line for what is somebody else’s alone into the vault of its person', async () => {
  files.save(path, 'milk')
  observedStore.write('tolvane-vault-person', 'ann')
  const day = openPlanner({})
  await day.wait()
  const gift = { id: 'a', title: 'Gift for Ann #obsidian', assignedUserSyncIds: ['bo'] } as Task
  // The very same object comes back: a task that is assigned to somebody else alone is left as it
  // was instead of being prepared for the vault.
  expect(day.planner().asVaultTask(gift)).toBe(gift)
  await day.wait()
  expect(files.read(path)).toBe('milk')
})

it('logs what was done before the vault’s code was there, but nothing from before the log was on', async () => {
  files.save(path, 'milk')
  const day = openPlanner({}, true, [{ id: 'a', title: 'Call' } as Task, { id: 'b', title: 'Post' } as Task])
  const tick = (id: string) =>
    day.change(({ unscheduledTasks }) => ({
      unscheduledTasks: unscheduledTasks.map(task => (task.id === id ? { ...task, completed: true } : task)),
    }))
  // This tick is drawn while the log is still off, the one of `b` after it was turned on. No time
  // passes between them, so what was on at each tick has to be kept until the first `wait` lets
  // the vault's work run.
  tick('a')
  day.draw()
  act(() => day.planner().setObsidianConfig({ enabled: true, completionLogEnabled: true }))
  tick('b')
  day.draw()
  await day.wait(10_000)
  expect(files.read(path)?.match(/✅ (?:Call|Post)/g)).toEqual(['✅ Post'])
})

it('takes back a tick right after it was written', async () => {
  files.save(path, '- [ ] 14:00 Dentist\n')
  const day = openPlanner({})
  await day.wait()
  // Ticked, taken back and ticked again, four seconds apart. Each turn has a fresh `lastModified`,
  // so the planner's state is newer than the line it wrote the turn before.
  for (const [completed, box] of [
    [true, 'x'],
    [false, ' '],
    [true, 'x'],
  ] as const) {
    const lastModified = new Date().toISOString()
    day.change(({ tasks }) => ({ tasks: tasks.map(task => ({ ...task, completed, lastModified })) }))
    await day.wait(4000)
    expect(files.read(path)).toContain(`- [${box}] 14:00 Dentist`)
  }
})

it('writes a line for a new task that can be told again, also when the note of its project has gone', async () => {
  files.save(path, 'milk')
  const day = openPlanner({})
  await day.wait()
  // The first has no title once the tag is taken off, and the second would end in `^2`, which
  // reads like the id of a line. Neither gets a line with an id; both stay in the lists as they
  // are. Paint does get one, and names its project by title although the project's note is
  // missing.
  const titles = ['#obsidian', 'Learn x ^2 #obsidian', 'Paint #obsidian']
  for (const title of titles)
    act(() => {
      const projectId = title.startsWith('Paint') ? 'house' : null
      const task = day.planner().asVaultTask({ id: title, title, projectId } as Task)
      day.change(({ unscheduledTasks }) => ({ unscheduledTasks: [...unscheduledTasks, task] }))
    })
  await day.wait()
  expect(files.read(path)?.match(/- .*(?= \^)/g)).toEqual(['- [ ] Paint [project:: House]'])
  expect(day.lists().unscheduledTasks.map(({ title }) => title)).toEqual(titles)
})

/** Its line is on its way into the note of today. */
async function openWithNewTask() {
  files.save(path, 'milk')
  const day = openPlanner({})
  await day.wait()
  const lastModified = new Date().toISOString()
  const task = day.planner().asVaultTask({ id: 'a', title: 'Call #obsidian', lastModified } as Task)
  day.change(() => ({ unscheduledTasks: [task] }))
  return { day, task }
}

it.each([500, 5000])('brings back no new task that was taken back after %i ms', async ms => {
  const { day, task } = await openWithNewTask()
  await day.wait(ms)
  // The deletion is recorded before the task leaves the list, so whoever hears of the save already
  // finds the record. The list isn't marked as undone here, and the line therefore stays in the
  // note without bringing the task back.
  recordTombstones(deletedTaskIdsKey, [task], new Date())
  day.change(() => ({ unscheduledTasks: [] }))
  await day.wait(6 * 60_000)
  expect(day.lists().unscheduledTasks).toEqual([])
  // Whoever ticks it in the note has done it.
  files.notes.set(path, { text: files.read(path)?.replace('[ ]', '[x]') ?? '', at: Date.now() })
  await day.wait(6 * 60_000)
  expect(day.lists().unscheduledTasks).toMatchObject([{ title: 'Call #obsidian', completed: true }])
})

/** As a step of undo does it. */
const undone = (unscheduledTasks: Task[]) => {
  // The marked array is the same one that becomes the list. This is what sets an undo apart from
  // an ordinary deletion: the line is taken out of the note as well.
  markUndone(unscheduledTasks)
  return { unscheduledTasks }
}

// The delays let the undo come soon after the line was written, or long after. Both turns of the
// loop go from line written to undone to written again, and the 0 ms waits make the hooks see the
// change before the delay itself begins.
it.each([100, 5000, 60_000])('takes the line of a new task out with it after %i ms, and writes it again', async ms => {
  const { day, task } = await openWithNewTask()
  await day.wait(0)
  await day.wait(ms)
  for (const _ of ['at once', 'and later']) {
    expect(files.read(path)).toMatch(/^milk\n\n.*\n- \[ ] Call \^tl-\w+/)
    recordTombstones(deletedTaskIdsKey, [task], new Date())
    day.change(() => undone([]))
    await day.wait(0)
    await day.wait(ms)
    expect(files.read(path)).not.toContain('Call')
    expect(day.lists().unscheduledTasks).toEqual([])
    day.change(() => ({ unscheduledTasks: [{ ...task, lastModified: new Date().toISOString() }] }))
    await day.wait(0)
    await day.wait(ms)
  }
  await day.wait(6 * 60_000)
  // After six more minutes, and so after further rounds, there must be exactly one line: neither a
  // second copy from writing it again, nor none because of the earlier removal.
  expect(files.read(path)?.match(/Call/g)).toHaveLength(1)
  expect(day.lists().unscheduledTasks).toMatchObject([{ title: 'Call #obsidian' }])
})

it('leaves a new task in the recycle bin that was undone after somebody had written in it', async () => {
  const day = openPlanner({})
  await day.wait()
  const task = day.planner().asVaultTask({ id: 'a', title: 'Call #obsidian' } as Task)
  day.change(() => ({ unscheduledTasks: [{ ...task, notes: 'at nine' }] }))
  await day.wait()
  // The task has gained notes since it was made, so the undo moves it into the recycle bin instead
  // of dropping it. Its line leaves the note, and later rounds must leave the bin entry alone.
  day.change(({ unscheduledTasks }) => ({
    ...undone([]),
    recycleBin: unscheduledTasks.map(own => toBinEntry(own, 'inbox', new Date())),
  }))
  await day.wait(0)
  await day.wait(6 * 60_000)
  expect(day.lists()).toMatchObject({ unscheduledTasks: [], recycleBin: [{ notes: 'at nine' }] })
  expect(files.read(path)).not.toContain('Call')
})

it('keeps what another device has typed into a day, whatever the vault says', async () => {
  files.save(path, 'milk')
  const day = openPlanner(note('milk'))
  await day.wait()
  files.save(path, 'milk\nbought in the vault')
  // The phone's change is noted before the planner shows it. Both sides began with `milk` and
  // added one line each, so the merge keeps all three, the vault's line first. Once the file holds
  // them, no record of unseen notes may be left.
  noteSynced(observedStore, note('milk'), note('milk\nfrom the phone'), new Date())
  day.show(fromSync(note('milk\nfrom the phone')))

  const text = await day.openDay()
  expect(linesOf(text)).toEqual(['milk', 'bought in the vault', 'from the phone'])
  expect(day.text()).toBe(text)
  await day.wait()
  expect(files.read(path)).toBe(text)
  expect(localStorage.getItem('tolvane-vault-unseen-notes')).toBeNull()
})

it('writes the days of whoever connects a vault after that of somebody else was disconnected', async () => {
  observedStore.write('tolvane-vault-person', 'ann')
  const users = ['ann', 'bo'].map(id => ({ id, syncId: id, name: id }))
  const notesReader = { users: ['bo'], isShared: true }
  const day = openPlanner({}, true, [], { multiUserEnabled: true, meUserSyncId: 'bo', users, notesReader })
  await day.wait()
  // `void` drops the promise, so `act` stays synchronous. The work goes on during the next `wait`,
  // which moves the clock; the other calls that choose or leave a vault do the same.
  act(() => void day.planner().disconnectObsidian(true))
  await day.wait()
  files = memoryVault({ 'Bo.md': '' })
  act(() => void day.planner().chooseVault(true))
  await day.wait()
  // The key names its owner after the date, yet the text has to arrive in the plain
  // `2026-03-04.md`: the vault is now that of `bo`, no longer of `ann`, who was stored as its
  // person at the start.
  day.show({ [`${date}:bo`]: { text: 'typed by Bo', lastModified: new Date().toISOString() } })
  await day.wait()
  expect(files.read(path)).toBe('typed by Bo')
})

it('looks for no file of a note that is somebody’s own while the vault is everybody’s', () => {
  localStorage.setItem('dar-adarave-obsidian-config', '{"enabled":true}')
  const own = { text: 'a gift', lastModified: new Date().toISOString() }
  noteSynced(observedStore, {}, { [`${date}:ann`]: own }, new Date())
  expect(localStorage.getItem('tolvane-vault-unseen-notes')).toBeNull()
})

it('keeps what was written before there was a vault, and makes no file for it', async () => {
  files.save(path, 'template')
  const day = openPlanner({ ...note('written in the planner'), ...{ '2026-03-03': { text: 'yesterday' } } }, false)
  act(() => void day.planner().chooseVault(false))
  await day.wait()
  expect(linesOf(day.text())).toEqual(['template', 'written in the planner'])
  expect(linesOf(files.read(path))).toEqual(['template', 'written in the planner'])
  // Today's file existed and got both texts. Yesterday has a note in the planner but no file in
  // the vault, and connecting must not make one.
  expect([...files.notes.keys()]).toEqual([path])
})

it('tells why a note can’t be read, unless its text was typed here', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  // U+FFFD is what decoders put in place of bytes that are no valid UTF-8. Once `café` has been
  // saved from here, the planner has a text of its own and gives that instead of the reason.
  files.save('Plan.md', 'caf\uFFFD')
  const day = openPlanner({})
  await day.wait()
  expect(await day.planner().loadWikiNote('Plan')).toEqual({ unreadable: 'The note is no valid UTF-8' })
  await day.planner().saveWikiNote('Plan', 'café', { origin: '' })
  expect(await day.planner().loadWikiNote('Plan')).toMatchObject({ text: 'café' })
})

it('writes what was typed right before a reload into a day that the vault lacks', async () => {
  openPlanner(note('milk')).show(note('milk\nbread'))
  // Unmounts the first planner before the clock has moved. `localStorage` is kept, unlike between
  // tests, so the second planner can find what the first one left there.
  cleanup()
  await openPlanner(note('milk\nbread')).wait()
  expect(files.read(path)).toBe('milk\nbread')
})

it('leaves the agreement as it is while the store has no room', async () => {
  files.save(path, 'template')
  const day = openPlanner({})
  await day.wait()
  day.fill(true)
  day.show(note('template\ntyped'))
  // The save fails and tells no observer, so the file must not get ahead of what is stored. When
  // there is room again, a later round writes the text without any further edit.
  await day.wait()
  expect([files.read(path), day.text()]).toEqual(['template', 'template\ntyped'])
  day.fill(false)
  await day.wait(5 * 60_000)
  expect(files.read(path)).toBe('template\ntyped')
})

it('takes no line from the vault because a restored note lacks it', async () => {
  files.save(path, 'milk\nlater')
  const day = openPlanner({})
  await day.wait()
  day.show(note('milk\nearlier'))
  await day.wait()
  // `later` is missing from the restored text, but that doesn't count as somebody having deleted
  // it. Both versions are joined instead, and `earlier` goes to the end.
  expect(linesOf(files.read(path))).toEqual(['milk', 'later', 'earlier'])
})

it('writes what an earlier version had yet to write, once', async () => {
  files.save(path, 'milk\neggs')
  const waiting = { type: 'daily_note_write', date, content: 'milk\nbread', origin: 'milk', intentId: 'a' }
  localStorage.setItem('tolvane-bridge-outbox', JSON.stringify([waiting]))
  await openPlanner(note('milk\nbread')).wait()
  // The stored write turned `milk` into `milk\nbread`, while the vault has added `eggs` since.
  // Only the added line is brought in, so `milk` isn't doubled and `eggs` survives. Sorting leaves
  // the order open.
  expect(linesOf(files.read(path))?.sort()).toEqual(['bread', 'eggs', 'milk'])
  expect(readWaiting(observedStore)).toEqual([])
})

it('tells once that the folder has gone, and writes everything when it is back', async () => {
  files.save(path, 'milk')
  const day = openPlanner({})
  await day.wait()
  isAway = true
  day.show(note('milk\nbread'))
  await day.wait()
  expect(day.planner().obsidianSyncError).toBe('settings.obsidianVaultAccessLost')
  // Clears the message as a user would. The folder stays away for eleven more minutes, and the
  // same loss must not be reported a second time.
  act(() => {
    day.planner().setObsidianSyncError(null)
    day.planner().setObsidianSyncStatus('idle')
  })
  await day.wait(11 * 60_000)
  expect([day.planner().obsidianSyncError, files.read(path)]).toEqual([null, 'milk'])
  isAway = false
  await day.wait(6 * 60_000)
  expect(files.read(path)).toBe('milk\nbread')
})

it('loses nothing that was typed when a vault is connected, changed and disconnected', async () => {
  // Index 0 is today and 364 is 2025-03-05. Either vault has files for the first 60 days only,
  // back to 2026-01-04, so 305 days exist in the planner alone.
  const days = Array.from({ length: 365 }, (_, index) => addDays(date, -index))
  const typed = Object.fromEntries(days.map(day => [day, { text: `typed on ${day}`, lastModified: '2026-03-04' }]))
  const inVault = (name: string) =>
    memoryVault(Object.fromEntries(days.slice(0, 60).map(day => [`${day}.md`, `- [ ] ${name} of ${day}`])))
  files = inVault('One')
  const day = openPlanner(typed, false)
  act(() => void day.planner().chooseVault(false))
  await day.wait()
  expect(day.lists().unscheduledTasks).toHaveLength(60)
  day.change(({ unscheduledTasks: [task, ...others] }) => ({
    unscheduledTasks: [{ ...task, notes: 'typed here' } as Task, ...others],
  }))
  const former = files
  files = inVault('Other')
  act(() => void day.planner().chooseVault(false))
  await day.wait()
  const titles = day.lists().unscheduledTasks.map(({ title }) => title)
  expect([titles.length, titles.filter(title => !title.startsWith('Other'))]).toEqual([60, []])
  // Only the task with notes typed here goes to the recycle bin. The other 59 of the first vault
  // held nothing that its files lack, so they leave without a trace.
  expect(day.lists().recycleBin).toMatchObject([{ notes: 'typed here' }])
  act(() => void day.planner().disconnectObsidian(false))
  await day.wait()
  expect(day.lists().unscheduledTasks).toEqual([])
  // What the former vault had got stays there, and goes into no other one.
  for (const other of days) expect(former.read(`${other}.md`) ?? day.textOf(other)).toContain(`typed on ${other}`)
  expect(files.notes.size).toBe(60)
})

it.each(['change', 'disconnect'])(
  'writes what was ticked right before into the vault that is left: %s',
  async ending => {
    files.save(path, '- [ ] 14:00 Dentist\n')
    const day = openPlanner({})
    await day.wait()
    day.change(({ tasks }) => ({ tasks: tasks.map(task => ({ ...task, completed: true })) }))
    const former = files
    // Taken and called without a `wait` after the tick, so the line hasn't had its usual time to
    // be written; leaving the vault must not lose it.
    const { chooseVault, disconnectObsidian } = day.planner()
    if (ending === 'disconnect') act(() => void disconnectObsidian(false))
    else act(() => void chooseVault(false))
    await day.wait()
    expect(former.read(path)).toContain('- [x] 14:00 Dentist')
  },
)

it('keeps a new task that the vault never got, and brings it there once it is back', async () => {
  const day = openPlanner({})
  files.save(path, '- [ ] Milk')
  await day.wait()
  vi.spyOn(console, 'error').mockReturnValue()
  const { beforeClose } = files
  // Makes a file fail at the moment it is closed. The line for Call can't arrive, so disconnecting
  // takes Milk away, which the vault has, but keeps Call, which exists nowhere else.
  files.beforeClose = () => Promise.reject(new Error('the drive is gone'))
  const task = day.planner().asVaultTask({ id: 'a', title: 'Call #obsidian' } as Task)
  day.change(({ unscheduledTasks }) => ({ unscheduledTasks: [...unscheduledTasks, task] }))
  act(() => void day.planner().disconnectObsidian(false))
  await day.wait()
  expect(day.lists().unscheduledTasks).toEqual([task])
  files.beforeClose = beforeClose
  act(() => void day.planner().chooseVault(false))
  await day.wait()
  expect(files.read(path)).toMatch(/^- \[ ] Milk\n[\s\S]*- \[ ] Call \^tl-\w{8}/)
  expect(
    day
      .lists()
      .unscheduledTasks.map(({ title }) => title)
      .sort(),
  ).toEqual(['Call #obsidian', 'Milk #obsidian'])
  // By now it is one of the vault's.
  act(() => void day.planner().disconnectObsidian(false))
  await day.wait()
  expect(day.lists().unscheduledTasks).toEqual([])
})

describe('after another folder for daily notes is chosen', () => {
  // This is 2025-08-16, too far back for an ordinary round: its task comes into the lists only
  // when the day itself is opened.
  const longAgo = addDays(date, -200)
  const titles = (lists: TaskLists) => lists.unscheduledTasks.map(({ title }) => title.replace(' #obsidian', '')).sort()

  async function openWithFolder(household = {}) {
    for (const [day, title] of [
      [date, 'Milk'],
      [longAgo, 'Long ago'],
    ])
      files.save(`One/${day}.md`, `- [ ] ${title}`)
    const day = openPlanner({}, true, [], household)
    const choose = async (dailyNotesPath: string) => {
      act(() => day.planner().changeObsidianConfig({ dailyNotesPath }))
      await day.wait()
    }
    await choose('One')
    // Without opening the day, Long ago would not be among the tasks that the change below gives
    // notes and a subtask.
    await day.openDay(longAgo)
    day.change(({ unscheduledTasks }) => ({
      unscheduledTasks: unscheduledTasks.map(task => ({
        ...task,
        notes: 'typed',
        subtasks: [{ id: 's', title: 'oat', completed: false }],
      })),
    }))
    await day.wait()
    expect(titles(day.lists())).toEqual(['Long ago', 'Milk'])
    return { day, choose }
  }

  it('lets the tasks of the former one go once it shows a note, and has them back with that', async () => {
    const { day, choose } = await openWithFolder()
    await choose('Two')
    // A note that the planner makes there tells nothing.
    day.show(note('typed here'))
    await day.wait()
    expect(files.read(`Two/${path}`)).toBe('typed here')
    await day.wait(6 * 60_000)
    expect(titles(day.lists())).toEqual(['Long ago', 'Milk'])

    files.save('Two/2026-03-03.md', '- [ ] Bread')
    // The first note in the new folder that the planner didn't write itself shows that the folder
    // is in use. Only now do the former tasks go, into the recycle bin because of what was typed
    // into them.
    await day.wait(6 * 60_000)
    expect(titles(day.lists())).toEqual(['Bread'])
    expect(day.lists().recycleBin).toMatchObject([{ notes: 'typed' }, { notes: 'typed' }])

    // Going back fetches Milk out of the bin at once and Long ago when its day is opened, both
    // with their notes and subtask, so the bin ends up empty.
    await choose('One')
    expect(titles(day.lists())).toEqual(['Milk'])
    await day.openDay(longAgo)
    expect(titles(day.lists())).toEqual(['Long ago', 'Milk'])
    for (const task of day.lists().unscheduledTasks)
      expect(task).toMatchObject({ notes: 'typed', subtasks: [{ title: 'oat' }] })
    expect(day.lists().recycleBin).toEqual([])
  })

  it('leaves them once that was undone, also when a second look was on its way', async () => {
    const pushUndo = vi.fn((change: () => void) => change())
    const { day, choose } = await openWithFolder({ pushUndo })
    // Replaces the next call only. The lists are kept, the change runs, and a microtask puts them
    // back before a later timer can fire, as if the user had undone it at once while the second
    // sync was still under way.
    pushUndo.mockImplementationOnce(change => {
      const before = day.lists()
      change()
      queueMicrotask(() => day.change(() => before))
    })
    await choose('Two')
    files.save(`Two/${path}`, '- [ ] Bread')
    for (const _ of ['first', 'second']) act(() => void day.planner().performObsidianSync(false))
    await day.wait()
    expect(titles(day.lists())).toEqual(['Bread', 'Long ago', 'Milk'])
  })

  it('keeps them all when the notes have only moved, however old they are', async () => {
    const { day, choose } = await openWithFolder()
    await choose('Two')
    for (const name of [path, `${longAgo}.md`]) {
      // The same lines turn up under the new folder and leave the old one. The task of 200 days
      // ago has to stay too, although its day isn't opened again, and no note of a left folder may
      // remain stored.
      files.save(`Two/${name}`, files.read(`One/${name}`) ?? '')
      files.notes.delete(`One/${name}`)
    }
    await day.wait(6 * 60_000)
    expect(titles(day.lists())).toEqual(['Long ago', 'Milk'])
    expect(localStorage.getItem('tolvane-vault-left-folder')).toBeNull()
  })

  it('leaves them while another device may still read the former one', async () => {
    const { day, choose } = await openWithFolder()
    // With cloud sync turned on, the tasks of both folders stay side by side, even though the new
    // one already shows a note with Bread.
    localStorage.setItem('dar-adarave-cloud-sync-config', '{"enabled":true,"provider":"nextcloud"}')
    files.save(`Two/${path}`, '- [ ] Bread')
    await choose('Two')
    expect(titles(day.lists())).toEqual(['Bread', 'Long ago', 'Milk'])
  })
})

it('takes a vault for another one of which only a day or two are known', async () => {
  const days = Array.from({ length: 20 }, (_, index) => addDays(date, -index))
  files = memoryVault(Object.fromEntries(days.map(day => [`${day}.md`, `# Day\n- [ ] Task of ${day}`])))
  const day = openPlanner({})
  await day.wait()
  // Twenty notes are known, and the new vault has one for a day among them. The heading `# Day`
  // that they share must not be enough to take it for the same vault.
  files = memoryVault({ [path]: '# Day\n- [ ] New' })
  act(() => void day.planner().chooseVault(false))
  await day.wait()
  expect(day.lists().unscheduledTasks).toMatchObject([{ title: 'New #obsidian' }])
})

it.each([1, 3])('knows its own vault again, in which most was ticked meanwhile: %i notes', async count => {
  const days = Array.from({ length: count }, (_, index) => addDays(date, -index))
  const textOf = (day: string) => `# Day\n- [ ] Water the plants\n- [ ] Task of ${day}`
  files = memoryVault(Object.fromEntries(days.map(day => [`${day}.md`, textOf(day)])))
  const day = openPlanner({})
  await day.wait()
  day.change(({ unscheduledTasks }) => ({
    unscheduledTasks: unscheduledTasks.map(task => ({ ...task, notes: 'typed here' })),
  }))
  await day.wait()
  // With one note, both its lines are ticked; with three, four of the six are, and the third note
  // stays as it was. The notes typed here must still be on the remaining tasks, which shows that
  // they were recognised and not read in anew.
  for (const ticked of days.slice(0, 2)) files.save(`${ticked}.md`, textOf(ticked).replaceAll('[ ]', '[x]'))
  act(() => void day.planner().chooseVault(false))
  await day.wait()
  expect(new Set(day.lists().unscheduledTasks.map(({ notes }) => notes))).toEqual(new Set(['typed here']))
})

it('takes no vault for another one because its notes can’t be read at the moment', async () => {
  files.save(path, '- [ ] Milk')
  const day = openPlanner({})
  await day.wait()
  const unreadable = {
    // A getter, so the file is listed but reading its text throws. A failed read must not count as
    // a note without the known tasks, or Milk would be dropped as belonging to another vault.
    get text(): string {
      throw new Error('not downloaded')
    },
    at: 9,
  }
  files.notes.set(path, unreadable)
  act(() => void day.planner().chooseVault(false))
  await day.wait()
  expect(day.lists().unscheduledTasks).toMatchObject([{ title: 'Milk #obsidian' }])
})

it('writes into no vault after its planner has gone', async () => {
  files.save(path, 'milk')
  const planner = () => ({ config: null }) as unknown as ReturnType<Parameters<typeof openVault>[0]['planner']>
  const vault = openVault({
    planner,
    showAccess() {},
    showBridge() {},
    noteTold() {},
    showFailure() {},
    showNotes() {},
  })
  await vault.pick()
  vault.end()
  // Comes after `end`, so the entry goes into the waiting list and stays there even when a sync is
  // asked for. The file keeps its text although the folder had been picked.
  vault.write({ type: 'completion_log_append', date, entry: 'of somebody else', heading: '## Completed' })
  await vault.sync()
  expect([files.read(path), readWaiting(observedStore)]).toEqual([
    'milk',
    [expect.objectContaining({ entry: 'of somebody else' })],
  ])
})

it('tells of a note that the shell could not put back until it is there again', async () => {
  files.save(path, 'milk')
  const day = openPlanner({})
  await day.wait()
  // The message has to outlast eleven minutes of rounds that succeed, since those say nothing
  // about this note. Only the `restored` event for the same name takes it away and sets the status
  // back to idle.
  globalThis.__tlVaultRestoreEvent?.('failed', 'Garden')
  // The next rounds go well.
  await day.wait(11 * 60_000)
  expect(day.planner().obsidianSyncError).toBe('settings.obsidianNoteNotRestored')
  globalThis.__tlVaultRestoreEvent?.('restored', 'Garden')
  await day.wait()
  expect([day.planner().obsidianSyncError, day.planner().obsidianSyncStatus.now()]).toEqual([null, 'idle'])
})
