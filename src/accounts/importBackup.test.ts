import { expect, it, vi } from 'vitest'
import { saveJsonFile } from '../platform/saveJsonFile'
import { buildHushBackup } from './backupFile'
import { importBackup } from './importBackup'

vi.mock('../platform/saveJsonFile', () => ({ saveJsonFile: vi.fn() }))

const now = new Date('2025-03-04T09:00:00Z')
const tasks = 'dar-adarave-tasks'

it('adds what the file has, and keeps the profile and a copy of what was there', () => {
  const own = { [tasks]: '[{"id":1}]', 'hush-profile': '{"nickname":"Ann"}' }
  const texts = new Map(Object.entries(own))
  const store = {
    read: (key: string) => texts.get(key) ?? null,
    write: (key: string, text: string) => texts.set(key, text),
    remove: (key: string) => texts.delete(key),
  }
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
      if (text.length > 60) throw new DOMException('Full', 'QuotaExceededError')
      texts.set(key, text)
    },
    remove: (key: string) => texts.delete(key),
  }
  importBackup(buildHushBackup({ [tasks]: '[{"id":2,"title":"Read"}]' }, now), now, store)
  expect(Object.fromEntries(texts)).toEqual({ [tasks]: '[{"id":1,"title":"Swim"},{"id":2,"title":"Read"}]' })
  expect(saveJsonFile).toHaveBeenCalledExactlyOnceWith('HUSH-导入前备份-2025-03-04.json', buildHushBackup(own, now))
})
