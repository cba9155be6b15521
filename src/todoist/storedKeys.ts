import { deleteDatabase } from '../platform/deleteDatabase'
import { observedStore, storedKeys } from '../platform/localStore'
import { writeSession } from '../platform/sessionStore'

export const todoistConfigKey = 'tl-todoist-config-v1'
/** These last as long as the window. */
export const todoistTokenKey = 'tl-todoist-token-v1'
export const todoistAccountKey = 'tl-todoist-account-v1'
export const todoistNameKey = 'tl-todoist-name-v1'
/** An account's id follows. */
export const todoistStateKey = 'tl-todoist-state-v1:'
export const todoistCatalogKey = 'tl-todoist-cache-v1:'
export const todoistDatabase = 'tolvane-todoist'

/** The next person must neither get this one's tasks nor close them. */
export const todoistEnding = {
  keys: [todoistConfigKey],
  async end() {
    for (const key of [todoistTokenKey, todoistAccountKey, todoistNameKey]) writeSession(key, null)
    const ofAccounts = storedKeys().filter(key =>
      [todoistStateKey, todoistCatalogKey].some(start => key.startsWith(start)),
    )
    for (const key of ofAccounts) observedStore.remove(key)
    await deleteDatabase(todoistDatabase)
  },
}
