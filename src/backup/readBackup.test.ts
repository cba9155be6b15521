/*
 * Tries which values `readBackup` refuses or passes on, and when `payloadHasData` finds something
 * planned or written in a document. Both take plain objects, so neither storage nor a server has
 * to be set up.
 */
import { expect, it } from 'vitest'
import { payloadHasData, readBackup } from './readBackup'

it.each<[string, unknown]>([
  ['no object', 5],
  ['no version', { data: {} }],
  ['version 0', { version: 0, data: {} }],
  ['no data', { version: 1 }],
  ['data that are a list', { version: 1, data: [] }],
  ['a list that is none', { version: 1, data: { tasks: 'none' } }],
  ['a switch that is a text', { version: 1, data: { habitsEnabled: 'yes' } }],
  ['preferences that are a list', { version: 1, data: { deviceSettings: [] } }],
])('refuses %s', (_, value) => {
  expect(() => readBackup(value)).toThrow('Invalid backup file format')
})

it('takes what has members that it knows nothing of, or none', () => {
  // `tasks` makes this a backup even though it is null: with `later` alone no member would be
  // known, and it would be refused.
  expect(readBackup({ version: 2, data: { tasks: null, later: 1 } }).data).toEqual({ tasks: null, later: 1 })
})

/**
 * The settings hold notes as JSON text, which `payloadHasData` has to parse before it can look at
 * the entries.
 */
const notes = (text: string) => ({ deviceSettings: { 'dar-adarave-daily-notes': text } })

// One filled day of a routine is enough. A note that is a bare string can't carry a mark of
// deletion, so it counts.
it.each<[unknown, boolean]>([
  [null, false],
  [{}, false],
  [{ habitLogs: { '2026-03-11': { water: 3 } }, darkMode: true, tasks: [] }, false],
  [{ goals: [{ id: 'g', status: 'archived' }] }, true],
  [{ routineDefinitions: { monday: [], everyday: [{ id: 'tea' }] } }, true],
  [notes('{"2026-03-11":{"text":"","deleted":true}}'), false],
  [notes('{"2026-03-11":{"text":"Rain"}}'), true],
  [notes('{"2026-03-11":"Rain, as older versions have it"}'), true],
  [{ ruzaRecords: [{ id: 'manual:1', deleted: true }] }, false],
  [{ ruzaRecords: [{ id: 'manual:1', deleted: false }] }, true],
  [{ eventNotes: { e1: { text: 'Bring cake' } } }, true],
  [{ deviceSettings: { 'hush-journal-meta': '{"entry:1":{"text":"Rain"}}' } }, true],
  [{ deviceSettings: { 'hush-journal-meta': '{"entry:1":{"deletedAt":"2026-03-11"}}' } }, false],
])('%j holds something to lose: %s', (data, holds) => {
  expect(payloadHasData({ version: 1, data })).toBe(holds)
})
