/*
 * Takes `restoreBackup` through whole restores, with a local store made of a plain object and a
 * planner that has only the parts it needs. `fillStorage` has to come first, as the restore reads
 * and writes the global `localStorage`. `openPlanner` holds the ledger and notes what was asked
 * and told. The tests then compare texts and ledger, because the two have to change together or
 * not at all.
 */
import { afterEach, expect, it, vi } from 'vitest'
import type { RuzaRecord, WriteTexts } from '../ruza'
import { isFileEncryptionOn } from '../sync'
import { restoreBackup } from './restoreBackup'

const tasksKey = 'dar-adarave-tasks'
const own = '[{"id":"own","title":"Own"}]'
/**
 * The old date matters: a record that was stamped during the restore can be told from one that
 * kept its time.
 */
const done = (id: string) => ({ id, updatedAt: '2026-03-01T08:00:00.000Z' }) as RuzaRecord
const data = {
  tasks: [{ id: 'a', title: 'Tea' }],
  habits: [{ id: 'walk', name: 'Walk' }],
  ruzaRecords: [done('theirs')],
}
const backup = { version: 1, data }

/** A local store that refuses some texts. */
function fillStorage(refuses: (text: string) => boolean = () => false) {
  const texts: Record<string, string> = { [tasksKey]: own }
  const methods = {
    getItem: (key: string) => texts[key] ?? null,
    setItem(key: string, text: string) {
      // The kind of error that a browser throws when its store is full.
      if (refuses(text)) throw new DOMException('Full', 'QuotaExceededError')
      texts[key] = text
    },
    removeItem: (key: string) => delete texts[key],
  }
  // Properties defined in this way are not enumerable, so listing or comparing `texts` shows the
  // stored entries alone, without the methods.
  for (const [name, value] of Object.entries(methods)) Object.defineProperty(texts, name, { value })
  vi.stubGlobal('localStorage', texts)
  return texts
}

afterEach(() => void vi.unstubAllGlobals())

function openPlanner() {
  let ledger = [done('own')]
  const notices: string[] = []
  const asked: number[] = []
  return {
    notices,
    asked,
    ledgerIds: () => ledger.map(({ id }) => id),
    changedAt: () => ledger[0]?.updatedAt ?? '',
    parts: {
      reloadRuza: async () => ({ loaded: true, error: null }),
      readRuzaWorkingSet: () => ledger,
      // The ledger follows the texts: the records are taken only if `write` answers true, so a
      // failed write leaves the old ones.
      async restoreRuza(records: RuzaRecord[], write: WriteTexts) {
        const value = write({})
        if (value) ledger = records
        return { ok: true as const, value }
      },
      mayLeaveOut: async (count: number) => {
        asked.push(count)
        return false
      },
      // The error ends here as a notice and doesn't reach `restoreBackup`, which learns of it
      // because its step never got to the end and then answers false.
      reloadLocal(step: () => void, failureText: (error: unknown) => string) {
        try {
          step()
        } catch (error) {
          notices.push(failureText(error))
        }
      },
      emptyText: 'empty',
      failureText: (error: unknown) => (error as Error).name,
    },
  }
}

it('restores the ledger and the lists, and keeps a copy of what was there', async () => {
  const texts = fillStorage()
  const { parts, ledgerIds } = openPlanner()
  expect(await restoreBackup(backup, 'file', parts)).toBe(true)
  expect(ledgerIds()).toEqual(['theirs'])
  expect(texts[tasksKey]).toContain('Tea')
  expect(texts['hush-before-import']).toContain('Own')
})

// Each row adds traces of sharing to the store. A mere setting or a file that was only read is not
// enough; something must have been exchanged, or taken by a sync.
it.each([
  ['nobody', {}, false],
  ['a household', { 'tolvane-vault-config': '{"enabled":true}', 'tolvane-vault-db-sync-hwm': '0' }, true],
  ['a household that it has yet to meet', { 'tolvane-vault-config': '{"enabled":true}' }, false],
  ['a file that others have written', { 'dar-adarave-cloud-sync-last-synced': '2026-03-01T08:00:00.000Z' }, true],
  ['a file that was only read', { 'tolvane-shared-file': '{"heldAt":null,"isEncrypted":false}' }, false],
  ['nobody any more, after others have deleted plans', { 'tolvane-taken-by-sync': '{}' }, true],
])('dates what comes back anew only where it is shared: with %s', async (_, known, isShared) => {
  const texts = Object.assign(fillStorage(), known)
  const { parts, changedAt } = openPlanner()
  // ISO times in UTC sort as text, so `>=` tells whether a stamp was set during the restore. The
  // task in the backup has no `lastModified`; where nothing is shared it stays undefined, and the
  // comparison is false.
  const begunAt = new Date().toISOString()
  expect(await restoreBackup(backup, 'file', parts)).toBe(true)
  const [task] = JSON.parse(texts[tasksKey] ?? '')
  expect([changedAt() >= begunAt, task.lastModified >= begunAt]).toEqual([isShared, isShared])
})

it('changes nothing when the store is full', async () => {
  // Only the text of the habits is refused, so other texts may have been written by the time it
  // fails.
  const texts = fillStorage(text => text.includes('walk'))
  const { parts, ledgerIds, notices } = openPlanner()
  expect(await restoreBackup(backup, 'file', parts)).toBe(false)
  expect(notices).toEqual(['QuotaExceededError'])
  expect(ledgerIds()).toEqual(['own'])
  // The whole store is compared: neither a restored list nor the copy in `hush-before-import` may
  // be left behind.
  expect(texts).toEqual({ [tasksKey]: own, 'dar-adarave-last-write': expect.anything() })
})

it('refuses an empty backup from the history, and a broken one, before anything changes', async () => {
  const texts = fillStorage()
  const { parts, ledgerIds } = openPlanner()
  const empty = { version: 1, data: { tasks: [], ruzaRecords: [] } }
  // The planner has one task and the backup none, which the history may not bring about. From a
  // file the same document is accepted further down, as a choice of the user.
  await expect(restoreBackup(empty, 'local', parts)).rejects.toThrow('empty')
  await expect(restoreBackup({ version: 1, data: { tasks: 1 } }, 'file', parts)).rejects.toThrow('Invalid backup')
  expect([texts[tasksKey], ledgerIds()]).toEqual([own, ['own']])
  expect(await restoreBackup(empty, 'file', parts)).toBe(true)
  // An empty `ruzaRecords` is still a ledger and replaces the own one. Only a missing or null
  // member would leave it alone.
  expect([texts[tasksKey], ledgerIds()]).toEqual(['[]', []])
})

it('refuses the file of another program, and asks before it leaves out some records', async () => {
  const texts = fillStorage()
  const { parts, asked } = openPlanner()
  const foreign = { uuid: 'a', name: 'Buy milk' }
  // The first and the last lose their only task and have nothing else to show; the second has no
  // member that is known, and `users` alone doesn't count as one.
  for (const data of [
    { tasks: [foreign] },
    { todos: [foreign] },
    { users: [{ id: 'ann', name: 'Ann' }] },
    { tasks: [foreign], habits: [], syncUrl: '' },
  ]) {
    await expect(restoreBackup({ version: '7.2', data }, 'file', parts)).rejects.toThrow('Invalid backup')
  }
  // One task and one goal can't be shown, which makes the 2 in the question. The goal `sail` is
  // what keeps the document from being refused outright.
  const partly = { version: 1, data: { tasks: [foreign], goals: [{ id: 'sail', title: 'Sail' }, foreign], habits: [] } }
  expect(await restoreBackup(partly, 'file', parts)).toBe(false)
  expect([asked, texts[tasksKey]]).toEqual([[2], own])

  expect(await restoreBackup(partly, 'file', { ...parts, mayLeaveOut: async () => true })).toBe(true)
  // No task could be shown, so the list was dropped and the planner keeps its own. The habits were
  // empty from the start, which is a valid list and is written.
  expect(texts[tasksKey]).toBe(own)
  expect(texts['dar-adarave-goals']).toContain('Sail')
  expect(texts['dar-adarave-habits']).toBe('[]')
})

it('lets no backup that names another server end the encryption', async () => {
  const texts = fillStorage()
  texts['dar-adarave-cloud-sync-config'] = JSON.stringify({ enabled: true, nextcloudUrl: 'https://own.example' })
  texts['dar-adarave-cloud-sync-last-synced'] = new Date().toISOString()
  // The shared file is known to be encrypted, while neither the stored settings nor those in the
  // backup say so.
  texts['tolvane-shared-file'] = JSON.stringify({ isEncrypted: true })
  const cloudSyncConfig = { enabled: true, nextcloudUrl: 'https://other.example' }
  const { parts } = openPlanner()
  expect(await restoreBackup({ version: 1, data: { ...data, cloudSyncConfig } }, 'file', parts)).toBe(true)
  // The address from the backup is taken over all the same; it is only the encryption that must
  // outlast the change.
  expect(texts['dar-adarave-cloud-sync-config']).toContain('other.example')
  expect(isFileEncryptionOn()).toBe(true)
})
