/*
 * Connects the planner to the exchange of intents: it builds the planner that events act on, hands
 * it to the hooks for requests and announcements, and keeps a receiver running while `isOn` holds.
 * The receiver's module is loaded on demand, so a start is asynchronous and can be overtaken by
 * its own cleanup. The commands and view state that the interface needs are returned together.
 */
import { useEffect, useSyncExternalStore } from 'react'
import { useCommands, useSharedState, useWatchableState } from '../core'
import type { Goal } from '../goals'
import { runAfter } from '../platform/pageTime'
import { isTrayWindow } from '../platform/trayWindow'
import type { RecurringTask, Task } from '../tasks'
import { tell } from './announce/announcements'
import { goalCreateIntent } from './announce/goalCreateIntent'
import { useAnnouncements } from './announce/useAnnouncements'
import { readVaultIntentsConfig } from './intentConfig'
import { logIntentActivity } from './log/activityLog'
import type { ReceivingWorld } from './receive/receiveEvent'
import type { RequestsInput } from './requests/requests'
import { useRequests } from './requests/useRequests'
import type { IntentsDraft } from './settings/intentsDraft'
import { isSharing, observeSharing, sharingSettings } from './sharing'
import { type IntentPlannerInput, useIntentPlanner } from './useIntentPlanner'

interface IntentsInput extends IntentPlannerInput, Omit<RequestsInput, 'planner'> {
  tasks: Task[]
  unscheduledTasks: Task[]
  recurringTasks: RecurringTask[]
  goals: Goal[]
  meUserSyncId: string | null
  isVisibleForUser: ReceivingWorld['isVisibleForUser']
}

/**
 * The wait after a failed start; it repeats for as long as starting fails.
 */
const retryMs = 15_000

/** What the planner shares with the sibling apps, and what other apps ask of it. */
export function useIntents(input: IntentsInput) {
  const { dataLoaded } = input
  const [showIntentActivityLog, setShowIntentActivityLog] = useSharedState(false)
  const [intentsDraft, setIntentsDraft] = useWatchableState<IntentsDraft>({})
  const settings = useSyncExternalStore(observeSharing, sharingSettings)
  // `isSharing()` is read while rendering, so it is the subscription on the line above that brings
  // a changed setting here.
  const isOn = dataLoaded && !isTrayWindow() && isSharing()
  const planner = useIntentPlanner(input)
  useRequests({ ...input, planner })
  useAnnouncements({ ...input, isOn })

  const { isVisibleForUser, ...commands } = useCommands({
    isVisibleForUser: (record: Parameters<ReceivingWorld['isVisibleForUser']>[0]) => input.isVisibleForUser(record),
    /** The sync server has told that something is there. */
    async drainIntents() {
      // The receiving module is fetched only when sharing is on; otherwise the call does nothing.
      if (isSharing()) await (await import('./receive/startReceiving')).drainVaultIntents()
    },
    sendGoalCreateIntent: (goal: Goal) => tell([goalCreateIntent(goal, new Date())]),
  })

  useEffect(() => {
    if (!isOn) return
    // What the cleanup has to call: at first nothing, later what `startReceiving` or, after a
    // failure, `runAfter` gave back.
    let end = () => {}
    let isOver = false
    async function begin() {
      try {
        const { startReceiving } = await import('./receive/startReceiving')
        // The cleanup may have run during the import. A receiver started then would have nobody to
        // end it.
        if (!isOver) end = startReceiving({ planner, isVisibleForUser, log: logIntentActivity, now: () => new Date() })
      } catch (error) {
        console.error('[intent] could not start:', error)
        if (!isOver) end = runAfter(begin, retryMs)
      }
    }
    begin()
    return () => {
      isOver = true
      end()
    }
    // Anew with other settings.
  }, [isOn, settings, planner, isVisibleForUser])

  return {
    showIntentActivityLog,
    setShowIntentActivityLog,
    intentsDraft,
    setIntentsDraft,
    isSharingIntents: isOn,
    isHearingServer: isOn && readVaultIntentsConfig()?.enabled === true,
    ...commands,
  }
}
