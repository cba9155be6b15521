// @vitest-environment happy-dom

import { beforeEach, expect, it } from 'vitest'
import { buildHushBackup } from '../accounts'
import { takeBackImport } from '../backup/takeBackImport'
import { observedStore } from '../platform/localStore'
import { mergeSyncData } from '../sync/merge/mergeSyncData'
import { tombstoneFence } from '../sync/merge/tombstones'
import { readSharedFile } from '../sync/sharedFile'

// Somebody goes back to before an import while the sync with a file is switched off, and switches it on afterwards.

const [tasksKey, deletedKey] = ['dar-adarave-tasks', 'dar-adarave-deleted-task-ids']
/**
 * The device last held the shared file in March, imported in June and goes back a day later.
 */
const [heldAt, importedAt, now] = ['2026-03-11T08:00:00Z', '2026-06-19T08:00:00Z', new Date('2026-06-20T08:00:00Z')]
/**
 * All tasks were changed a week before the file was last held, so their age alone marks none of
 * them as new.
 */
const tasksOf = (titles: string[]) => titles.map(title => ({ id: title, title, lastModified: '2026-03-04T08:00:00Z' }))
const stored = (key: string) => JSON.parse(localStorage.getItem(key) ?? 'null') ?? undefined

/**
 * Builds the store as the import left it, with the copy from before it alongside, and then goes
 * back to that copy.
 */
function goBack(present: string[], earlier: string[]) {
  const copy = buildHushBackup({ [tasksKey]: JSON.stringify(tasksOf(earlier)) }, new Date(importedAt))
  localStorage.setItem(tasksKey, JSON.stringify(tasksOf(present)))
  localStorage.setItem('hush-before-import', JSON.stringify(copy))
  takeBackImport(now)
}

/** What all have once this device has met a file with these tasks. */
function meet(titles: string[]) {
  // The file names no deleted tasks, only the time up to which it has forgotten them. That a task
  // is missing from it is the one sign of its deletion.
  const theirs = { tasks: tasksOf(titles), tombstonePrunedBefore: tombstoneFence(now.getTime()).toISOString() }
  const own = { tasks: stored(tasksKey), deletedTaskIds: stored(deletedKey) }
  const { data } = mergeSyncData(own, theirs, { now: now.getTime(), boundary: readSharedFile(observedStore).heldAt })
  return (data.tasks as { title: string }[]).map(({ title }) => title).sort()
}

beforeEach(() => {
  localStorage.clear()
  localStorage.setItem('dar-adarave-cloud-sync-config', '{"enabled":false}')
  localStorage.setItem('tolvane-shared-file', JSON.stringify({ heldAt }))
})

it('leaves deleted what others have deleted months ago, unless going back has brought it', () => {
  // "Post" was there before going back, so its absence from the file counts and it goes. In the
  // second round it comes only from the copy, and therefore stays.
  goBack(['Fair', 'Post', 'Their run'], ['Fair', 'Post'])
  expect(meet(['Fair'])).toEqual(['Fair'])
  goBack(['Fair', 'Their run'], ['Fair', 'Post'])
  expect(meet(['Fair'])).toEqual(['Fair', 'Post'])
})
