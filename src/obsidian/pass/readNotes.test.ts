// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { PhoneVault } from '../../platform/bridges'
import { memoryVault } from '../access/memoryVault.fixture'
import { readNotes } from './readNotes'

/**
 * No zone is given, so this is local time, and the 90 days counted back from its local date begin
 * on 2025-12-10.
 */
const now = new Date('2026-03-10T09:00:00')
/**
 * With no marks from an earlier reading, each note that can be read counts as changed and comes
 * with its text.
 */
const nothing = new Map<string, string>()
const byDate = (notes: { date: string; text: string | null }[]) =>
  Object.fromEntries(notes.map(({ date, text }) => [date, text]))

beforeEach(() => {
  vi.useFakeTimers({ now })
})
// The phone tests put their bridge on the global object, where the next test would find it.
afterEach(() => {
  vi.useRealTimers()
  globalThis.TolvaneObsidian = undefined
  globalThis.__obsidianDispatch = undefined
})

it('reads the notes of 90 days, whatever stands beside them', async () => {
  const { root } = memoryVault({
    'Daily/2026-03-10.md': '\uFEFFtoday',
    'Daily/2025-12-10.md': 'the oldest',
    'Daily/2025-12-09.md': 'too old',
    'Daily/2026-3-4.md': 'another name',
    'Daily/40-13-2026.md': 'no day',
    'Daily/Archive/2026-03-01.md': 'elsewhere',
    '2026-03-02.md': 'elsewhere',
  })
  const { notes, scan } = await readNotes({ access: root, settings: { dailyNotesPath: 'Daily' } }, nothing, now)
  // The cutoff day itself still counts, one day earlier does not, and the byte order mark is gone
  // from the text.
  expect(byDate(notes)).toEqual({ '2026-03-10': 'today', '2025-12-10': 'the oldest' })
  expect(scan.sort()).toEqual(['2025-12-10', '2026-03-10'])
})

it('reads other names of files, and of two for one day the one that it would write', async () => {
  // A file counts only if the pattern, applied to its date, gives back its very name: 4 March
  // makes "04.03.2026.md", so "4.3.2026.md" is left out.
  const { root } = memoryVault({ '04.03.2026.md': 'a', '4.3.2026.md': 'b', '40.13.2026.md': 'c', 'Notes.md': 'd' })
  const settings = { dailyNotePattern: 'dd.MM.yyyy' }
  expect(byDate((await readNotes({ access: root, settings }, nothing, now)).notes)).toEqual({ '2026-03-04': 'a' })
})

it('reads no note twice that has not changed, and makes no folder', async () => {
  const vault = memoryVault({ '2026-03-09.md': 'a', '2026-03-10.md': 'b' })
  const open = { access: vault.root, settings: {} }
  const { marks } = await readNotes(open, nothing, now)
  // The new text is as long as the old one, so of the mark's two parts, time and size, only the
  // time can differ.
  vault.save('2026-03-10.md', 'c')
  const next = await readNotes(open, marks, now)
  expect([byDate(next.notes), next.scan.length]).toEqual([{ '2026-03-10': 'c' }, 2])
  expect((await readNotes({ ...open, settings: { dailyNotesPath: 'New' } }, marks, now)).scan).toEqual([])
  expect([...vault.notes.keys()]).toHaveLength(2)
})

it('goes on when a note can’t be read, and names it', async () => {
  const vault = memoryVault({ '2026-03-09.md': 'broken \uFFFD', '2026-03-10.md': 'b' })
  const { notes, scan, failures } = await readNotes({ access: vault.root, settings: {} }, nothing, now)
  // The unreadable note stays in the scan, so it isn't taken for a deleted one, and it gets no
  // mark, so the next reading tries it again.
  expect([byDate(notes), scan.length, [...failures.keys()]]).toEqual([{ '2026-03-10': 'b' }, 2, ['2026-03-09']])
})

/**
 * Puts the bridge in place before the reading starts, and hands back the promise unawaited, so
 * that a test can move the clock meanwhile.
 */
const phone = (bridge: Partial<PhoneVault>) => {
  globalThis.TolvaneObsidian = bridge
  return readNotes({ access: 'native', settings: { dailyNotesPath: 'Daily' } }, nothing, now)
}
const [today, odd] = [
  { date: '2026-03-10', text: 'a', lastModified: '2026-03-10T07:00:00.000Z' },
  { date: 'x', text: '' },
]

it('gives up on a phone that never answers, and takes no later answer', async () => {
  let id = ''
  const reading = phone({
    getAllDailyNotesAsync(folder, since, callbackId) {
      expect([folder, since]).toEqual(['Daily', '2025-12-10'])
      expect(callbackId).toMatch(/^[0-9a-z]{16}$/)
      id = callbackId
    },
  })
  // The expectation is attached before the clock moves; otherwise the promise would reject with
  // nobody listening.
  const failure = expect(reading).rejects.toThrow('Daily-note scan timed out after 30s')
  await vi.advanceTimersByTimeAsync(30_000)
  await failure
  // By now the callback has been taken away, so this answer finds no one and leaves nothing
  // behind.
  globalThis.__obsidianDispatch?.(id, JSON.stringify([today]))
  expect(globalThis.__obsidianCbs).toEqual({})
})

// The first bridge answers inside the very call that asks, so the callback has to be registered
// before that call.
it.each<[what: string, bridge: Partial<PhoneVault>]>([
  [
    'later',
    { getAllDailyNotesAsync: (_, __, id) => globalThis.__obsidianDispatch?.(id, JSON.stringify([today, odd])) },
  ],
  ['at once', { getAllDailyNotes: () => JSON.stringify([today, odd]) }],
  [
    'note by note',
    {
      // The note of 9 March is listed but gives null, which makes it a failure; "Ideas" is no date
      // and is passed over.
      listNotes: () => '["Daily/2026-03-10.md", "Daily/2026-03-09.md", "Daily/Ideas.md"]',
      getDailyNote: date => (date === today.date ? 'a' : null),
    },
  ],
])('reads the notes of a phone that answers %s', async (_, bridge) => {
  const { notes, failures } = await phone(bridge)
  expect(byDate(notes)).toEqual({ '2026-03-10': 'a' })
  expect([...failures.keys()]).toEqual(bridge.listNotes ? ['2026-03-09'] : [])
})

// Here the whole reading rejects, unlike a single unreadable note, which only lands among the
// failures.
it.each<[message: string, bridge: Partial<PhoneVault>]>([
  ['no access', { getAllDailyNotesAsync: (_, __, id) => globalThis.__obsidianDispatch?.(id, null, 'no access') }],
  ['Failed to parse daily notes', { getAllDailyNotesAsync: (_, __, id) => globalThis.__obsidianDispatch?.(id, '[') }],
  ['Failed to read daily notes', { getAllDailyNotes: () => '[' }],
  ['locked', { getAllDailyNotes: () => '{"error":"locked"}' }],
  ['missing required methods', { getNote: () => null }],
])('says why a phone has no notes: %s', async (message, bridge) => {
  await expect(phone(bridge)).rejects.toThrow(message)
})
