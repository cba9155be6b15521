// @vitest-environment happy-dom
import { act, cleanup, renderHook } from '@testing-library/react'
import { StrictMode } from 'react'
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest'
import { webdavFiles } from '../../tests/webdavServer'
import { startTranslation } from '../core/translation'
import { toDateKey } from '../lib/civilDate'
import type { Task } from '../tasks'
import { usePlanner } from './App'

/**
 * Vitest lifts vi.mock above the imports, so the state its factory reads has to be lifted too. The
 * mock reads isOpen at each call, which lets a test set it before opening.
 */
const tray = vi.hoisted(() => ({ isOpen: false }))
vi.mock('../platform/trayWindow', () => ({ isTrayWindow: () => tray.isOpen }))

const patience = 10_000
/**
 * The real date, since no clock is faked here and the waits below take real time.
 */
const today = toDateKey(new Date())
/**
 * The id ends in the day; the uid is the name the to-do goes by in the server's file and, with the
 * day, in the list of ticks.
 */
const todo: Task = {
  id: `todo:milk-${today}`,
  title: 'Milk',
  date: today,
  startTime: '12:00',
  imported: true,
  isTaskCalendar: true,
  importSource: 'sync',
  icalUid: 'milk',
  completed: false,
}
const text = 'BEGIN:VCALENDAR\r\nBEGIN:VTODO\r\nUID:milk\r\nDUE:20260311T110000Z\r\nEND:VTODO\r\nEND:VCALENDAR\r\n'

/**
 * Renewed before each test, which is why held looks the file up at each call.
 */
let server: ReturnType<typeof webdavFiles>
const held = () => server.files.get('/milk.ics')?.text
const stored = (key: string) => JSON.parse(localStorage.getItem(`dar-adarave-${key}`) ?? 'null')

/**
 * Storage is filled before the hook mounts, and the stored tasks are replaced by this one, which
 * matters when a test opens twice. StrictMode runs effects twice on mounting, so work done at the
 * start has to bear being repeated. The returned act takes the newest app, whose callbacks know
 * the latest state.
 */
function open(present: Task) {
  localStorage.setItem('dar-adarave-tasks', JSON.stringify([present]))
  const { result } = renderHook(() => usePlanner(), { wrapper: StrictMode })
  return { act: (step: (app: typeof result.current.app) => void) => act(() => step(result.current.app)), result }
}

beforeAll(startTranslation)
beforeEach(() => {
  localStorage.clear()
  server = webdavFiles()
  server.files.set('/milk.ics', { text, version: 0, writtenAt: 0 })
  vi.stubGlobal('DesktopShellBridge', { proxyFetch: server.proxyFetch })
  const auth = { ...server.user, caldavBaseUrl: 'https://dav.example' }
  localStorage.setItem('dar-adarave-task-calendar-auth', JSON.stringify(auth))
})
afterEach(() => {
  tray.isOpen = false
  cleanup()
  vi.unstubAllGlobals()
})

it('ticks a to-do here and on its server, and undo takes back both', async () => {
  const planner = open(todo)
  planner.act(app => app.toggleComplete(todo.id))
  // A tick is stored at once under uid and day, here milk::today, before the server has answered.
  expect(stored('task-completed-uids')).toEqual([`milk::${today}`])
  await vi.waitFor(() => expect(held()).toMatch('STATUS:COMPLETED'), patience)

  planner.act(app => app.performUndo())
  // Compared as a whole: undo has to restore the file to the letter, not merely drop the status.
  await vi.waitFor(() => expect(held()).toBe(text), patience)
  expect(planner.result.current.app.tasks).toMatchObject([{ completed: false, completedAt: undefined }])
  expect(stored('task-completed-uids')).toEqual([])

  planner.act(app => app.performRedo())
  await vi.waitFor(() => expect(held()).toMatch('STATUS:COMPLETED'), patience)
  expect(stored('tasks')).toMatchObject([{ completed: true }])
  expect(stored('task-completed-uids')).toEqual([`milk::${today}`])
})

it('renames what earlier versions have stored under its title, and keeps its tick and subtasks', () => {
  // An id built from time and title, with no uid, so there is no name to find it by on the server.
  const earlier = { ...todo, id: `todo:imported-12:00-Milk-${today}`, icalUid: undefined, completed: true }
  const subtasks = [{ id: 's', title: 'Oat', completed: false }]
  const planner = open({ ...earlier, subtasks, lastModified: '2025-01-01T00:00:00.000Z' })
  const [renamed] = stored('tasks')
  expect(renamed).toMatchObject({ title: 'Milk', completed: true, subtasks, lastModified: '2025-01-01T00:00:00.000Z' })
  expect(renamed.id).toMatch(/^todo:imported-[0-9a-f]{16}-/)
  // The old id points to its successor and is also listed as deleted, while the tick moves to the
  // new name.
  expect(stored('retired-task-ids')[earlier.id].successor).toBe(renamed.id)
  expect(Object.keys(stored('deleted-task-ids'))).toEqual([earlier.id])
  expect(stored('task-completed-uids')).toEqual([`${renamed.id.slice(5, -11)}::${today}`])

  planner.act(app => app.toggleComplete(renamed.id))
  expect(stored('task-completed-uids')).toEqual([])
  expect(server.log).toEqual([])
})

it('asks no server for a to-do from a file', async () => {
  const planner = open({ ...todo, importSource: 'file' })
  planner.act(app => app.toggleComplete(todo.id))
  // A request that is not made cannot be waited for, so one gets 100 ms to show up before the log
  // is read.
  await new Promise(resolve => setTimeout(resolve, 100))
  expect(stored('task-completed-uids')).toEqual([`milk::${today}`])
  expect(server.log).toEqual([])
})

it('leaves it to the main window to tell the server what the tray window ticks', async () => {
  // Has to be set before the planner opens, so that it mounts as the tray window.
  tray.isOpen = true
  const planner = open(todo)
  planner.act(app => app.toggleComplete(todo.id))
  await new Promise(resolve => setTimeout(resolve, 100))
  expect(planner.result.current.app.tasks).toMatchObject([{ completed: true }])
  expect(server.log).toEqual([])
})

it('tells the server at the next start what the page has closed upon, as the to-do is by then', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const key = 'task-calendar-unanswered'
  server.faultOf = () => 'cut before'
  open(todo).act(app => app.toggleComplete(todo.id))
  // What is kept for later names neither the calendar's address nor its user.
  expect(JSON.stringify(stored(key))).not.toMatch(/dav|ann/)
  // The failure arrives later than the tick. Only after it are the ticked to-do and the unanswered
  // entry copied for the openings below.
  await vi.waitFor(() => expect(console.error).toHaveBeenCalled(), patience)
  const [ticked] = stored('tasks')
  const unanswered = stored(key)
  server.faultOf = () => undefined

  cleanup()
  // Opens with the ticked to-do and no further action: the kept entry alone makes the planner tell
  // the server, and it is removed once that has worked.
  open(ticked)
  await vi.waitFor(() => expect(held()).toMatch('STATUS:COMPLETED'), patience)
  await vi.waitFor(() => expect(stored(key)).toBeNull(), patience)

  // Opened again on another device, which has told the server nothing.
  cleanup()
  localStorage.setItem(`dar-adarave-${key}`, JSON.stringify(unanswered))
  // The entry is the same as before, but this to-do is not ticked. The server's file, completed a
  // moment ago, returns to its first text, so the entry says which to-do to report and not what to
  // report.
  open(todo)
  await vi.waitFor(() => expect(held()).toBe(text), patience)

  cleanup()
  // Emptied so that the log shows just what the last opening sends.
  server.log = []
  localStorage.setItem(`dar-adarave-${key}`, JSON.stringify(unanswered))
  // Another calendar than the one the entry was made for: the entry is dropped, and nothing is
  // sent to the new address.
  const auth = { ...server.user, caldavBaseUrl: 'https://other.example' }
  localStorage.setItem('dar-adarave-task-calendar-auth', JSON.stringify(auth))
  open(ticked)
  await vi.waitFor(() => expect(stored(key)).toBeNull(), patience)
  expect(server.log).toEqual([])
})

it('tells when the server refuses a tick, which stays here', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  // With no file there, the server answers 404.
  server.files.clear()
  const planner = open(todo)
  planner.act(app => app.toggleComplete(todo.id))
  await vi.waitFor(() => expect(planner.result.current.sync.syncNotification?.message).toMatch('HTTP 404'), patience)
  // A refusal is an answer, so nothing is kept for the next start, unlike after a cut connection.
  // The tick itself stays.
  expect(stored('task-calendar-unanswered')).toBeNull()
  expect(stored('tasks')).toMatchObject([{ completed: true }])
})
