import type { StoreChange } from '../platform/localStore'
import { setAsideKey } from '../platform/setAside'
import { isFull, writeTogether } from '../platform/textStore'
import { beforeImportKey } from '../sync'
import { accountErrorText } from './accountErrors'
import { hasContent, payloadHash, samePayload, takeRow } from './accountPayload'
import { type AccountRow, checkRow, readRow } from './accountRow'
import { createAgreedState } from './agreedState'
import { readBeforeImport } from './beforeImport'
import { type ConflictChoice, createConflictResolution } from './conflictResolution'
import { decideHydration, firstPayload, isForeign } from './hydration'
import { handOver } from './keptTexts'
import { createLocalData, hasTexts } from './localData'
import type { SyncedPayload } from './syncedKeys'
import { idleSyncView, type SyncParts } from './syncParts'
import {
  emptiedAccount,
  goneOwner,
  guestKey,
  hasUnsyncedWork,
  isGuest,
  isStateKey,
  ownerTexts,
  readOwner,
  readSyncState,
  recordLocalChange,
  rememberUpload,
  stateOf,
} from './syncState'
import { createUpload, UnsendableData } from './upload'
import { watchReach } from './watchReach'

// Keeps this device's planner and its account's one row in step. Several windows share the stored data: whatever must
// hold for all of them stands in the store, is read again right before it is written, and changes under one lock.

const pushDelayMs = 900
const firstPushDelayMs = 500
const retryDelayMs = 5_000
const pullEveryMs = 20_000
/** A file that was just saved has to leave the page before that goes. */
const downloadMs = 1_000

export function createAccountSync(parts: SyncParts) {
  const { store, show } = parts
  const agreed = createAgreedState(watchReach(parts.rows, show), store, parts.database)
  const { rows } = agreed
  const local = createLocalData(parts)
  /** The signed-in account that this window works for. */
  let account: string | null = null
  let hydrated = false
  let conflict: AccountRow | null = null
  /** Of the stored data with which the row disagrees. */
  let conflictMark: string | undefined
  let lastTurn = Promise.resolve()
  let cancelPush = () => {}
  let cancelPull = () => {}

  const mayWork = (userId: string) =>
    account === userId && hydrated && readOwner(store) === userId && !parts.isResetInProgress()
  const { upload, settle } = createUpload(parts, local, agreed, mayWork)
  const resolve = createConflictResolution(rows, agreed, local, mayWork)
  let leave = () => {}

  const withSetAside = (keys: string[]) => keys.flatMap(key => [key, setAsideKey(key)])
  const endedKeys = parts.endings.flatMap(({ keys = [] }) => withSetAside(keys))
  const emptied = { ...emptiedAccount, ...Object.fromEntries(endedKeys.map(key => [key, null])) }

  const keptKeys = parts.endings.flatMap(({ kept = [] }) => withSetAside(kept))
  /** What goes with the owner beside the plans, and comes back with the next one. */
  const handedOver = (unsaved: Record<string, string>, from: string | null, to: string | null) =>
    handOver(key => unsaved[key] ?? store.read(key), keptKeys, from, to)

  const workUnderWay = () => parts.endings.flatMap(({ underWay }) => underWay?.() ?? [])

  /** Ends what no stored text holds of the account that has just been emptied. */
  function endRest(): void {
    parts.unsentTexts.clear()
    for (const { end } of parts.endings) end?.().catch(console.error)
  }

  function inTurn(work: () => Promise<void>): Promise<void> {
    const turn = lastTurn.then(() => parts.underLock(() => work().finally(() => account && agreed.keep(account))))
    lastTurn = turn.catch(() => {})
    return turn
  }

  function schedulePush(ms: number): void {
    cancelPush()
    cancelPush = parts.runAfter(push, ms)
  }

  function schedulePull(): void {
    cancelPull()
    cancelPull = parts.runAfter(pull, pullEveryMs)
  }

  /** Shows where things stand, and goes on with what is left to send. */
  function settleDown(userId: string, nextPushMs = retryDelayMs): void {
    if (!mayWork(userId)) return
    const { dirty, mark } = stateOf(store, userId)
    conflictMark = mark
    show({ conflict, syncStatus: conflict ? '有同步冲突' : dirty ? '等待同步…' : '已同步' })
    // What was said of its last answer is not true of the next one.
    if (!conflict) show({ failedAnswer: null })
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
    let isConflict = false
    local.remount((unsaved, allUnsaved) => {
      if (isForeign(readOwner(store), userId)) for (const record of workUnderWay()) record()
      const device = { owner: readOwner(store), state: readSyncState(store), snapshot: local.snapshot() }
      const hydration = decideHydration(device, userId, row, local.today())
      const { state, taken = device.snapshot, clearsOther } = hydration
      isConflict = Boolean(hydration.isConflict)
      const leaving = clearsOther ? local.withUnsentDiary({ ...device.snapshot, ...unsaved }) : unsaved
      if (clearsOther ? hasContent(leaving) : hasTexts(leaving)) local.saveAsFile(leaving)
      if (device.owner === userId) {
        local.takeIn(taken, state)
        store.remove(guestKey)
      } else if (clearsOther) {
        const handed = { ...emptied, ...handedOver(allUnsaved, device.owner, userId), ...ownerTexts(userId) }
        writeTogether(store, goneOwner, () => local.replace(taken, state, handed))
      } else {
        // A copy from before the account came knows nothing of its plans: to go back there would delete them everywhere.
        const joinsOther = (found || isConflict || taken !== device.snapshot) && hasContent(row.payload)
        const copy = joinsOther ? readBeforeImport(store) : null
        if (copy) local.saveAsFile(copy.payload)
        const handed = { ...handedOver({}, null, userId), ...(copy && { [beforeImportKey]: null }) }
        local.replace(taken, state, { ...handed, ...ownerTexts(userId) })
      }
      if (clearsOther) endRest()
      else parts.unsentTexts.handOver(userId)
    })
    hydrated = true
    if (isConflict && !(await settle(userId, row))) conflict = row
    if (account !== userId) return
    show({ hydrated, guest: false })
    settleDown(userId, firstPushDelayMs)
    schedulePull()
  }

  /**
   * Ends the session and leaves nothing of the account on the device. Unsynced work is saved as a file first, if the
   * user agrees; else the session goes on, and the answer is false.
   */
  async function signOut(agrees: () => Promise<boolean>, endSession: () => Promise<void>): Promise<boolean> {
    const userId = account
    let saved: SyncedPayload | null = null
    // Whoever could not sign in goes on as a guest.
    const underWay = readOwner(store) === userId ? workUnderWay() : []
    const lacksTexts = () => hasTexts(local.withUnsentDiary(local.unsavedTexts()))
    if (userId && (underWay.length > 0 || hasUnsyncedWork(store, userId) || lacksTexts())) {
      if (!(await agrees())) return false
      for (const record of underWay) record()
      saved = { ...local.snapshot(), ...local.unsavedTexts() }
      local.saveAsFile(local.withUnsentDiary(saved))
    }
    await endSession()
    close()
    store.remove(guestKey)
    show({ guest: false })
    if (userId && readOwner(store) === userId) {
      local.remount((unsaved, allUnsaved) => {
        const last = { ...local.snapshot(), ...unsaved }
        const isSaved = saved && samePayload(saved, last)
        if ((hasUnsyncedWork(store, userId) || hasTexts(unsaved)) && !isSaved) {
          local.saveAsFile(local.withUnsentDiary(last))
        }
        const handed = { ...emptied, ...handedOver(allUnsaved, userId, null) }
        writeTogether(store, goneOwner, () => writeTogether(store, handed))
        endRest()
      })
      await agreed.clear().catch(() => {})
    }
    return true
  }

  /**
   * Another window has signed out, or in as somebody else: this one leaves, too. The stored data are gone by then, so what
   * only its planner still held becomes a file. A page that has slept meanwhile may wake up to the next owner, whose
   * backups and connections must not end: it forgets its own by beginning afresh.
   */
  function leaveWithOwner(): boolean {
    if (!local.isMountedForAnother()) return false
    const hasNextOwner = readOwner(store) !== null || isGuest(store)
    close()
    show({ guest: false })
    try {
      local.remount(unsaved => {
        const leaving = local.withUnsentDiary(unsaved)
        if (hasTexts(leaving)) local.saveAsFile(leaving)
        if (!hasNextOwner) return endRest()
        parts.unsentTexts.clear()
        parts.runAfter(parts.reload, downloadMs)
      })
    } finally {
      leave()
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
    if (leaveWithOwner()) return
    const userId = account
    if (!userId) return
    await inTurn(() => pullNow(userId))
    if (account === userId) schedulePull()
  }

  async function pullNow(userId: string): Promise<void> {
    if (!mayWork(userId)) return
    if (conflict || stateOf(store, userId).dirty) {
      // Neither a question to the user nor an upload that fails tells whether the account is in reach.
      await rows.version(userId).catch(() => {})
      return pushNow(userId)
    }
    try {
      await takeNewerRow(userId)
      settleDown(userId)
    } catch {
      if (mayWork(userId)) show({ syncStatus: '同步失败' })
    }
  }

  async function takeNewerRow(userId: string): Promise<void> {
    const version = await rows.version(userId)
    if (!mayWork(userId) || !version || version === stateOf(store, userId).baseVersion) return
    const row = await readRow(rows, userId)
    const state = stateOf(store, userId)
    // What was changed here meanwhile goes up next, and is joined with the row then.
    if (!mayWork(userId) || state.dirty) return
    local.takeIn(takeRow(row.payload, local.snapshot(), local.today()), { ...state, baseVersion: row.updated_at })
  }

  // Conflicts

  async function resolveConflict(choice: ConflictChoice): Promise<void> {
    const userId = account
    if (!userId || !conflict) return
    show({ busy: true, message: '', failedAnswer: null })
    try {
      await inTurn(() => resolveNow(userId, choice))
    } catch (error) {
      const failedAnswer = isFull(error) ? 'full' : 'failed'
      show({ message: accountErrorText(error), syncStatus: '同步失败', failedAnswer })
    }
    show({ busy: false })
  }

  async function resolveNow(userId: string, choice: ConflictChoice): Promise<void> {
    if (!conflict || !mayWork(userId)) return
    // Another window has answered, and this one is about to hear of it.
    if (local.isReplacedElsewhere() && stateOf(store, userId).mark !== conflictMark) return
    conflict = await resolve(userId, conflict, choice)
    if (conflict) show({ message: '云端刚刚又更新了，请再确认一次。', failedAnswer: 'newer' })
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
    if (leaveWithOwner() || !isStateKey(key) || !local.isReplacedElsewhere()) return
    conflict = null
    if (account) settleDown(account)
    parts.whenIdle(() => {
      if (!local.isReplacedElsewhere()) return
      local.remount(() => {})
      if (account) settleDown(account)
    })
  }

  /** `whenLeft` hears when the account has gone in another window. Returns the function that ends it all. */
  function start(whenLeft: () => void): () => void {
    leave = whenLeft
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

  /** Who goes back to before an import writes unobserved: else that would wait for the next pull, and pass for synced. */
  function replaceStoredData(step: () => void): void {
    local.replaceStoredData(step)
    if (account) settleDown(account, pushDelayMs)
  }

  const { exportLocalBackup } = local
  return { start, open, openAsGuest, close, signOut, push, pull, resolveConflict, exportLocalBackup, replaceStoredData }
}
