import type { usePlanner } from './App'
import { createMembers } from './members'

type Planner = ReturnType<typeof usePlanner>

/** Device, views, tasks and their operations. */
export const [AppProvider, useAppContext, useAppPart] = createMembers<Planner['app']>('AppContext')
/** Calendars, backups and synchronisation. */
export const [SyncProvider, useSyncContext] = createMembers<Planner['sync']>('SyncContext')
/** Routines, habits, goals and whatever else stands beside the tasks. */
export const [FeatureProvider, useFeatureContext] = createMembers<Planner['feature']>('FeatureContext')
