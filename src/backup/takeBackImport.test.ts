/*
 * Checks the texts that taking back an import would write, both where plans are shared and where
 * nobody shares them. Each case hands over the copy from before the import and what is stored now,
 * and looks at the returned texts by key, where null removes a key. With sharing, new stamps and
 * deletion marks have to outrank the import; without it, the old dates have to come back.
 */
import { expect, it } from 'vitest'
import { textsAsBefore, textsBeforeImport } from './takeBackImport'

const now = new Date('2026-03-11T09:30:00.000Z')
/**
 * One millisecond past `now`: a task that was itself stored at `now` needs a stamp above that to
 * win over it.
 */
const [earlier, later] = ['2026-03-10T08:00:00.000Z', '2026-03-11T09:30:00.001Z']
const json = (values: object) =>
  Object.fromEntries(Object.entries(values).map(([key, value]) => [key, JSON.stringify(value)]))

it('gives each device and account to know what the import had brought, and what it had changed', () => {
  const own = { id: 'own', title: 'Swim', lastModified: earlier }
  const copy = json({
    'dar-adarave-tasks': [own],
    'dar-adarave-habits': [{ id: 'water', name: 'Water' }],
    'dar-adarave-habit-logs': { '2026-03-10': { water: 2 } },
  })
  // Against the copy, one task is changed and two are new, one habit is new, and notes exist where
  // the copy has none.
  const stored = json({
    'dar-adarave-tasks': [
      { ...own, title: 'Row', lastModified: now.toISOString() },
      { id: 'theirs', title: 'Dentist', lastModified: now.toISOString() },
      { id: 'feed', title: 'Lesson', imported: true },
    ],
    'dar-adarave-habits': [
      { id: 'water', name: 'Water' },
      { id: 'run', name: 'Run' },
    ],
    'dar-adarave-habit-logs': { '2026-03-10': { water: 2 }, '2026-03-11': { water: 3, run: 1 } },
    'dar-adarave-daily-notes': { '2026-03-11': { text: 'Their day' } },
    'hush-period-notes': { '2026': { text: 'Their year' } },
    'hush-profile': { nickname: 'Ann' },
  })
  const texts = textsBeforeImport(copy, stored, now)
  // A null stands for a removed key, and becomes a parsed null here instead of making JSON.parse
  // fail.
  const changed = Object.fromEntries(Object.entries(texts).map(([key, text]) => [key, JSON.parse(text ?? 'null')]))
  // The count of 3 for water on 11 March turns into 0, as the copy knows that habit but has no
  // count for the day. Tasks and notes that the copy lacks become deletions, while the profile
  // stays, since `emptied` passes its text on.
  expect(changed).toMatchObject({
    'dar-adarave-tasks': [{ ...own, lastModified: later }],
    'dar-adarave-deleted-task-ids': { theirs: later },
    'dar-adarave-deleted-habit-ids': { run: now.toISOString() },
    'dar-adarave-habit-logs': { '2026-03-10': { water: 2 }, '2026-03-11': { water: 0 } },
    'dar-adarave-habit-log-timestamps': { '2026-03-11:water': now.toISOString() },
    'dar-adarave-daily-notes': { '2026-03-11': { text: '', deleted: true, lastModified: now.toISOString() } },
    'hush-period-notes': {},
    'hush-profile': { nickname: 'Ann' },
  })
  // toMatchObject lets extra keys pass, so the missing mark for the imported task needs a check of
  // its own.
  expect(changed['dar-adarave-deleted-task-ids']).not.toHaveProperty('feed')
})

it('leaves a household its question, whose diaries an earlier restore has brought', () => {
  const stored = json({ 'tolvane-multi-user-config': { question: 'restored' } })
  const questionAfter = (notes: object) =>
    textsBeforeImport(json({ 'dar-adarave-daily-notes': notes }), stored, now)['tolvane-multi-user-config']
  const notes = { '2026-03-10:ann': { text: 'Sun' }, '2026-03-10:bo': { text: 'Rain' } }
  expect(questionAfter(notes)).toBeUndefined()
  // With Bo's note emptied, the copy has only one writer left, so the waiting question is
  // withdrawn.
  expect(questionAfter({ ...notes, '2026-03-10:bo': { text: '', deleted: true } })).toContain('shared')
})

it('asks a household again whose restore was taken back and returns, and nobody whose diaries have stayed', () => {
  const notes = { 'dar-adarave-daily-notes': { '2026-03-10:ann': { text: 'Sun' }, '2026-03-10:bo': { text: 'Rain' } } }
  const questionAfter = (own: object) => {
    const stored = json({ 'tolvane-multi-user-config': { question: 'shared' }, ...own })
    return textsAsBefore(json(notes), stored, { madeAt: now, now })['tolvane-multi-user-config']
  }
  expect(questionAfter({})).toContain('restored')
  // Copy and store both hold two writers, so neither branch in `besides` touches the config.
  expect(questionAfter(notes)).toBeUndefined()
})

it('where nobody shares the plans, gives nobody to know of anything: all is as it was', () => {
  const own = { id: 'own', title: 'Swim', lastModified: earlier }
  const copy = json({
    'dar-adarave-tasks': [own],
    'dar-adarave-areas': [{ id: 'home', name: 'Home', updatedAt: earlier }],
    'dar-adarave-deleted-task-ids': { before: earlier },
    'dar-adarave-habits-enabled': false,
  })
  const since = '2026-03-11T08:00:00.000Z'
  const stored = json({
    'dar-adarave-tasks': [
      { ...own, title: 'Row', lastModified: since },
      { id: 'theirs', title: 'Dentist', lastModified: since },
    ],
    'dar-adarave-areas': [],
    'dar-adarave-deleted-task-ids': { before: earlier, 'theirs too': since },
    'dar-adarave-deleted-area-ids': { home: since, 'their area': since, 'long gone': earlier },
    'dar-adarave-daily-notes': { '2026-03-11': { text: 'Their day', lastModified: since } },
    'dar-adarave-habits-enabled': true,
    'dar-adarave-habits-enabled-updated-at': since,
  })
  // Lies between `earlier` and `since`, so it parts the dates to keep from those to drop: "long
  // gone" stays, while "home" and "their area" go.
  const madeAt = new Date('2026-03-10T20:00:00.000Z')
  // The copy's texts are compared as whole strings, so a task with a new stamp would fail here.
  expect(textsAsBefore(copy, stored, { madeAt, now })).toMatchObject({
    ...copy,
    'dar-adarave-deleted-area-ids': JSON.stringify({ 'long gone': earlier }),
    'dar-adarave-daily-notes': '{}',
    'dar-adarave-habits-enabled-updated-at': null,
  })
})
