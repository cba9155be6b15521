import type { Session } from '@supabase/supabase-js'
import { createContext, useContext } from 'react'
import type { ConflictChoice } from './conflictResolution'
import { idleSyncView, type SyncView } from './syncParts'

/** What screens know of the account, and can do with it. */
export interface Account extends Omit<SyncView, 'hydrated'> {
  session: Session | null
  /** This build knows an account service. */
  cloudConfigured: boolean
  /** What went wrong with a wish of the user, for the planner on screen to tell: it may have just begun. */
  notice: string
  /** Leaves the account, or the use as a guest. */
  signOut(): Promise<void>
  resolveConflict(choice: ConflictChoice): Promise<void>
  /** Saves what the device holds as a file. */
  exportLocalBackup(): Promise<void>
  retrySync(): Promise<void>
  /**
   * Takes the planner away, runs the step that replaces stored data, and mounts a fresh planner, whose notice is the text
   * that the step answers, if any. A step that fails must leave the store as it was; its notice is the text for the error.
   */
  reloadLocal(step: () => unknown, failureText: (error: unknown) => string): void
}

const nothing = async () => {}

export const AccountContext = createContext<Account>({
  ...idleSyncView,
  session: null,
  guest: true,
  cloudConfigured: false,
  notice: '',
  signOut: nothing,
  resolveConflict: nothing,
  exportLocalBackup: nothing,
  retrySync: nothing,
  reloadLocal: step => void step(),
})

export const useAccount = () => useContext(AccountContext)
