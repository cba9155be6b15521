import { isMap } from '../../lib/isMap'
import { observedStore } from '../../platform/localStore'
import type { TextStore } from '../../platform/textStore'
import type { TodoistCloseCommand } from '../completions'
import type { TodoistPlacing } from '../import/runTodoistImport'
import { todoistCatalogKey, todoistStateKey } from '../storedKeys'
import type { TodoistCatalog, TodoistImportReport } from '../todoistTypes'
import { mergeTodoistSyncResponse } from './catalog'
import { type CatalogStore, createCatalogStore } from './catalogStore'
import { TodoistError } from './todoistError'

// What this device keeps of each account: a short text in the local store, and the catalog in a database.

export interface TodoistAccountState {
  queue?: TodoistCloseCommand[]
  /** When tasks last came in. */
  lastSync?: string
  report?: TodoistImportReport | null
  placing?: TodoistPlacing
}

export interface TodoistStores {
  texts: TextStore
  catalogs: CatalogStore
}
export const pageStores: TodoistStores = { texts: observedStore, catalogs: createCatalogStore() }

function parseState(text: string | null): TodoistAccountState & { cache?: unknown } {
  try {
    const state: unknown = JSON.parse(text ?? '{}')
    if (isMap(state) && (state.queue === undefined || Array.isArray(state.queue))) return state
  } catch {
    // Told below.
  }
  throw new TodoistError('storageCorrupt')
}

/** Earlier versions have kept it within the state, with all that Todoist had sent. */
function formerCatalog(cache: unknown): TodoistCatalog | null {
  if (!isMap(cache)) return null
  const listed = ['items', 'projects', 'labels'].map(name => [name, Object.values(cache[name] ?? {})])
  try {
    const whole = { sync_token: cache.cursor, full_sync: true, user: cache.user, ...Object.fromEntries(listed) }
    return mergeTodoistSyncResponse(null, whole)
  } catch {
    return null
  }
}

interface LoadedAccount {
  state: TodoistAccountState
  catalog: TodoistCatalog | null
}

export async function loadTodoistAccountState(
  accountId: string,
  { texts, catalogs }: TodoistStores,
): Promise<LoadedAccount> {
  const { cache, ...state } = parseState(texts.read(todoistStateKey + accountId))
  const former = formerCatalog(cache)
  if (former) await catalogs.write(todoistCatalogKey + accountId, former)
  if (cache !== undefined) saveTodoistAccountState(accountId, state, texts)
  return { state, catalog: (await catalogs.read(todoistCatalogKey + accountId)) ?? null }
}

export function saveTodoistAccountState(accountId: string, state: TodoistAccountState, texts: TextStore): void {
  try {
    texts.write(todoistStateKey + accountId, JSON.stringify(state))
  } catch {
    throw new TodoistError('storageFull')
  }
}

/** Answers how many commands still wait for the account to be connected again: for their sake, all of it stays. */
export async function dropTodoistAccountState(
  accountId: string,
  isWanted: (command: TodoistCloseCommand) => boolean,
  { texts, catalogs }: TodoistStores,
): Promise<number> {
  const { queue = [] } = parseState(texts.read(todoistStateKey + accountId))
  const waiting = queue.filter(isWanted).length
  if (waiting > 0) return waiting
  texts.remove(todoistStateKey + accountId)
  await catalogs.remove(todoistCatalogKey + accountId)
  return 0
}
