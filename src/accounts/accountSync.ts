import type { StoreChange } from '../platform/localStore'
import { writeTogether } from '../platform/textStore'
import { accountErrorText } from './accountErrors'
import { hasContent, payloadHash, samePayload, takeRow } from './accountPayload'
import { type AccountRow, checkRow, readRow } from './accountRow'
import { type ConflictChoice, createConflictResolution } from './conflictResolution'
import { decideHydration, firstPayload, isForeign } from './hydration'
import { createLocalData } from './localData'
import type { SyncedPayload } from './syncedKeys'
import { idleSyncView, type SyncParts } from './syncParts'
import {
  emptiedAccount,
  guestKey,
  hasUnsyncedWork,
  isStateKey,
  ownerTexts,
  readOwner,
  readSyncState,
  recordLocalChange,
  rememberUpload,
  stateOf,
  writeSyncState,
} from './syncState'
import { createUpload, UnsendableData } from './upload'

// Keeps this device's planner and its account's one row in step. Several windows share the stored data: whatever must
// hold for all of them stands in the store, is read again right before it is written, and changes under one lock.

const pushDelayMs = 900
const firstPushDelayMs = 500
const retryDelayMs = 5_000
const pullEveryMs = 20_000

export type AccountSync = ReturnType<typeof createAccountSync>

export function createAccountSync(parts: SyncParts) {
  const { rows, store, show } = parts
  const local = createLocalData(parts)
  /** The signed-in account that this window works for. */
  let account: string | null = null
  let hydrated = false
  let conflict: AccountRow | null = null
  let lastTurn = Promise.resolve()
  let cancelPush = () => {}
  let cancelPull = () => {}

  const mayWork = (userId: string) =>
    account === userId && hydrated && readOwner(store) === userId && !parts.isResetInProgress()
  const upload = createUpload(parts, local, mayWork)
  const resolve = createConflictResolution(parts, local, mayWork)

  function inTurn(work: () => Promise<void>): Promise<void> {
    const turn = lastTurn.then(() => parts.underLock(work))
    lastTurn = turn.catch(() => {})
    return turn
  }

  function schedulePush(ms: number): void {
    cancelPush()
    cancelPush = parts.later(push, ms)
  }

  function schedulePull(): void {
    cancelPull()
    cancelPull = parts.later(pull, pullEveryMs)
  }

  /** Shows where things stand, and goes on with what is left to send. */
  function settleDown(userId: string, nextPushMs = retryDelayMs): void {
    if (!mayWork(userId)) return
    const { dirty } = stateOf(store, userId)
    show({ conflict, syncStatus: conflict ? '有同步冲突' : dirty ? '等待同步…' : '已同步' })
    if (dirty && !conflict) schedulePush(nextPushMs)
  }

  // Signing in and out

  async function open(userId: string): Promise<void> {
    close()
    account = userId
    show({ syncStatus: '读取云端资料…' })
    try {
      await inTurn(() => hydrate(userId))
    } catch (error) {
      if (account !== userId) return
      show({ message: `暂时无法读取云端资料：${accountErrorText(error)}`, syncStatus: '同步失败' })
    }
  }

  function close(): void {
    account = null
    hydrated = false
    conflict = null
    cancelPush()
    cancelPull()
    show(idleSyncView)
  }

  /** Plans made as a guest on an account's device wait there for its next sign-in. */
  function openAsGuest(): void {
    store.write(guestKey, 'true')
    local.beginAfresh()
    show({ guest: true })
  }

  async function insertRow(userId: string): Promise<AccountRow> {
    const owner = readOwner(store)
    const payload = firstPayload(owner, userId, local.snapshot())
    const hash = await payloadHash(payload)
    if (account === userId && !isForeign(owner, userId)) rememberUpload(store, userId, hash)
    const row = await rows.insert(userId, payload)
    return row ? checkRow(row) : readRow(rows, userId)
  }

  async function hydrate(userId: string): Promise<void> {
    const found = await rows.read(userId)
    const row = found ? await checkRow(found) : await insertRow(userId)
    if (account !== userId) return
    local.remount(() => {
      const device = { owner: readOwner(store), state: readSyncState(store), snapshot: local.snapshot() }
      const { state, taken, clearsOther, isConflict } = decideHydration(device, userId, row, local.today())
      if (clearsOther && hasContent(device.snapshot)) local.exportLocalBackup()
      local.replace(taken ?? device.snapshot, state, { ...(clearsOther && emptiedAccount), ...ownerTexts(userId) })
      if (isConflict) conflict = row
    })
    hydrated = true
    show({ hydrated, guest: false })
    settleDown(userId, firstPushDelayMs)
    schedulePull()
  }

  /**
   * Ends the session and leaves nothing of the account on the device. Unsynced work is saved as a file first, if the
   * user agrees; else they stay, and the answer is false.
   */
  async function signOut(agrees: () => Promise<boolean>, endSession: () => Promise<void>): Promise<boolean> {
    const userId = account
    let saved: SyncedPayload | null = null
    if (userId && hasUnsyncedWork(store, userId)) {
      if (!(await agrees())) return false
      local.exportLocalBackup()
      saved = local.snapshot()
    }
    await endSession()
    close()
    store.remove(guestKey)
    show({ guest: false })
    if (userId && readOwner(store) === userId) {
      local.remount(() => {
        const isSaved = saved && samePayload(saved, local.snapshot())
        if (hasUnsyncedWork(store, userId) && !isSaved) local.exportLocalBackup()
        writeTogether(store, emptiedAccount)
      })
    }
    return true
  }

  // Sending

  async function push(): Promise<void> {
    cancelPush()
    const userId = account
    if (userId) await inTurn(() => pushNow(userId))
  }

  async function pushNow(userId: string): Promise<void> {
    if (!mayWork(userId) || conflict) return
    if (stateOf(store, userId).dirty) {
      show({ syncStatus: '同步中…', message: '' })
      try {
        conflict = await upload(userId)
      } catch (error) {
        if (!mayWork(userId)) return
        if (error instanceof UnsendableData) {
          show({ syncStatus: '同步失败', message: error.message })
        } else {
          show({ syncStatus: parts.isOnline() ? '同步失败' : '离线 · 本机已保存' })
          schedulePush(retryDelayMs)
        }
        return
      }
    }
    settleDown(userId)
  }

  // Receiving

  async function pull(): Promise<void> {
    const userId = account
    if (!userId) return
    await inTurn(() => pullNow(userId))
    if (account === userId) schedulePull()
  }

  async function pullNow(userId: string): Promise<void> {
    if (!mayWork(userId) || conflict) return
    if (stateOf(store, userId).dirty) return pushNow(userId)
    try {
      if (await takeNewerRow(userId)) settleDown(userId)
      else show({ syncStatus: '云端有更新' })
    } catch {
      if (mayWork(userId)) show({ syncStatus: '同步失败' })
    }
  }

  /** False when a newer row has to wait for the user's hands. */
  async function takeNewerRow(userId: string): Promise<boolean> {
    const version = await rows.version(userId)
    if (!mayWork(userId) || !version || version === stateOf(store, userId).baseVersion) return true
    if (parts.isPageBusy()) return false
    const row = await readRow(rows, userId)
    const state = stateOf(store, userId)
    if (!mayWork(userId) || state.dirty) return true

    const own = local.snapshot()
    if (samePayload(takeRow(row.payload, own, local.today()), own)) {
      writeSyncState(store, { ...state, baseVersion: row.updated_at })
      return true
    }
    if (parts.isPageBusy()) return false
    local.remount(() => {
      // The last save may have come on the way out. Then the next push decides.
      const last = stateOf(store, userId)
      if (last.dirty || !mayWork(userId)) return
      const taken = takeRow(row.payload, local.snapshot(), local.today())
      local.replace(taken, { ...last, baseVersion: row.updated_at })
    })
    return true
  }

  // Conflicts

  async function resolveConflict(choice: ConflictChoice): Promise<void> {
    const userId = account
    if (!userId || !conflict) return
    show({ busy: true, message: '' })
    try {
      await inTurn(() => resolveNow(userId, choice))
    } catch (error) {
      show({ message: accountErrorText(error), syncStatus: '同步失败' })
    }
    show({ busy: false })
  }

  async function resolveNow(userId: string, choice: ConflictChoice): Promise<void> {
    if (!conflict || !mayWork(userId) || local.isReplacedElsewhere()) return
    conflict = await resolve(userId, conflict, choice)
    if (conflict) show({ message: '云端刚刚又更新了，请再确认一次。' })
    settleDown(userId)
  }

  // The planner and other windows

  function noteLocalChange(change: StoreChange): void {
    if (parts.isResetInProgress() || !recordLocalChange(store, change, parts.isLocalEditGuardActive())) return
    if (!account || !mayWork(account) || conflict) return
    show({ syncStatus: '等待同步…' })
    schedulePush(pushDelayMs)
  }

  function noteOtherWindow({ key }: Pick<StoreChange, 'key'>): void {
    if (!isStateKey(key) || !local.isReplacedElsewhere()) return
    conflict = null
    show({ conflict })
    parts.whenIdle(() => {
      if (!local.isReplacedElsewhere()) return
      local.remount(() => {})
      if (account) settleDown(account)
    })
  }

  /** Returns the function that ends it all. */
  function start(): () => void {
    local.beginAfresh()
    const ends = [
      parts.observeStore(noteLocalChange),
      parts.observeOtherWindows(noteOtherWindow),
      parts.refuseWritesWhile(local.isMountedForAnother),
      parts.onReturn(pull),
    ]
    return () => {
      close()
      for (const end of ends) end()
    }
  }

  const { exportLocalBackup, replaceStoredData } = local
  return { start, open, openAsGuest, close, signOut, push, pull, resolveConflict, exportLocalBackup, replaceStoredData }
}
