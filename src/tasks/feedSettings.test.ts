/*
 * Checks how feed settings survive storage and syncing, and which items a feed refresh may
 * replace. Feed records are parsed from stored text, stripped of their credentials and given them
 * back, then packed into one list and split again. The last test builds items that differ in a
 * flag or two and runs them through the filters behind replacing and moving.
 */
import { expect, it } from 'vitest'
import {
  anyUsableFeed,
  feedListForSync,
  isFileImportOfKind,
  isMovable,
  isUrlFeedEvent,
  parsePrimaryFeedMeta,
  replaceFeedItems,
  splitFeedList,
  withFeedCredentials,
  withoutFeedCredentials,
} from './feedSettings'
import type { Task } from './records'

const defaults = { name: '', color: 'bg-gray-600', enabled: true }

it('reads stored settings, whatever stands there', () => {
  expect([null, '{', '[]', '7'].map(parsePrimaryFeedMeta)).toEqual(Array(4).fill(defaults))
  expect(parsePrimaryFeedMeta('{"enabled": false}')).toEqual({ ...defaults, enabled: false })
  expect(
    anyUsableFeed([
      { id: 'a', url: 'https://a.b', enabled: false },
      { id: 'b', url: ' ' },
    ]),
  ).toBe(false)
})

it('keeps credentials on this device when feeds travel without them', () => {
  const stored = [{ id: 'a', url: 'https://a.b', username: 'me', password: 'secret' }]
  const travelling = withoutFeedCredentials(stored)
  // The pattern also catches the key "username", which ends in "me"; a feed with a "name" key
  // would fail here too.
  expect(JSON.stringify(travelling)).not.toMatch(/me|secret/)
  expect(withFeedCredentials(travelling, stored)).toEqual(stored)
  // An empty username is an answer and stays, while the absent password comes from the stored
  // feed. Feed b is unknown here, so both become empty.
  expect(withFeedCredentials([{ id: 'a', username: '' }, { id: 'b' }], stored)).toEqual([
    { id: 'a', username: '', password: 'secret' },
    { id: 'b', username: '', password: '' },
  ])
})

it('sends the primary feed as the first of the list and takes it out again', () => {
  const meta = { name: 'Work', color: '', enabled: false }
  // The primary entry among the extras is dropped and rebuilt from meta, so the list can't hold
  // two.
  const list = feedListForSync([{ id: 'primary' }, { id: 'a' }], meta, true)
  expect(list).toEqual([{ id: 'primary', name: 'Work', color: 'bg-gray-600', enabled: false }, { id: 'a' }])
  expect(splitFeedList(list)).toEqual({ meta: { ...meta, color: 'bg-gray-600' }, extras: [{ id: 'a' }] })
  expect(splitFeedList(feedListForSync([{ id: 'a' }], meta, false)).meta).toBeNull()
})

it('replaces the items of the feeds that were read, and nothing else', () => {
  const item = (id: string, more: Partial<Task>): Task => ({ id, title: id, imported: true, ...more })
  const own: Task = { id: 'own', title: 'own' }
  const file = item('file', { importSource: 'file' })
  const caldav = item('caldav', { isTaskCalendar: true, importSource: 'sync' })
  const main = item('main', { importSource: 'sync' })
  const other = item('other', { importSource: 'sync', feedId: 'b' })
  const fresh = item('fresh', { importSource: 'sync' })
  const tasks = [own, file, caldav, main, other]
  // An item without feedId counts as the primary feed's, so main goes while other, of the kept
  // feed b, stays.
  expect(replaceFeedItems(tasks, [fresh], ['b'])).toEqual([own, file, caldav, other, fresh])
  expect(replaceFeedItems(tasks, [fresh])).toEqual([own, file, caldav, fresh])
  expect([main, file, item('device', { _native: true })].map(isUrlFeedEvent)).toEqual([true, false, false])
  expect([isFileImportOfKind(file, false), isFileImportOfKind(file, true)]).toEqual([true, false])
  const fileTodo = item('todo', { isTaskCalendar: true, importSource: 'file' })
  expect([own, fileTodo, item('device', { nativeEventId: '1' })].map(isMovable)).toEqual([true, true, true])
  expect([file, caldav, main].map(isMovable)).toEqual([false, false, false])
})
