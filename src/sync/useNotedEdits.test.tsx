// @vitest-environment happy-dom
import { renderHook } from '@testing-library/react'
import { expect, it } from 'vitest'
import { fromSync, type StoredSlice } from '../core'
import { observedStore } from '../platform/localStore'
import { noBases, typedKeys } from './merge/bases'
import { lastSyncedKey, readSharedFile, writeSharedFile } from './sharedFile'
import { useNotedEdits } from './useNotedEdits'

it('remembers the former words, title and tick of what the user changes, moves or deletes, and nothing for what a sync brings', () => {
  const task = (id: string, fields = {}) => ({ id, title: id, notes: `about ${id}`, ...fields })
  const [shop, swim, read, tea] = ['shop', 'swim', 'read', 'tea'].map(id => task(id))
  // `fromSync` marks these first lists as brought by a sync. The hook has nothing to compare them
  // with at its first render anyway.
  let lists: Record<string, unknown[]> = { tasks: fromSync([shop, swim, read, tea]), recycleBin: fromSync([]) }
  const slices = Object.keys(lists).map(list => ({
    key: typedKeys[list as keyof typeof typedKeys],
    now: () => lists[list],
  }))
  writeSharedFile(observedStore, { heldAt: '2026-03-10T09:00:00Z', ...noBases })
  const { rerender } = renderHook(() => useNotedEdits(slices as StoredSlice[]))
  // Lists that aren't named keep their identity, so the hook sees a change only in those that are
  // passed.
  function change(next: typeof lists) {
    lists = { ...lists, ...next }
    rerender()
  }

  change({ tasks: [task('shop', { completed: true }), swim, read, tea] })
  // The second edit of "shop" must not replace its first base: the notes stay "about shop", not
  // those of the ticked task. "swim" leaves one list for another and is noted once.
  change({ tasks: [task('shop', { notes: 'milk' }), read, tea], recycleBin: [task('swim', { deletedAt: 'now' })] })
  // Here "shop" vanishes and "tea" changes, but the list is marked, so neither leaves a trace.
  change({ tasks: fromSync([read, task('tea', { notes: 'from the phone' })]) })
  expect(readSharedFile(observedStore, lastSyncedKey).wordBases).toEqual({
    shop: [{ notes: 'about shop', title: 'shop', completed: false }],
    swim: [{ notes: 'about swim', title: 'swim', completed: false }],
  })
})
