import { createMembers } from './members'

/** What each context carries. `src/app` fills it with what its features bring, so that nothing here names a feature. */
// biome-ignore lint/suspicious/noEmptyInterface: see above
export interface Members {}

/** The records of all three contexts, for tables whose rows say when they hold. */
export interface Contexts {
  app: MembersOf<'app'>
  sync: MembersOf<'sync'>
  feature: MembersOf<'feature'>
}

type MembersOf<Context extends string> = Context extends keyof Members ? Members[Context] : never

/** Device, views, tasks and their operations. */
export const [AppProvider, useAppContext, useAppPart, AppRest] = createMembers<MembersOf<'app'>>('AppContext')
/** Calendars, backups and synchronisation. */
export const [SyncProvider, useSyncContext, , SyncRest] = createMembers<MembersOf<'sync'>>('SyncContext')
/** Routines, habits, goals and whatever else stands beside the tasks. */
export const [FeatureProvider, useFeatureContext, , FeatureRest] = createMembers<MembersOf<'feature'>>('FeatureContext')

export const useContexts = (): Contexts => ({
  app: useAppContext(),
  sync: useSyncContext(),
  feature: useFeatureContext(),
})
