/*
 * Connects one snapshot file, iCloud's or direct access's, to the life of the page. The engine is
 * fetched once and shared by the effect, which starts and stops it, and by the commands the user
 * gives. It reports through `show` and `showLastSynced`, and the hook turns its failure into a
 * text.
 */
import type { TFunction } from 'i18next'
import { useEffect, useState } from 'react'
import { onForeground, useCommands, useSharedState, useWatchableState } from '../core'
import { sameEntries } from '../lib/sameEntries'
import { hasDirectAccess, hasIcloud } from '../platform/bridges'
import { runAfter } from '../platform/pageTime'
import { isTrayWindow } from '../platform/trayWindow'
import type { SnapshotFailure, SnapshotView } from './snapshot/engine'
import type { SnapshotTransport } from './snapshot/transport'
import type { usePlannerSide } from './usePlannerSide'

type Id = SnapshotTransport['id']

/** Whether the device offers a way of syncing: asked before anything of that is fetched. */
const isSupported = { icloud: hasIcloud, 'direct-access': hasDirectAccess }

/**
 * The wait before a failed start is tried again.
 */
const retryMs = 15_000

const unavailable = {
  icloud: 'sync.errors.iCloudUnavailable',
  'direct-access': 'sync.errors.directAccessUnavailable',
} as const

/**
 * An object carries the platform's own message. Codes name their text directly, except "damaged",
 * whose text depends on the way: for direct access it speaks of encryption.
 */
function failureText(t: TFunction, id: Id, failure: SnapshotFailure): string {
  if (typeof failure === 'object') return t(unavailable[id], { error: failure.unavailable })
  if (failure !== 'damaged') return t(`sync.errors.${failure}`)
  return id === 'icloud' ? t(unavailable.icloud, { error: 'damaged file' }) : t('sync.errors.directAccessEncrypted')
}

/** Every look at the file ends with a change, and mostly it changes nothing. */
const withChange = (known: SnapshotView, change: Partial<SnapshotView>): SnapshotView => {
  const next = { ...known, ...change }
  // The values can be compared in order because the first view has all keys, and spreading a
  // change over it keeps their places. Returning `known` itself keeps the identity of the state.
  return sameEntries(Object.values(next), Object.values(known)) ? known : next
}

export interface SnapshotSyncInput {
  t: TFunction
  dataLoaded: boolean
  fetchPlannerSide: ReturnType<typeof usePlannerSide>['fetchPlannerSide']
  /** While somebody is signed in, the account carries the plans. */
  isSignedIn: boolean
}

/** Brings the planner together with a file that something outside the page carries between devices. */
export function useSnapshotSync(id: Id, input: SnapshotSyncInput) {
  const { t, dataLoaded, fetchPlannerSide, isSignedIn } = input
  const [view, setView] = useSharedState<SnapshotView>({ failure: null, firstRun: null, isUnlockOpen: false })
  const [lastSynced, showLastSynced] = useWatchableState<string | null>(null)
  const { isResting } = useCommands({ isResting: () => input.isSignedIn })

  // Kept in state so that the function stays the same between renders; a new one each time would
  // end and restart the effect below.
  const [fetchEngine] = useState(() => {
    async function open() {
      const [side, { openSnapshotSync }] = await Promise.all([fetchPlannerSide(), import('./openSnapshotSync')])
      const show = (change: Partial<SnapshotView>) => setView(known => withChange(known, change))
      return openSnapshotSync({ id, side, isResting, show, showLastSynced })
    }
    let engine: ReturnType<typeof open> | undefined
    return () => {
      // Callers that come while it opens share one promise. A failed one is dropped, so that the
      // next call fetches again, and the error still reaches whoever asked.
      engine ??= open().catch(error => {
        engine = undefined
        throw error
      })
      return engine
    }
  })

  useEffect(() => {
    if (!isSupported[id]() || !dataLoaded || isSignedIn || isTrayWindow()) return
    const ends: (() => void)[] = []
    let isOver = false
    async function begin() {
      try {
        const engine = await fetchEngine()
        // Cleanup has already run through `ends` then, so nothing may be started or registered any
        // more.
        if (isOver) return
        const whenHidden = () => document.visibilityState === 'hidden' && engine.flush()
        document.addEventListener('visibilitychange', whenHidden)
        ends.push(engine.start(), onForeground(engine.comeBack), () =>
          document.removeEventListener('visibilitychange', whenHidden),
        )
      } catch (error) {
        console.error(`[${id}] sync could not start:`, error)
        // The timer's end goes into `ends` too, so leaving during the wait cancels the next
        // attempt.
        if (!isOver) ends.push(runAfter(begin, retryMs))
      }
    }
    begin()
    return () => {
      isOver = true
      for (const end of ends) end()
    }
  }, [id, fetchEngine, dataLoaded, isSignedIn])

  const commands = useCommands({
    /** At the user's wish: a missing passphrase is asked for again. */
    syncNow: async () => (await fetchEngine()).syncNow(),
    // The commands don't wait for the effect: each opens the engine if need be, and rejects when
    // that fails.
    answerFirstRun: async (isWanted: boolean) => (await fetchEngine()).answerFirstRun(isWanted),
    unlockSync: async (passphrase: string, isTried: boolean) => (await fetchEngine()).unlock(passphrase, isTried),
    closeUnlock: () => setView(known => ({ ...known, isUnlockOpen: false })),
  })
  return { ...view, failure: view.failure && failureText(t, id, view.failure), lastSynced, ...commands }
}
