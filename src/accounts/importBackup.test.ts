/*
 * Runs importBackup against a store that is a plain map of texts, and checks both its answer and
 * what the map holds afterwards. Each file is built by buildHushBackup from texts by key. One
 * fixed moment serves for building and importing, so the copy kept of the old state can be
 * compared as a whole text. Merging runs for real; saveJsonFile alone is mocked.
 */
import { expect, it, vi } from 'vitest'
import { isDeletedBy } from '../lib/mergeLists'
import { saveJsonFile } from '../platform/saveJsonFile'
import { buildHushBackup } from './backupFile'
import { importBackup } from './importBackup'

// Nothing between the tests resets its calls, so no test ahead of the one that counts them may run
// out of room.
vi.mock('../platform/saveJsonFile', () => ({ saveJsonFile: vi.fn() }))

const now = new Date('2025-03-04T09:00:00Z')
const tasks = 'dar-adarave-tasks'

function storeOf(texts: Map<string, string>) {
  return {
    read: (key: string) => texts.get(key) ?? null,
    write: (key: string, text: string) => texts.set(key, text),
    remove: (key: string) => texts.delete(key),
  }
}

it('adds what the file has, and keeps the profile and a copy of what was there', () => {
  const own = { [tasks]: '[{"id":1}]', 'hush-profile': '{"nickname":"Ann"}' }
  const texts = new Map(Object.entries(own))
  const store = storeOf(texts)
  // The stamp of 2030 lies well past now, and still the nickname stays, because importBackup
  // merges with preserveProfile.
  const file = { [tasks]: '[{"id":2}]', 'hush-profile': '{"updatedAt":"2030-01-01T00:00:00.000Z"}' }
  expect(importBackup(buildHushBackup(file, now), now, store)).toEqual({ addedCount: 1, changedCount: 0 })
  expect(Object.fromEntries(texts)).toEqual({
    ...own,
    [tasks]: '[{"id":1},{"id":2}]',
    'hush-before-import': JSON.stringify(buildHushBackup(own, now)),
  })
})

it('saves the copy as a file where the store has room for the plans alone, and keeps no older one', () => {
  const own = { [tasks]: '[{"id":1,"title":"Swim"}]' }
  const texts = new Map(Object.entries({ ...own, 'hush-before-import': 'older' }))
  const store = {
    read: (key: string) => texts.get(key) ?? null,
    write(key: string, text: string) {
      // The merged tasks take 49 characters and fit; the copy does not. The catch then saves it as
      // a file and applies the plans again with null under the copy's key, which drops 'older'.
      if (text.length > 60) throw new DOMException('Full', 'QuotaExceededError')
      texts.set(key, text)
    },
    remove: (key: string) => texts.delete(key),
  }
  importBackup(buildHushBackup({ [tasks]: '[{"id":2,"title":"Read"}]' }, now), now, store)
  expect(Object.fromEntries(texts)).toEqual({ [tasks]: '[{"id":1,"title":"Swim"},{"id":2,"title":"Read"}]' })
  expect(saveJsonFile).toHaveBeenCalledExactlyOnceWith('HUSH-导入前备份-2025-03-04.json', buildHushBackup(own, now))
})

it('knows the people of a file as gone, and leaves a plan that comes back to whom it belongs', () => {
  const own = { id: 'a', title: 'Gift', lastModified: '2025-03-01T08:00:00.000Z', assignedUserSyncIds: ['ann'] }
  const texts = new Map([
    [tasks, JSON.stringify([own])],
    ['tolvane-users', '[{"id":"1","syncId":"ann","name":"Ann"}]'],
  ])
  const store = storeOf(texts)
  // A shared file names nobody. It is the newer version, so withPrivateFields has to put the own
  // assignment back before the merge.
  const returned = { id: 'a', title: 'Gift, wrapped', lastModified: '2025-03-02T08:00:00.000Z' }
  importBackup(buildHushBackup({ [tasks]: JSON.stringify([returned]) }, now, 'share'), now, store)
  expect(JSON.parse(texts.get(tasks) ?? '')).toEqual([{ ...returned, assignedUserSyncIds: ['ann'] }])

  importBackup(buildHushBackup({ 'dar-adarave-goals': '[{"id":"g","assignedUserSyncIds":["bo"]}]' }, now), now, store)
  expect(JSON.parse(texts.get('tolvane-users') ?? '')).toMatchObject([{ name: 'Ann' }, { syncId: 'bo', deleted: true }])
})

it('leaves a task done that a sibling app has finished after somebody else has edited the shared plan', () => {
  // The tick has a stamp of its own, a day after the returned edit, while the title has only the
  // record's older one. So the title changes and the tick holds.
  const heard = {
    ...{ id: 'a', title: 'Gift', completed: true, lastModified: '2025-03-01T08:00:00.001Z' },
    _eventFields: { completed: '2025-03-03T08:00:00.000Z-1f00ab' },
  }
  const returned = { id: 'a', title: 'Gift, wrapped', completed: false, lastModified: '2025-03-02T08:00:00.000Z' }
  const texts = new Map([[tasks, JSON.stringify([heard])]])
  importBackup(buildHushBackup({ [tasks]: JSON.stringify([returned]) }, now, 'share'), now, storeOf(texts))
  expect(JSON.parse(texts.get(tasks) ?? '')).toMatchObject([{ title: 'Gift, wrapped', completed: true }])
})

it('counts a deleted series that a file brings back as changed since, or the next sync would take it away', () => {
  // Two days after the last change of the series: with its old stamp it would still count as
  // deleted, so withReturned has to give it a new one.
  const deletedAt = '2025-03-03T08:00:00.000Z'
  const texts = new Map([['dar-adarave-deleted-task-ids', JSON.stringify({ s: deletedAt })]])
  const series = { id: 's', title: 'Run', lastModified: '2025-03-01T08:00:00.000Z' }
  importBackup(buildHushBackup({ 'dar-adarave-recurring-tasks': JSON.stringify([series]) }, now), now, storeOf(texts))
  const [returned] = JSON.parse(texts.get('dar-adarave-recurring-tasks') ?? '')
  expect(isDeletedBy(deletedAt, returned.lastModified)).toBe(false)
})

it('leaves the last copy alone when the file brings nothing, but not when it brings a mere tick', () => {
  const own = { [tasks]: '[{"id":1,"title":"Swim"}]', 'dar-adarave-habit-logs': '{"2025-03-01":{"walk":1}}' }
  const texts = new Map(Object.entries({ ...own, 'hush-before-import': 'the last copy' }))
  // The same task with its fields in another order, and a deletion of an unknown task, which
  // newsOf does not count as news.
  const known = { [tasks]: '[{"title":"Swim","id":1}]', 'dar-adarave-deleted-task-ids': `{"2":"${now.toISOString()}"}` }
  expect(importBackup(buildHushBackup(known, now), now, storeOf(texts))).toBeNull()
  expect(Object.fromEntries(texts)).toEqual({ ...own, 'hush-before-import': 'the last copy' })

  // Habit logs are news but are not counted: the answer is two zeros instead of null, and the copy
  // is replaced.
  const ticked = { 'dar-adarave-habit-logs': '{"2025-03-02":{"walk":1}}' }
  expect(importBackup(buildHushBackup(ticked, now), now, storeOf(texts))).toEqual({ addedCount: 0, changedCount: 0 })
  expect(texts.get('hush-before-import')).toBe(JSON.stringify(buildHushBackup(own, now)))
})
