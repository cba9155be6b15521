import type { StoreChange } from '../platform/localStore'
import type { TextDatabase } from '../platform/textDatabase'
import type { TextStore } from '../platform/textStore'
import type { AccountRow } from './accountRow'
import type { SnapshotRows } from './hostedClient'
import type { unsentTexts } from './unsentTexts'

type SyncStatus =
  '本机保存' | '读取云端资料…' | '有同步冲突' | '等待同步…' | '同步中…' | '已同步' | '同步失败' | '离线 · 本机已保存'

/** What screens show of the sync. */
export interface SyncView {
  /** The planner is used without an account. */
  guest: boolean
  /** The device's data and the account's row have been reconciled: the planner may open. */
  hydrated: boolean
  syncStatus: SyncStatus
  /** A row that disagrees with unsynced work here. The user decides. */
  conflict: AccountRow | null
  /** The user's decision is being carried out. */
  busy: boolean
  /** Why the last decision has changed nothing: no room in the store, a row that had changed again, or anything else. */
  failedAnswer: 'full' | 'newer' | 'failed' | null
  /** The last try to read from the account has failed: a page that begins anew would stay closed. */
  isOutOfReach: boolean
  message: string
}

/** What a feature keeps for the user of an account beside the plans. It goes from the device with the account. */
export interface AccountEnding {
  keys?: string[]
  /** What no account carries, and nobody else should read: it stays on the device until its account returns. */
  kept?: string[]
  /** For work that still goes on: answers the function that ends it and records it with the plans. */
  underWay?(): (() => void) | null
  /** For databases, connections and whatever else is no stored text. */
  end?(): Promise<void>
}

/** While this window works for no account. */
export const idleSyncView: Omit<SyncView, 'guest'> = {
  hydrated: false,
  syncStatus: '本机保存',
  conflict: null,
  busy: false,
  failedAnswer: null,
  isOutOfReach: false,
  message: '',
}

/** All that the sync touches outside itself. */
export interface SyncParts {
  rows: SnapshotRows
  /** The unobserved path. */
  store: TextStore
  observeStore(observer: (change: StoreChange) => void): () => void
  observeOtherWindows(observer: (change: Pick<StoreChange, 'key'>) => void): () => void
  /** Keeps what the local store has no room for. */
  database: TextDatabase
  /** The planner in this window takes these keys over, as if another window had written them. */
  tellOwnWindow(keys: string[]): void
  /** By key, what the planner in this window holds and the store lacks. */
  unsavedTexts(): Record<string, string>
  unsentTexts: typeof unsentTexts
  endings: AccountEnding[]
  refuseWritesWhile(refusal: () => boolean): () => void
  /** Tells when the user comes back to the page, or the page to the network. */
  onReturn(listener: () => void): () => void
  /** Runs the work while no other window runs any. */
  underLock(work: () => Promise<void>): Promise<void>
  /** Returns the function that calls the action off. */
  runAfter(action: () => void, ms: number): () => void
  /** Lets the page answer keys and draw, and goes on at once. */
  pause(): Promise<void>
  /** Begins the page afresh: neither its memory nor its per-session store keeps anything. */
  reload(): void
  now(): Date
  isOnline(): boolean
  /** Somebody is at work, or a timer runs: a planner that begins anew would end it. */
  isPageUsed(): boolean
  whenIdle(action: () => void): void
  isResetInProgress(): boolean
  isLocalEditGuardActive(): boolean
  saveJsonFile(name: string, content: object): void
  /**
   * Takes the planner away, runs the step with what that held and the store lacks, and mounts a fresh planner, also when
   * the step fails.
   */
  remount(step: (unsavedTexts: Record<string, string>) => void): void
  show(change: Partial<SyncView>): void
}
