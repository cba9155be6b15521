/*
 * Runs the task lists, their undo history and their persistence together as one hook, without any
 * screen. The lists feed the other two hooks, and what the history returns goes on to persistence
 * as well. Tests act through the returned handles, which wrap changes in `act` so that React has
 * settled before the next check.
 */
import { act, renderHook } from '@testing-library/react'
import type { TFunction } from 'i18next'
import { StrictMode } from 'react'
import { useSharedState } from '../core/members'
import { usePersistence } from './stored/usePersistence'
import { useTaskLists } from './stored/useTaskLists'
import { useUndoRedo } from './undone/useUndoRedo'

/** Mounts the stored task lists with their history, as the planner does. */
export function openPlanner() {
  const t = ((key: string) => key) as unknown as TFunction
  const playUISound = () => {}
  function usePlanner({ currentTime }: { currentTime: Date }) {
    const lists = useTaskLists()
    const undo = useUndoRedo({ ...lists, viewerSyncId: null, playUISound, t })
    const { slices, settleLoaded: afterLoad } = lists
    const [dataLoaded, setDataLoaded] = useSharedState(false)
    usePersistence({ slices, currentTime, afterLoad, dataLoaded, setDataLoaded, ...undo })
    return { ...lists, ...undo, dataLoaded }
  }
  const hook = renderHook(usePlanner, { initialProps: { currentTime: new Date() }, wrapper: StrictMode })
  return {
    // A getter, because each render replaces the result: a copy taken once would go stale.
    get planner() {
      return hook.result.current
    },
    /** A user's action, with its undo entry. */
    change: (action: () => void) => act(() => hook.result.current.pushUndo(action)),
    undo: () => act(() => hook.result.current.performUndo()),
    redo: () => act(() => hook.result.current.performRedo()),
    // Renders again with the present time, which under fake timers is whatever the test has set.
    tick: () => hook.rerender({ currentTime: new Date() }),
    close: hook.unmount,
  }
}
