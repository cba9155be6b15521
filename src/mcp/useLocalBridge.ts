import { useSyncExternalStore } from 'react'
import { localBridge, watchLocalBridge } from '../platform/localBridge'

/** What lets assistants ask the planner, once it has been found. Most planners have none. */
export const useLocalBridge = () => useSyncExternalStore(watchLocalBridge, localBridge)
