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
import { addWaiting, readWaiting, withWaiting } from './waiting'

const date = '2026-03-04'
const path = `${date}.md`
const files = memoryVault()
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

it('keeps what another device has typed into a day, whatever the vault says', async () => {
  files.save(path, 'milk\nbought in the vault')
  localStorage.setItem('dar-adarave-obsidian-config', '{"enabled":true}')
  let present: DailyNotes = {}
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
  act(() => hook.result.current.setObsidianConfig({ enabled: true }))
  show(fromSync(note('milk')))
  show(fromSync(note('milk\nfrom the phone')))

  const text = await act(() => hook.result.current.loadFreshDailyNote(date))
  expect(text?.split('\n').filter(Boolean)).toEqual(['milk', 'bought in the vault', 'from the phone'])
  expect(present[date]?.text).toBe(text)
  await vi.waitFor(() => expect(files.read(path)).toBe(text))
  // Told once: from now on, the vault may take it away.
  expect(localStorage.getItem('tolvane-vault-unseen-notes')).toBeNull()
})

it('takes no line from the vault because a restored note lacks it', () => {
  localStorage.setItem('dar-adarave-obsidian-config', '{"enabled":true}')
  noteUnseen(observedStore, note('milk\nlater'), note('milk\nearlier'))
  tellUnseen(observedStore, date, origin => {
    const operation = { type: 'daily_note_write', date, content: 'milk\nearlier', origin } as const
    addWaiting(observedStore, operation, new Date())
  })
  const text = withWaiting(readWaiting(observedStore), { date }, 'milk\nlater')
  expect(text?.split('\n').filter(Boolean)).toEqual(['milk', 'later', 'earlier'])
})

it('writes into no vault after its planner has gone', async () => {
  files.save(path, 'milk')
  const planner = () => ({ config: null }) as unknown as ReturnType<Parameters<typeof openVault>[0]['planner']>
  const vault = openVault({ planner, showAccess() {}, showFailure() {}, showNotes() {} })
  await vault.pick()
  vault.end()
  vault.write({ type: 'daily_note_write', date, content: 'of somebody else', origin: '' })
  await vault.sync()
  expect([files.read(path), readWaiting(observedStore)]).toEqual([
    'milk',
    [expect.objectContaining({ content: 'of somebody else' })],
  ])
})
