// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import type { TFunction } from 'i18next'
import type { ChangeEvent } from 'react'
import { beforeEach, expect, test, vi } from 'vitest'
import { useSharedState } from '../../core'
import type { Task } from '../../tasks'
import { useFileImport } from './useFileImport'

beforeEach(() => localStorage.clear())

const own: Task = { id: 'mine', title: 'Mine', date: '2026-03-10' }

function start(present: Task[] = [own]) {
  const setSyncNotification = vi.fn()
  const pushUndo = vi.fn((change: () => void) => change())
  const t = ((key: string, { count = '' } = {}) => `${key} ${count}`.trim()) as unknown as TFunction
  const { result } = renderHook(() => {
    const [tasks, setTasks] = useSharedState(present)
    const input = {
      setTasks,
      setSyncNotification,
      pushUndo,
      t,
      syncRetentionDays: 30,
      completedTaskUids: new Set<string>(),
    }
    return { tasks, ...useFileImport(input) }
  })
  return {
    result,
    pushUndo,
    choose(text: string, name = 'work.ics') {
      const target = { files: [new File([text], name)], value: name }
      act(() => result.current.handleFileUpload({ target } as unknown as ChangeEvent<HTMLInputElement>))
    },
    importIt: (asTaskCalendar = false) => act(() => result.current.processImportFile(asTaskCalendar)),
    titles: () => result.current.tasks.map(({ title }) => title),
    told: () => setSyncNotification.mock.lastCall?.[0],
  }
}

const inDays = (days: number) => new Date(Date.now() + days * 86_400_000).toISOString().slice(0, 10).replaceAll('-', '')
const calendar = (titles: string[], day = inDays(3)) => {
  const events = titles.map(title => `BEGIN:VEVENT\nUID:${title}\nSUMMARY:${title}\nDTSTART:${day}T090000\nEND:VEVENT`)
  return ['BEGIN:VCALENDAR', ...events, 'END:VCALENDAR'].join('\n')
}
const tombstones = () => JSON.parse(localStorage.getItem('dar-adarave-deleted-task-ids') ?? '{}')

test('a newer file takes the place of the last of its kind, and of nothing else', async () => {
  const { choose, importIt, titles, told, result } = start()
  choose(calendar(['Lunch', 'Dinner']))
  await importIt()
  expect(told()).toMatchObject({ type: 'success', message: 'sync.icalImportedCount 2' })
  choose(calendar(['Tea']))
  await importIt(true)
  expect(titles()).toEqual(['Mine', 'Lunch', 'Dinner', 'Tea'])
  expect(tombstones()).toEqual({})

  const dinner = result.current.tasks.find(({ title }) => title === 'Dinner')
  choose(calendar(['Lunch']))
  await importIt()
  expect(titles()).toEqual(['Mine', 'Tea', 'Lunch'])
  expect(Object.keys(tombstones())).toEqual([dinner?.id])

  // It has to win over its own deletion, on other devices too.
  choose(calendar(['Lunch', 'Dinner']))
  await importIt()
  const returned = result.current.tasks.find(({ title }) => title === 'Dinner')
  expect(String(returned?.lastModified) > tombstones()[String(returned?.id)]).toBe(true)
})

test.each([
  ['a web page', '<html>Sign in</html>'],
  ['half a calendar', calendar(['Lunch', 'Dinner']).slice(0, -20)],
])('%s changes nothing, and the question stays open', async (_, text) => {
  const { choose, importIt, titles, told, result } = start()
  choose(calendar(['Lunch']))
  await importIt()
  choose(text)
  await importIt()
  expect(titles()).toEqual(['Mine', 'Lunch'])
  expect(told()).toMatchObject({ type: 'error', message: 'settings.syncFailed' })
  expect(result.current.pendingImportFile).not.toBeNull()
})

test('a file for which the store has no room changes nothing, and the next task is still saved', async () => {
  const setItem = (_: string, text: string) => {
    if (text.length > 100_000) throw new DOMException('The store is full', 'QuotaExceededError')
  }
  vi.stubGlobal('localStorage', { getItem: () => null, setItem, removeItem() {} })
  const { choose, importIt, titles, told } = start()
  choose(calendar(['Lunch']))
  await importIt()
  choose(calendar(Array.from({ length: 300 }, (_, index) => `Meeting ${index}`)))
  await importIt()
  expect(titles()).toEqual(['Mine', 'Lunch'])
  expect(told()).toMatchObject({ type: 'error' })
  vi.unstubAllGlobals()
})

test('a file of old events empties the earlier import', async () => {
  const { choose, importIt, titles, told } = start()
  choose(calendar(['Lunch']))
  await importIt()
  choose(calendar(['Long ago'], '20200101'))
  await importIt()
  expect(titles()).toEqual(['Mine'])
  expect(told()).toMatchObject({ type: 'info', message: 'sync.icalImportEmpty' })
})

test('what was called off or replaced while it was read is not imported', async () => {
  const { choose, titles, result } = start()
  choose(calendar(['Lunch']))
  await act(async () => {
    const reading = result.current.processImportFile(false)
    result.current.cancelImport()
    await reading
  })
  choose(calendar(['Lunch']))
  await act(async () => {
    const reading = result.current.processImportFile(false)
    const target = { files: [new File([calendar(['Tea'])], 'tea.ics')], value: '' }
    result.current.handleFileUpload({ target } as unknown as ChangeEvent<HTMLInputElement>)
    await reading
  })
  expect(titles()).toEqual(['Mine'])
  expect(result.current.pendingImportFile?.name).toBe('tea.ics')
})

test('imported events are removed together, and to-dos stay', async () => {
  const { choose, importIt, titles, told, result, pushUndo } = start()
  act(() => result.current.removeFileImportedEvents())
  expect([told(), pushUndo.mock.calls.length]).toEqual([undefined, 0])
  choose(calendar(['Lunch']))
  await importIt()
  choose(calendar(['Tea']))
  await importIt(true)
  act(() => result.current.removeFileImportedEvents())
  expect(titles()).toEqual(['Mine', 'Tea'])
  expect(told()).toMatchObject({ type: 'success', message: 'sync.icalRemovedCount 1' })
  expect(pushUndo).toHaveBeenCalledTimes(3)
})
