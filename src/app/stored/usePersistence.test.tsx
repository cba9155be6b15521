// @vitest-environment happy-dom
import { act } from '@testing-library/react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { isPageBusy } from '../../core/pageBusy'
import { fromSync } from '../../core/storedSlice'
import { refuseWritesWhile, tellOwnWindow, unsavedTexts } from '../../platform/localStore'
import type { Task } from '../../tasks'
import { openPlanner } from '../planner.fixture'
import '../../../tests/english'

const tasksKey = 'dar-adarave-tasks'
const inboxKey = 'dar-adarave-unscheduled'
/**
 * Holds the time of the user's last edit. Several tests expect it to stay absent when a change
 * came from a sync or from the device.
 */
const editKey = 'dar-adarave-local-edit-at'

const task = (id: string, title = id): Task => ({ id, title, notes: '', subtasks: [] })
/**
 * A key that was never written reads as an empty list, so this can't tell a missing list from a
 * stored empty one.
 */
const titles = (key: string) => JSON.parse(localStorage.getItem(key) ?? '[]').map((item: Task) => item.title)

let opened: ReturnType<typeof openPlanner>[] = []
function open() {
  const planner = openPlanner()
  opened.push(planner)
  return planner
}

beforeEach(() => {
  localStorage.clear()
  vi.useFakeTimers({ now: new Date('2026-03-01T10:00:00Z') })
})
afterEach(() => {
  // Planners close before the clock and the globals are restored, so whatever closing still does
  // meets the same surroundings as the test.
  for (const planner of opened) planner.close()
  opened = []
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

it('shows the stored lists in the first picture', () => {
  localStorage.setItem(inboxKey, JSON.stringify([{ id: 'a', title: 'Tea' }]))
  const { planner } = open()
  expect(planner.dataLoaded).toBe(true)
  // No timer has run since opening, so the list must have been loaded for the first render. The
  // stored record has only an id and a title; `notes` and `subtasks` are filled in.
  expect(planner.unscheduledTasks).toEqual([task('a', 'Tea')])
})

it('stores a change in the same turn, and a second start changes nothing', () => {
  const first = open()
  // Moves the clock away from the start, so that the stamp of the edit, 10:00:03, can't be
  // mistaken for one set while opening.
  vi.advanceTimersByTime(3000)
  first.change(() => first.planner.setTasks([{ ...task('a'), date: '2026-03-02', startTime: '09:00' }]))
  expect(titles(tasksKey)).toEqual(['a'])
  const stored = { ...localStorage }
  expect(stored[editKey]).toBe('2026-03-01T10:00:03.000Z')

  first.close()
  vi.advanceTimersByTime(60_000)
  const second = open()
  second.tick()
  // Compares the whole storage, the time of the last edit included: a start a minute later must
  // not touch it.
  expect({ ...localStorage }).toEqual(stored)
  expect(second.planner.tasks).toEqual(first.planner.tasks)
})

it('shows a change to a long list before it is written, and keeps it when the page ends before that', async () => {
  // A list of this length is not written in the turn of its change. That leaves a moment in which
  // the planner shows 1002 tasks and the store still has 1001.
  const many = Array.from({ length: 1001 }, (_, index) => task(`old ${index}`))
  const ends = {
    'the frame': () => vi.advanceTimersByTimeAsync(200),
    'the page': () => window.dispatchEvent(new Event('pagehide')),
  }
  for (const [name, happen] of Object.entries(ends)) {
    localStorage.setItem(inboxKey, JSON.stringify(many))
    const first = open()
    first.change(() => first.planner.setUnscheduledTasks(tasks => [...tasks, task(name)]))
    expect(first.planner.unscheduledTasks).toHaveLength(1002)
    expect(titles(inboxKey)).toHaveLength(1001)
    // What another window writes meanwhile stays, too.
    localStorage.setItem(inboxKey, JSON.stringify([...many, task('theirs')]))
    // No storage event is sent here. The changed list comes with this key alone, and the delayed
    // write still has to merge 'theirs' instead of covering it.
    localStorage.setItem('dar-adarave-last-write', 'theirs')
    await happen()
    expect(titles(inboxKey).slice(1001)).toEqual(expect.arrayContaining(['theirs', name]))
    first.close()
    // The tests share one `window`, so a page that was hidden is shown again for whatever runs
    // next.
    window.dispatchEvent(new Event('pageshow'))
  }
})

it('counts a change to a long list as an edit, also when another window writes before its frame', async () => {
  const many = Array.from({ length: 1001 }, (_, index) => task(`old ${index}`))
  localStorage.setItem(inboxKey, JSON.stringify(many))
  const { planner } = open()
  vi.advanceTimersByTime(3000)
  act(() => planner.setUnscheduledTasks(tasks => [...tasks, task('mine')]))
  localStorage.setItem(inboxKey, JSON.stringify([...many, task('theirs')]))
  // The planner hears of the other list while its own is still waiting. Merging the two must not
  // lose the sign that the user has made an edit.
  act(() => tellOwnWindow([inboxKey]))
  await act(() => vi.advanceTimersByTimeAsync(200))
  expect(titles(inboxKey).slice(1001)).toEqual(expect.arrayContaining(['theirs', 'mine']))
  // Only the second is compared, since the write comes up to 200 milliseconds after the change.
  expect(localStorage.getItem(editKey)).toMatch('2026-03-01T10:00:03')
})

it('does not take what a sync brings for an edit', () => {
  const { planner } = open()
  vi.advanceTimersByTime(3000)
  // The list is stored with the stamp it came with, but the time of the last edit isn't set.
  act(() => planner.setTasks(fromSync([{ ...task('a'), lastModified: '2026-02-01T00:00:00.000Z' }])))
  expect(localStorage.getItem(tasksKey)).toContain('2026-02-01')
  expect(localStorage.getItem(editKey)).toBeNull()
})

it('does not take events of the device for an edit, and stores none', () => {
  const window = open()
  vi.advanceTimersByTime(3000)
  // An event marked `_native` is shown in the planner but left out of the stored text. The task
  // added after it is stored alone and without the event.
  window.change(() => window.planner.setTasks(tasks => [...tasks, { ...task('event'), _native: true }]))
  expect([titles(tasksKey), localStorage.getItem(editKey)]).toEqual([[], null])
  window.change(() => window.planner.setTasks(tasks => [...tasks, task('a')]))
  expect(titles(tasksKey)).toEqual(['a'])
})

it('says once that the store is full, and saves at a later tick when there is room again', () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  // Switches the stubbed storage between full and roomy during the test. Reading and removing work
  // throughout; only `setItem` fails.
  const disk = { isFull: false }
  const real = localStorage
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => real.getItem(key),
    removeItem: (key: string) => real.removeItem(key),
    setItem(key: string, text: string) {
      if (disk.isFull) throw new DOMException('Full', 'QuotaExceededError')
      real.setItem(key, text)
    },
  })
  const window = open()
  disk.isFull = true
  window.change(() => window.planner.setTasks([task('a')]))
  expect(window.planner.undoToast?.message).toMatch(/^Storage full/)
  act(() => window.planner.setUndoToast(null))
  // This tick finds the change still unsaved, but the message that was dismissed must not come
  // back.
  window.tick()
  expect(window.planner.undoToast).toBeNull()
  // The change exists only in memory now, and a reload would lose it.
  expect(isPageBusy(), 'a reload waits').toBe(true)
  disk.isFull = false
  vi.advanceTimersByTime(15_000)
  // Free room alone stores nothing: the waiting change is written when a later tick tries again.
  window.tick()
  expect(titles(tasksKey)).toEqual(['a'])
  expect(isPageBusy()).toBe(false)
})

it('has copies of earlier planners make room for what is typed, and gives them to the user as files', () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const shareFile = vi.fn((_name: string, _text: string) => '{"success":true}')
  vi.stubGlobal('TolvaneNative', { shareFile })
  localStorage.setItem('hush-before-import', 'the former planner')
  const real = localStorage
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => real.getItem(key),
    removeItem: (key: string) => real.removeItem(key),
    setItem(key: string, text: string) {
      // Writing is refused for as long as the former copy is there, so the task can be stored only
      // if that copy is removed first.
      if (real.getItem('hush-before-import')) throw new DOMException('Full', 'QuotaExceededError')
      real.setItem(key, text)
    },
  })
  const window = open()
  window.change(() => window.planner.setTasks([task('a')]))
  expect([titles(tasksKey), window.planner.undoToast]).toEqual([['a'], null])
  // The copy is handed over as a file exactly once and with its full text, so nothing is lost by
  // removing it. With the task stored, no message is shown.
  expect(shareFile.mock.calls).toEqual([['HUSH-导入前备份-2026-03-01.json', 'the former planner']])
})

it('asks before the page ends with a change to a long list for which the store has no room', () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const many = Array.from({ length: 1001 }, (_, index) => task(`old ${index}`))
  const { planner } = open()
  const leave = () => {
    // Without `cancelable` the event would ignore `preventDefault`, and `defaultPrevented` would
    // be false in both cases.
    const event = new Event('beforeunload', { cancelable: true })
    act(() => window.dispatchEvent(event))
    return event.defaultPrevented
  }
  act(() => planner.setUnscheduledTasks(many))
  // The long list was still waiting, and leaving writes it at once. As that succeeds there is
  // nothing to ask.
  expect(leave()).toBe(false)
  expect(titles(inboxKey)).toHaveLength(1001)
  const real = localStorage
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => real.getItem(key),
    removeItem: (key: string) => real.removeItem(key),
    setItem() {
      throw new DOMException('Full', 'QuotaExceededError')
    },
  })
  act(() => planner.setUnscheduledTasks(tasks => [...tasks, task('new')]))
  // Now the last attempt fails, so the page has to hold the user back or the new task would be
  // gone.
  expect(leave()).toBe(true)
})

it('starts with a broken list, says so and keeps its text', () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  localStorage.setItem(tasksKey, '[{"id":')
  localStorage.setItem(inboxKey, JSON.stringify([task('b')]))
  const { planner } = open()
  expect(planner.unscheduledTasks).toEqual([task('b')])
  expect(planner.undoToast?.message).toMatch(/could not be read/)
  // The text is kept letter for letter under a key of its own, and the inbox loads as if nothing
  // had happened.
  expect(localStorage.getItem(`${tasksKey}-unreadable`)).toBe('[{"id":')
})

it('sets single records aside that can not be shown, and puts a task without a readable date into the inbox', () => {
  // The second date is a number instead of a text, so the task loses its date but not its place in
  // the planner. The record c has no title and is the one that can't be shown.
  const [shown, dateless] = [
    { ...task('a'), date: '2026-03-02' },
    { ...task('b'), date: 20260302 },
  ]
  localStorage.setItem(tasksKey, JSON.stringify([shown, dateless, { id: 'c', name: 'c' }]))
  const { planner } = open()
  expect(planner.tasks).toEqual([shown])
  expect(planner.unscheduledTasks).toEqual([expect.objectContaining({ ...task('b'), date: null })])
  expect(planner.undoToast?.message).toMatch(/could not be read/)
  expect(localStorage.getItem('dar-adarave-odd-records')).toBe('{"dar-adarave-tasks":{"id":"c","name":"c"}}')
  // Both lists are stored in their new form already at the start, so b isn't in two of them.
  expect([titles(tasksKey), titles(inboxKey)]).toEqual([['a'], ['b']])
})

it('sets aside a list that breaks while the page is open, beside an earlier one, and stores its own again', () => {
  localStorage.setItem(tasksKey, JSON.stringify([task('a')]))
  // A text from an earlier mishap is already set aside here. The new one has to be added after a
  // blank line instead of replacing it.
  localStorage.setItem(`${tasksKey}-unreadable`, 'earlier')
  const page = open()
  localStorage.setItem(tasksKey, '[{"id":')
  act(() => {
    window.dispatchEvent(new StorageEvent('storage', { key: tasksKey, storageArea: localStorage }))
  })
  expect(page.planner.undoToast?.message).toMatch(/could not be read/)
  // The page still holds the list it had loaded, and writes that back in place of the broken text.
  expect(titles(tasksKey)).toEqual(['a'])
  expect({ ...localStorage }).toMatchObject({
    [`${tasksKey}-unreadable`]: 'earlier\n\n[{"id":',
  })
})

it('takes over what another window has written', () => {
  const { planner } = open()
  const text = JSON.stringify([task('a', 'From the other window')])
  localStorage.setItem(tasksKey, text)
  act(() => {
    window.dispatchEvent(new StorageEvent('storage', { key: tasksKey, newValue: text, storageArea: localStorage }))
  })
  expect(opened[0]?.planner.tasks).toEqual([task('a', 'From the other window')])
  // Taking over doesn't write the list again; the text stays as the other window left it.
  expect(localStorage.getItem(tasksKey)).toBe(text)
  act(() => planner.setTasks(tasks => [...tasks, task('b')]))
  // The update builds on the list that was taken over, so saving it keeps the other window's task.
  expect(titles(tasksKey)).toEqual(['From the other window', 'b'])
})

it('loads but stores nothing where writing is refused, as in the tray window', () => {
  localStorage.setItem(tasksKey, JSON.stringify([{ id: 'a', title: 'Tea' }]))
  const stored = { ...localStorage }
  // Refuses writing until the returned function is called. That has to happen before the test
  // ends, or the refusal would last into the next one.
  const allow = refuseWritesWhile(() => true)
  const { planner } = open()
  act(() => planner.setTasks(tasks => [...tasks, task('b')]))
  expect(opened[0]?.planner.tasks).toHaveLength(2)
  expect({ ...localStorage }).toEqual(stored)
  allow()
})

it('tells what it holds and may not store, until it may', () => {
  const window = open()
  const allow = refuseWritesWhile(() => true)
  window.change(() => window.planner.setTasks([task('a')]))
  expect(JSON.parse(unsavedTexts()[tasksKey] ?? '[]')).toMatchObject([task('a')])
  // Keys whose text the store already has are left out, so the changed list is the only one named.
  expect(Object.keys(unsavedTexts())).toEqual([tasksKey])
  allow()
  window.tick()
  // Once writing is allowed a tick is enough to store the task, and nothing is left to tell.
  expect([unsavedTexts(), titles(tasksKey)]).toEqual([{}, ['a']])
})

it('stops writing once another planner has taken its place', () => {
  // Both planners run in one page, and the second takes over from the first. The first changes its
  // tasks later, yet its list must not reach the store.
  const [replaced, present] = [open(), open()]
  present.change(() => present.planner.setTasks([task('new')]))
  replaced.change(() => replaced.planner.setTasks([task('old')]))
  expect(titles(tasksKey)).toEqual(['new'])
})
