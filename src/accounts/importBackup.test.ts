import { expect, it } from 'vitest'
import { buildHushBackup } from './backupFile'
import { importBackup } from './importBackup'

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
  importBackup(buildHushBackup(file, now), now, store)
  expect(Object.fromEntries(texts)).toEqual({
    ...own,
    [tasks]: '[{"id":1},{"id":2}]',
    'hush-before-import': JSON.stringify(buildHushBackup(own, now)),
  })
})
