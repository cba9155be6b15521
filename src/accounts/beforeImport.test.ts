/*
 * Follows the copy kept under one key of the store while goBackBeforeImport swaps it with the
 * present planner. The store is a plain map, so a test can compare everything that is left after a
 * swap. The notes in front of the copy decide whether the way back is open and are written anew
 * with it.
 */
import { expect, it } from 'vitest'
import { buildHushBackup } from './backupFile'
import { goBackBeforeImport, readBeforeImport, readBeforeImportNote } from './beforeImport'

const tasks = 'dar-adarave-tasks'
const copy = buildHushBackup({ [tasks]: '[{"id":1}]' }, new Date('2025-03-04T09:00:00Z'))

const now = new Date('2025-03-05T09:00:00Z')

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
  const present = { [tasks]: '[{"id":1},{"id":2}]', 'dar-adarave-goals': '[{"id":3}]' }
  const { store, texts } = storeOf({
    ...present,
    'hush-before-import': JSON.stringify(copy),
    'hush-planner-account-owner': 'ann',
    'hush-planner-sync-state': '{"userId":"ann","baseVersion":"5","dirty":false}',
    theme: 'dark',
  })
  goBackBeforeImport(now, store)
  // The goals are gone because the copy has none: keys absent from it are cleared, not left
  // standing. The theme is no planner key and stays.
  expect(Object.fromEntries(texts)).toEqual({
    [tasks]: '[{"id":1}]',
    'hush-before-import': JSON.stringify({ others: 'known', hasImport: true, ...buildHushBackup(present, now) }),
    'hush-planner-account-owner': 'ann',
    'hush-planner-sync-state': '{"userId":"ann","baseVersion":"5","dirty":true}',
    theme: 'dark',
  })
})

it.each(['{', 'null', '{}', '{"payload":{"dar-adarave-tasks":"{"}}'])('offers no copy that is %s', text => {
  expect(readBeforeImport(storeOf({ 'hush-before-import': text }).store)).toBeNull()
})

it('leads to and fro between both planners, where the store has room for them', () => {
  const [mine, theirs] = ['[{"id":1}]', '[{"id":2}]']
  const { store, texts } = storeOf({ [tasks]: theirs, 'hush-before-import': JSON.stringify(copy) })
  // The first copy carries no hasImport, so the planner it displaces is noted as having the
  // import. The next swap finds that note and leaves it out, and so on in turn.
  for (const [title, hasImport] of [
    [mine, true],
    [theirs, false],
    [mine, true],
  ] as const) {
    goBackBeforeImport(now, store)
    expect([texts.get(tasks), readBeforeImportNote(store)]).toEqual([
      title,
      { madeAt: now, hasImport, isFileOnly: false },
    ])
  }
  const full = {
    ...store,
    write(key: string, text: string) {
      // A planner text of 10 characters fits, the copy doesn't. The first attempt therefore fails,
      // and the second writes the plans and drops the copy.
      if (text.length > 20) throw new DOMException('Full', 'QuotaExceededError')
      texts.set(key, text)
    },
  }
  goBackBeforeImport(now, full)
  expect(Object.fromEntries(texts)).toEqual({ [tasks]: theirs })
})

it("leads back to no planner from before others' plans came in, and keeps it for a file", () => {
  // The note came bars the swap before anything is written, yet the payload can still be read.
  const stored = { [tasks]: '[{"id":2}]', 'hush-before-import': JSON.stringify({ others: 'came', ...copy }) }
  const { store, texts } = storeOf(stored)
  expect(readBeforeImportNote(store)?.isFileOnly).toBe(true)
  expect(() => goBackBeforeImport(now, store)).toThrow()
  expect(Object.fromEntries(texts)).toEqual(stored)
  expect(readBeforeImport(store)?.payload).toEqual(copy.payload)
})
