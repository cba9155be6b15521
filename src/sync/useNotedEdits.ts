/*
 * Compares the planner's lists after each render with those of the render before, and passes
 * edited ones on with their former values.
 */
import { useLayoutEffect, useRef } from 'react'
import { isFromSync, type StoredSlice } from '../core'
import { observedStore } from '../platform/localStore'
import { isTrayWindow } from '../platform/trayWindow'
import { typedKeys } from './merge/bases'
import type { SyncData } from './merge/syncData'
import { noteEdits } from './sharedFile'

/** Notes on what the user's edits rest, for each file that other devices read, too. */
export function useNotedEdits(slices: StoredSlice[]): void {
  const known = useRef<SyncData>({})
  useLayoutEffect(() => {
    const before = known.current
    const valueIn = (stored: string) => slices.find(({ key }) => key === stored)?.now()
    known.current = Object.fromEntries(Object.entries(typedKeys).map(([key, stored]) => [key, valueIn(stored)]))
    // A list counts as edited when it had a value before, is now another object and isn't marked
    // as coming from a sync. At the first run `before` is empty, so nothing is noted.
    const edited = Object.entries(known.current).filter(
      ([key, value]) => before[key] && value !== before[key] && !isFromSync(value),
    )
    if (edited.length > 0 && !isTrayWindow()) noteEdits(observedStore, before, Object.fromEntries(edited))
  })
}
