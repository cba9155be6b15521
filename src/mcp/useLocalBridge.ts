import { useEffect, useSyncExternalStore } from 'react'
import { localBridge, seekLocalBridge, watchLocalBridge } from '../platform/localBridge'

/** What lets assistants ask the planner, once it has been found. Most planners have none. */
export const useLocalBridge = () => useSyncExternalStore(watchLocalBridge, localBridge)

/** For whoever offers its settings: the first look for it may have failed. */
export function useSoughtBridge() {
  useEffect(seekLocalBridge, [])
  return useLocalBridge()
}
