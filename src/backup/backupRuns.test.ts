/*
 * Tests isDue and the runs from createBackupRuns against a clock, a config and faults that the
 * tests set by hand. openWindow builds one window's runs: the last times, the lock and the list of
 * saved backups are shared between windows, while `shown` belongs to one window. That way two
 * windows can compete for the same backup within one test. beforeEach sets all the shared
 * variables anew, so a test may change them freely.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { webdavRefusal } from '../sync'
import { type AutoBackupConfig, autoBackupDefaults, type BackupPlace } from './backupConfig'
import { type BackupState, createBackupRuns } from './backupRuns'
import { isDue } from './schedule'

const hour = 3_600_000
const forbidden = { status: 403, statusText: '', ok: false, etag: null, text: '' }
let now: number
let config: AutoBackupConfig
/** What the windows of this device share. */
let last: Partial<Record<BackupPlace, string>>
let isLocked: Promise<unknown>
let saved: string[]
let fault: () => unknown
let pruneFault: () => unknown

beforeEach(() => {
  // Months count from zero: this is 8:00 UTC on 1 March 2026.
  now = Date.UTC(2026, 2, 1, 8)
  config = {
    ...autoBackupDefaults,
    local: { enabled: true, frequency: 'daily' },
    remote: { enabled: true, frequency: 'hourly', provider: 'webdav' },
  }
  last = {}
  isLocked = Promise.resolve()
  saved = []
  fault = pruneFault = () => {}
  vi.spyOn(console, 'error').mockReturnValue()
})

function openWindow() {
  const shown = { local: {} as Partial<BackupState>, remote: {} as Partial<BackupState> }
  const sideOf = (place: BackupPlace) => ({
    isSetUp: () => true,
    async save() {
      fault()
      saved.push(place)
      // Being async, it turns a throw from pruneFault into a rejected promise, which backUp
      // catches apart from a failed save.
      return async () => pruneFault()
    },
    readLast: () => last[place] ?? null,
    writeLast(time: string) {
      last[place] = time
    },
    show: (change: Partial<BackupState>) => void Object.assign(shown[place], change),
  })
  const runs = createBackupRuns({
    config: () => config,
    local: sideOf('local'),
    remote: sideOf('remote'),
    reasonOf: error => (error as Error).message,
    // A chain of promises serves as the lock: work starts when the turn before it has ended. The
    // name is ignored, so local and remote runs queue behind each other, too.
    underLock: (_, work) => {
      const turn = isLocked.then(work)
      isLocked = turn
      return turn
    },
    // The return to 'idle' never happens here, so a finished run can still be seen as 'success'.
    runAfter: () => {},
    now: () => new Date(now),
  })
  return { ...runs, shown }
}

it.each([
  [null, 'daily', true],
  ['no time', 'daily', true],
  ['2026-02-28T07:00:00Z', 'daily', true],
  ['2026-02-28T09:00:00Z', 'daily', false],
  ['2026-03-02T08:00:00Z', 'daily', true],
  [null, 'yearly', false],
] as const)('after a run at %s, a %s one is due: %s', (lastRun, frequency, due) => {
  expect(isDue(lastRun, frequency as 'daily', new Date(now))).toBe(due)
})

it('makes each backup once when it is due, in whichever window', async () => {
  const windows = [openWindow(), openWindow()]
  // Both windows find the same backups due. The second gets its turn after the first has written
  // the last time, asks again under the lock and saves nothing.
  const lookAll = () => Promise.all(windows.map(window => window.runDue()))
  await lookAll()
  expect(saved.sort()).toEqual(['local', 'remote'])
  // After 23 hours only the hourly remote backup is due again; one more hour completes the 24 for
  // the daily local one.
  now += 23 * hour
  await lookAll()
  expect(saved).toEqual(['local', 'remote', 'remote'])
  now += hour
  await lookAll()
  expect(saved.sort()).toEqual(['local', 'local', 'remote', 'remote', 'remote'])
})

it('counts a backup that stands, also when the outdated ones can not be deleted', async () => {
  const window = openWindow()
  pruneFault = () => {
    throw webdavRefusal('Delete', forbidden)
  }
  // The last time is written before the outdated backups are deleted. So runDue no longer finds
  // the remote one due, although deleting failed, and adds just the local one.
  await window.run('remote', 'hourly')
  await window.runDue()
  expect(saved).toEqual(['remote', 'local'])
  expect(window.shown.remote).toMatchObject({ status: 'success', lastBackup: '2026-03-01T08:00:00.000Z' })
})

it('tells why a backup has failed, and does not send a refused password every minute', async () => {
  config.local.enabled = false
  const window = openWindow()
  const attempt = vi.fn(() => {
    throw webdavRefusal('Upload', { ...forbidden, status: 401 })
  })
  fault = attempt
  // Thirty looks, a minute apart, with the same config object throughout: only the wait noted
  // after the 401 decides whether the server is asked again.
  for (let minutes = 0; minutes < 30; minutes++) {
    await window.runDue()
    now += 60_000
  }
  expect(attempt).toHaveBeenCalledTimes(1)
  expect(window.shown.remote).toEqual({ status: 'error', error: 'Upload failed: 401' })

  // Each letter counts at once, but a server is asked only when its address stays.
  fault = () => {}
  // A new remote object lifts the wait, as it is not the one that failed, but it also differs from
  // the one last seen. So the looks after 'righ' and 'right' only take note of it, and the third,
  // which finds nothing changed, makes the backup.
  config = { ...config, remote: { ...config.remote, appPassword: 'righ' } }
  await window.runDue()
  config = { ...config, remote: { ...config.remote, appPassword: 'right' } }
  await window.runDue()
  expect(saved).toEqual([])
  await window.runDue()
  expect(saved).toEqual(['remote'])
  expect(window.shown.remote).toMatchObject({ status: 'success', error: null })
})
