import { expect, it } from 'vitest'
import { buildHushBackup } from './backupFile'
import { goBackBeforeImport, readBeforeImport } from './beforeImport'

const tasks = 'dar-adarave-tasks'
const copy = buildHushBackup({ [tasks]: '[{"id":1}]' }, new Date('2025-03-04T09:00:00Z'))

function storeOf(own: Record<string, string>) {
  const texts = new Map(Object.entries(own))
  const store = {
    read: (key: string) => texts.get(key) ?? null,
    write: (key: string, text: string) => texts.set(key, text),
    remove: (key: string) => texts.delete(key),
  }
  return { store, texts }
}

it('brings back all that an import has changed, as an edit that the account has to learn of', () => {
  const { store, texts } = storeOf({
    [tasks]: '[{"id":1},{"id":2}]',
    'dar-adarave-goals': '[{"id":3}]',
    'hush-before-import': JSON.stringify(copy),
    'hush-planner-account-owner': 'ann',
    'hush-planner-sync-state': '{"userId":"ann","baseVersion":"5","dirty":false}',
    theme: 'dark',
  })
  goBackBeforeImport(store)
  expect(Object.fromEntries(texts)).toEqual({
    [tasks]: '[{"id":1}]',
    'hush-planner-account-owner': 'ann',
    'hush-planner-sync-state': '{"userId":"ann","baseVersion":"5","dirty":true}',
    theme: 'dark',
  })
})

it.each(['{', 'null', '{}', '{"payload":{"dar-adarave-tasks":"{"}}'])('offers no copy that is %s', text => {
  expect(readBeforeImport(storeOf({ 'hush-before-import': text }).store)).toBeNull()
})
