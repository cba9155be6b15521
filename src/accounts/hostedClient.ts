import { createClient, type SupabaseClient } from '@supabase/supabase-js'
import { quietStore } from './syncedKeys'

// The hosted account service, as this build knows it. Without its settings there is no client: the planner is local.

// The build replaces these names to the letter. Without the settings, the whole client falls out of the page.
const address = import.meta.env.VITE_HOSTED_PROJECT_ADDRESS
const publishableKey = import.meta.env.VITE_HOSTED_PUBLISHABLE_KEY

/** Megabytes may travel over a slow line; but what hangs for ever would hold up every window. */
const requestLimitMs = 120_000

export const mailRecoveryEnabled = import.meta.env.VITE_MAIL_RECOVERY_ENABLED === 'true'

/** Where the mails of the service lead back to. */
export const authRedirectAddress = (): string => import.meta.env.VITE_AUTH_REDIRECT_ADDRESS || location.origin

export const hostedClient: SupabaseClient | null =
  address && publishableKey
    ? createClient(address, publishableKey, {
        auth: {
          autoRefreshToken: true,
          persistSession: true,
          // An address may not decide who is signed in.
          detectSessionInUrl: false,
          flowType: 'implicit',
          // The account gate begins once it listens.
          skipAutoInitialize: true,
          // Else a browser that breaks down after a sign-out would be signed in again.
          storage: { getItem: quietStore.read, setItem: quietStore.write, removeItem: quietStore.remove },
        },
        db: { timeout: requestLimitMs },
      })
    : null

/** Asks the service about somebody who isn't signed in here: it neither knows nor stores a session. */
export const createBystander = () =>
  createClient(address ?? '', publishableKey ?? '', {
    auth: { autoRefreshToken: false, persistSession: false, detectSessionInUrl: false, storageKey: 'bystander' },
  })

/** An account's one row. Its version is the service's text, compared and sent back as it came. */
export interface SnapshotRow {
  payload: unknown
  updated_at: string
}

/** The operations on an account's row. They fail when the service refuses or can't be reached. */
export interface SnapshotRows {
  version(accountId: string): Promise<string | null>
  read(accountId: string): Promise<SnapshotRow | null>
  /** Null when the account has a row already. */
  insert(accountId: string, payload: object): Promise<SnapshotRow | null>
  /** The new version; null when the row is no longer the one of the base version. */
  update(accountId: string, payload: object, baseVersion: string): Promise<string | null>
}

const alreadyExists = '23505'

/** Failed reading is tried again for some seconds. Without a network that would only keep the user waiting. */
const mayTryAgain = () => globalThis.navigator?.onLine ?? false

export function createSnapshotRows(client: SupabaseClient | null): SnapshotRows {
  const table = () => {
    if (!client) throw new Error('This build knows no account service')
    return client.from('duzaruz_snapshots')
  }
  const find = <Columns extends string>(accountId: string, columns: Columns) =>
    table().select(columns).eq('user_id', accountId).retry(mayTryAgain()).maybeSingle().throwOnError()
  return {
    async version(accountId) {
      const { data } = await find(accountId, 'updated_at')
      return data?.updated_at ?? null
    },
    async read(accountId) {
      const { data } = await find(accountId, 'payload, updated_at')
      return data
    },
    async insert(accountId, payload) {
      const { data, error } = await table()
        .insert({ user_id: accountId, payload })
        .select('payload, updated_at')
        .single()
      if (error?.code === alreadyExists) return null
      if (error) throw error
      return data
    },
    async update(accountId, payload, baseVersion) {
      const { data } = await table()
        .update({ payload })
        .eq('user_id', accountId)
        .eq('updated_at', baseVersion)
        .select('updated_at')
        .maybeSingle()
        .throwOnError()
      return data?.updated_at ?? null
    },
  }
}
