// @vitest-environment happy-dom
import { act, cleanup, renderHook } from '@testing-library/react'
import { afterEach, expect, it, vi } from 'vitest'
import { fromSync } from '../core'
import { observedStore } from '../platform/localStore'
import type { DailyNotes } from '../tasks'
import { memoryVault } from './access/memoryVault.fixture'
import { noteUnseen, tellUnseen } from './unseenNotes'
import { useObsidian } from './useObsidian'
import { openVault } from './vault'
import { withWaiting } from './waiting'
import { addWaiting, readWaiting } from './waitingList'

const date = '2026-03-04'
const path = `${date}.md`
/**
 * One vault for all tests: `afterEach` clears storage but not these files, so a test that reads
 * the note saves its own text first.
 */
const files = memoryVault()
// Vitest lifts this call above the imports. The factory may still name `files`, because it is read
// only when one of the functions runs.
vi.mock('./access/vaultAccess', () => ({
  checkVaultAccess: async () => 'ok',
  pickVaultFolder: async () => files.root,
  restoreVaultAccess: async () => files.root,
}))

afterEach(() => {
  cleanup()
  localStorage.clear()
})

const note = (text: string): DailyNotes => ({ [date]: { text, lastModified: '2026-03-04T08:00:00.000Z' } })

/** The planner of somebody who has a vault, or is about to choose one. */
function openPlanner(present: DailyNotes, isConnected = true) {
  if (isConnected) localStorage.setItem('dar-adarave-obsidian-config', '{"enabled":true}')
  // Changes `present` at once but renders nothing: the hook gets new notes as props only through
  // `show`, while `now()` already answers with them.
  const setDailyNotes = Object.assign(
    (next: (notes: DailyNotes) => DailyNotes) => {
      present = next(present)
    },
    { now: () => present },
  )
  const lists = { tasks: [], unscheduledTasks: [], recurringTasks: [], recycleBin: [], goals: [], projects: [] }
  const hook = renderHook(
    ({ dailyNotes, dataLoaded }) =>
      useObsidian({
        ...lists,
        ...{ dailyNotes, dataLoaded, setDailyNotes, t: (key: string) => key, listsNow: () => lists },
      } as unknown as Parameters<typeof useObsidian>[0]),
    { initialProps: { dailyNotes: present, dataLoaded: false } },
  )
  const show = (notes: DailyNotes) => {
    present = notes
    act(() => hook.rerender({ dailyNotes: notes, dataLoaded: true }))
  }
  if (isConnected) act(() => hook.result.current.setObsidianConfig({ enabled: true }))
  show(fromSync({ ...present }))
  return {
    show,
    planner: () => hook.result.current,
    openDay: () => act(() => hook.result.current.loadFreshDailyNote(date)),
    text: () => present[date]?.text,
  }
}

/**
 * Drops empty lines, so that the tests compare which lines there are and their order, not the
 * blank lines between merged parts.
 */
const linesOf = (text: string | null | undefined) => text?.split('\n').filter(Boolean)

// Both sides grew from 'milk': the vault's file gained one line and the phone's text another. The
// expected text has the common line once, then the vault's, then the phone's.
it('keeps what another device has typed into a day, whatever the vault says', async () => {
  files.save(path, 'milk\nbought in the vault')
  const day = openPlanner(note('milk'))
  noteUnseen(observedStore, note('milk'), note('milk\nfrom the phone'))
  day.show(fromSync(note('milk\nfrom the phone')))

  const text = await day.openDay()
  expect(linesOf(text)).toEqual(['milk', 'bought in the vault', 'from the phone'])
  expect(day.text()).toBe(text)
  // The day's text may be there before the file is written, so the file is polled until it holds
  // the same.
  await vi.waitFor(() => expect(files.read(path)).toBe(text))
  // Told once: from now on, the vault may take it away.
  expect(localStorage.getItem('tolvane-vault-unseen-notes')).toBeNull()
})

// The text is there before a vault is chosen and shares no line with the vault's file, so both
// have to survive whole.
it('keeps what was written before there was a vault', async () => {
  files.save(path, 'template')
  const day = openPlanner(note('written in the planner'), false)
  await act(() => day.planner().chooseVault())
  expect(linesOf(await day.openDay())).toEqual(['template', 'written in the planner'])
})

// Nothing is awaited here, so the record must have been stored by the time `show` returns. It
// holds the whole new text and the text it started from, by which 'bread' can be told as the added
// line.
it('keeps the last typing before a reload, which leaves no time to fetch anything', () => {
  openPlanner(note('milk')).show(note('milk\nbread'))
  expect(readWaiting(observedStore)).toMatchObject([{ date, content: 'milk\nbread', origin: 'milk' }])
})

it('tells when there is no room for what the vault lacks, and keeps it on the screen', async () => {
  files.save(path, 'template')
  const day = openPlanner({})
  const setItem = () => {
    throw new Error('full')
  }
  vi.stubGlobal('localStorage', { getItem: () => null, removeItem() {}, setItem })
  day.show(note('typed'))
  // The entries are evaluated in order: the error is read before the day is opened, the text on
  // the screen after it.
  expect([day.planner().obsidianSyncError, await day.openDay(), day.text()]).toEqual(['full', null, 'typed'])
  vi.unstubAllGlobals()
  // Storage refused everything meanwhile, so 'typed' can come only from the planner's own state.
  expect(linesOf(await day.openDay())).toEqual(['template', 'typed'])
})

it('brings back no line that another window or the vault has already seen', async () => {
  files.save(path, '- [x] Water')
  const day = openPlanner({})
  const read = { [date]: { text: '- [ ] Water\n- [ ] Call', fromObsidian: true } }
  noteUnseen(observedStore, {}, read)
  day.show(fromSync(read))
  day.show(fromSync(note('- [ ] Water\n- [ ] Call\n- [ ] Typed in the other window')))
  expect(await day.openDay()).toBe('- [x] Water')
})

it('takes no line from the vault because a restored note lacks it', () => {
  localStorage.setItem('dar-adarave-obsidian-config', '{"enabled":true}')
  noteUnseen(observedStore, note('milk\nlater'), note('milk\nearlier'))
  tellUnseen(observedStore, date, origin => {
    const operation = { type: 'daily_note_write', date, content: 'milk\nearlier', origin } as const
    addWaiting(observedStore, operation, new Date())
    return true
  })
  // The vault's 'later' is missing from the restored text and still stays, while 'earlier' is
  // added.
  const text = withWaiting(readWaiting(observedStore), { date }, 'milk\nlater')
  expect(text?.split('\n').filter(Boolean)).toEqual(['milk', 'later', 'earlier'])
})

it('writes into no vault after its planner has gone', async () => {
  files.save(path, 'milk')
  const planner = () => ({ config: null }) as unknown as ReturnType<Parameters<typeof openVault>[0]['planner']>
  const vault = openVault({ planner, showAccess() {}, showFailure() {}, showNotes() {} })
  await vault.pick()
  // `end` drops the vault's access, so the write below is only stored: `sync` finds nowhere to
  // deliver it, and the record goes on waiting.
  vault.end()
  vault.write({ type: 'daily_note_write', date, content: 'of somebody else', origin: '' })
  await vault.sync()
  expect([files.read(path), readWaiting(observedStore)]).toEqual([
    'milk',
    [expect.objectContaining({ content: 'of somebody else' })],
  ])
})
