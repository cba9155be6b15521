/*
 * Binds what the sync needs from its surroundings to the browser: stored texts, locks, timers, the
 * network and reloading. Most entries hand a platform function over as it is; the others fix an
 * argument, such as a lock's name, or wrap a browser global. The four parts that the type omits
 * must be added before this makes whole SyncParts.
 */
import { isPageUsed, whenIdle } from '../core'
import {
  observeOtherWindows,
  observeStore,
  refuseWritesWhile,
  tellOwnWindow,
  unsavedTexts,
} from '../platform/localStore'
import { underLock } from '../platform/locks'
import { pause, runAfter } from '../platform/pageTime'
import { isResetInProgress } from '../platform/resetFlag'
import { saveJsonFile } from '../platform/saveJsonFile'
import { clearSession } from '../platform/sessionStore'
import { textDatabase } from '../platform/textDatabase'
import { isLocalEditGuardActive } from '../routines'
import { beforeImportKey } from '../sync'
import { quietStore } from './syncedKeys'
import type { SyncParts } from './syncParts'
import { unsentTexts } from './unsentTexts'

/** The sync's surroundings in a real page, apart from those that the account gate brings. */
export const pageParts: Omit<SyncParts, 'rows' | 'endings' | 'remount' | 'show'> = {
  store: quietStore,
  observeStore,
  observeOtherWindows,
  refuseWritesWhile,
  database: textDatabase('hush-planner-agreed'),
  // With others' plans, the copy from before an import changes, too.
  tellOwnWindow: keys => tellOwnWindow([...keys, beforeImportKey]),
  unsavedTexts,
  unsentTexts,
  onReturn(listener) {
    const events = ['focus', 'online']
    for (const event of events) window.addEventListener(event, listener)
    return () => {
      for (const event of events) window.removeEventListener(event, listener)
    }
  },
  // One fixed name, so that every caller competes for the same lock.
  underLock: work => underLock('hush-planner-account', work),
  runAfter,
  pause,
  reload() {
    // The browser's session storage outlives a reload: unless it is cleared first, the new page
    // begins with old values.
    clearSession()
    location.reload()
  },
  now: () => new Date(),
  isOnline: () => navigator.onLine,
  isPageUsed,
  whenIdle: action => void whenIdle(action, isPageUsed),
  isResetInProgress,
  isLocalEditGuardActive: () => isLocalEditGuardActive(new Date()),
  saveJsonFile,
}
