/*
 * Follows a payload from outside into the store: first the checks that refuse it, then the write
 * that replaces the synced keys together or not at all. The writes go to a map that throws when
 * its texts outgrow a given room, so each test decides what fits.
 */
import { describe, expect, it } from 'vitest'
import { type TextStore, writeTogether } from '../platform/textStore'
import { applySyncedPayload, syncedStorageKeys, validateSyncedPayload } from './syncedKeys'

const tasks = 'dar-adarave-tasks'
const date = 'dar-adarave-routines-date'

describe('validateSyncedPayload', () => {
  it.each([
    [[], '备份内容格式不正确。'],
    [{ [tasks]: [] }, `备份中的 ${tasks} 格式不正确。`],
    [{ [date]: '4 March' }, '备份日期格式不正确。'],
    [{ [tasks]: '[{' }, `备份中的 ${tasks} 无法读取。`],
    [{ [tasks]: '{}' }, `备份中的 ${tasks} 类型不正确。`],
    [{ 'hush-profile': 'null' }, '备份中的 hush-profile 类型不正确。'],
    [{ [tasks]: '[{"id":null}]' }, '备份中有缺少编号的记录。'],
  ])('refuses %j', (value, message) => {
    expect(() => validateSyncedPayload(value)).toThrow(message)
  })

  it('keeps the exact texts of synced keys only', () => {
    // The id 0 passes, since only null and undefined count as missing; the uid list may hold bare
    // strings; the odd spaces show that texts aren't serialized anew.
    const payload = { [tasks]: '[ {"id":0} ]', [date]: '2025-03-04', 'dar-adarave-task-completed-uids': '["a::b"]' }
    expect(validateSyncedPayload({ ...payload, 'ai-key': 'secret' })).toEqual(payload)
    expect(syncedStorageKeys).toHaveLength(34)
  })
})

describe('applySyncedPayload', () => {
  /** A store with room for so many characters. */
  function storeOf(texts: Record<string, string>, room = 1000): TextStore & { texts: Map<string, string> } {
    const stored = new Map(Object.entries(texts))
    const size = () => [...stored.values()].join('').length
    return {
      texts: stored,
      read: key => stored.get(key) ?? null,
      remove: key => stored.delete(key),
      write: (key, text) => {
        if (size() - (stored.get(key)?.length ?? 0) + text.length > room) throw new Error('full')
        stored.set(key, text)
      },
    }
  }

  it('replaces all synced keys, also where only the end fits', () => {
    const store = storeOf({ [tasks]: '[]', 'hush-profile': '{"avatar":"large"}', theme: 'dark' }, 30)
    // The store holds 24 characters. Writing the 21 of the tasks over their 2 at once would make
    // 43; with the profile's 18 gone first, it is 25 of 30.
    applySyncedPayload({ [tasks]: '[{"id":"1"},{"id":2}]' }, store)
    expect(Object.fromEntries(store.texts)).toEqual({ [tasks]: '[{"id":"1"},{"id":2}]', theme: 'dark' })
  })

  it('leaves everything as it was when one text does not fit, or the last step fails', () => {
    const before = { [tasks]: '[{"id":"long"}]', 'hush-profile': '{}' }
    const store = storeOf(before, 18)
    // The new texts take 2, 10 and 7 characters: 19 in a room of 18, so no order of steps can make
    // them fit.
    expect(() =>
      applySyncedPayload({ [tasks]: '[]', [date]: '2025-03-04', 'hush-journal-meta': '{"a":1}' }, store),
    ).toThrow()
    expect(Object.fromEntries(store.texts)).toEqual(before)
    const fail = () => {
      throw new Error('no')
    }
    expect(() => writeTogether(store, { [tasks]: null }, fail)).toThrow('no')
    expect(Object.fromEntries(store.texts)).toEqual(before)
  })
})
