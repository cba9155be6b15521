import { useEffect, useMemo, useState } from 'react'
import { jsonSlice, useCommands, useSharedState, useWatchableState, type Watchable } from '../core'
import { isMap } from '../lib/isMap'
import { lazily } from '../lib/lazily'
import { oncePerRecord } from '../lib/oncePerRecord'
import { underFreeLock, underLock } from '../platform/locks'
import { isResetInProgress } from '../platform/resetFlag'
import { seal, unseal } from '../platform/secrets'
import { readSession, writeSession } from '../platform/sessionStore'
import { isTrayWindow } from '../platform/trayWindow'
import type { ListAccess, Task } from '../tasks'
import type { TodoistView } from './client/run'
import { hasConflicts, withoutConflicts } from './import/conflicts'
import { defaultTodoistSettings, normalizeTodoistSettings } from './rules/settings'
import { todoistAccountKey, todoistConfigKey, todoistNameKey, todoistTokenKey } from './storedKeys'
import type { TodoistErrorCode, TodoistSettings, TodoistSync } from './todoistTypes'
import { useRegularRuns } from './useRegularRuns'

interface TodoistInput extends ListAccess {
  tasks: Task[]
  unscheduledTasks: Task[]
  dataLoaded: boolean
  multiUserEnabled: boolean
  pushUndo(change: () => void): void
}

/** Fetched with the first run. */
type Client = typeof import('./client')

/**
 * The client is kept beside the view because the lists worked out from the catalog need its
 * functions. It is null until a run has ended with a view.
 */
interface Shown extends TodoistView, Pick<TodoistSync, 'status' | 'error'> {
  client: Client | null
}

/**
 * Setting this forgets the client too. The next run imports it again and gets the same module.
 */
const nothingShown: Shown = {
  client: null,
  ...{ catalog: null, lastSynced: null, report: null, pending: 0 },
  ...{ status: 'idle', error: '' },
}

/**
 * Runs take this lock only if it is free; a disconnect waits for it. Both must use the same name,
 * or an account's state could be dropped under a run.
 */
const lockName = 'tolvane-todoist-sync'

/** Brings tasks from Todoist, and ticks back. Until somebody connects an account, only its settings are read. */
export function useTodoistSync(input: TodoistInput) {
  const { tasks, unscheduledTasks, dataLoaded, multiUserEnabled, listsNow, changeLists } = input
  const [settings, setSettings] = useSharedState(defaultTodoistSettings)
  /** The token is sealed. */
  const [session, setSession] = useSharedState(() => ({
    token: readSession(todoistTokenKey) ?? '',
    account: readSession(todoistAccountKey) ?? '',
    accountName: readSession(todoistNameKey) ?? '',
  }))
  /** Every few minutes there is another one, mostly without news: the planner isn't drawn for that. */
  const [shown, setShown] = useWatchableState(nothingShown)
  // One object for the life of the hook. Changing it draws nothing, and every call sees the change
  // at once, which state from the last render could not offer. `pausedUntil` is in milliseconds
  // since the epoch.
  const [memory] = useState(() => ({
    run: null as { abort: AbortController; settings: TodoistSettings } | null,
    isDisconnecting: false,
    pausedUntil: 0,
  }))

  const show = (news: Partial<Shown>) => setShown(before => ({ ...before, ...news }))
  const showError = (error: TodoistErrorCode) => show({ status: 'error', error })

  // Writes storage and state together, so that they agree. Empty strings are stored as null and
  // read back as "".
  function keepSession(token: string, account: string, accountName = '') {
    writeSession(todoistTokenKey, token || null)
    writeSession(todoistAccountKey, account || null)
    writeSession(todoistNameKey, accountName || null)
    setSession({ token, account, accountName })
  }
  const cancel = () => memory.run?.abort.abort()

  /** `typed`: the token of an account that is to be connected. */
  async function run(isSync: boolean, { typed, isAutomatic = false }: { typed?: string; isAutomatic?: boolean } = {}) {
    // These end without an error on the screen: there is nothing the user could do about them.
    if (memory.isDisconnecting || isTrayWindow() || isResetInProgress()) return false
    if (memory.run) {
      // One that has begun by itself has not shown that yet.
      if (!isAutomatic) show({ status: 'syncing', error: '' })
      return false
    }
    // The first reason that applies wins. Connecting and previewing don't write to the lists, so
    // only a sync has to wait until they are loaded.
    const refusal = multiUserEnabled
      ? 'multiUser'
      : isSync && !dataLoaded
        ? 'notReady'
        : Date.now() < memory.pausedUntil
          ? 'rateLimited'
          : null
    if (refusal) {
      showError(refusal)
      return false
    }
    // Entered before the first `await`, so a second call finds it. The settings are the newest
    // ones, and an effect below compares this very object with them.
    const present = { abort: new AbortController(), settings: setSettings.now() }
    memory.run = present
    const { signal } = present.abort
    // Every few minutes, nobody's form should be locked for a moment.
    if (!isAutomatic) show({ status: 'syncing', error: '' })
    // Both are declared outside the `try` because the `catch` needs them.
    let client: Client | null = null
    let news: Partial<Shown> = {}
    try {
      client = shown.now().client ?? (await import('./client'))
      const { TodoistError, pageWorld, runTodoist } = client
      // A blank typed token becomes "", which `??` keeps: it ends as `tokenRequired` and does not
      // fall back on the stored one.
      const token = typed?.trim() ?? (await unseal(setSession.now().token))
      if (!token) {
        // The browser has lost the key that seals it.
        if (typed === undefined) keepSession('', '')
        throw new TodoistError('tokenRequired')
      }
      const done = await underFreeLock(lockName, async () => {
        await runTodoist(
          {
            ...{ token, isSync, signal },
            account: typed === undefined ? setSession.now().account : null,
            settings: present.settings,
            // Sealing takes time, so cancelling is checked after it. From there on nothing is
            // awaited, and settings and session change together or not at all.
            async keepConnection({ id: account, full_name }) {
              const sealed = await seal(token)
              if (signal.aborted) throw new TodoistError('cancelled')
              const { accountId, ...earlier } = setSettings.now()
              // Settings of 7001 are dropped when 7002 connects. With the same id, or with ""
              // before any connection, they are kept.
              const kept = accountId && accountId !== account ? defaultTodoistSettings : earlier
              present.settings = { ...kept, enabled: false, completionWriteback: false, accountId: account }
              // The same object as in `present.settings`. A copy would look like a change from
              // elsewhere, and the effect would abort the run that has just connected.
              setSettings(present.settings)
              keepSession(sealed, account, full_name)
              return present.settings
            },
            // Only remembered here, then shown in one go with the status. A failed run still shows
            // it; a cancelled one drops it.
            show(view) {
              news = { ...view, client }
            },
          },
          { ...pageWorld, listsNow, changeLists },
        )
        return true
      })
      if (!done) throw new TodoistError('busyOtherTab')
      show({ ...news, status: 'success', error: '' })
      return true
    } catch (error) {
      // If the import itself failed, there is no class to compare with, and the code is `unknown`.
      const { code = 'unknown', pauseMs = 0 } = client && error instanceof client.TodoistError ? error : {}
      if (pauseMs > 0) memory.pausedUntil = Date.now() + pauseMs
      if (code === 'unknown') console.error('Todoist sync failed:', error instanceof Error ? error.message : error)
      // While disconnecting, the status stays `syncing`, because `disconnect` sets the last one
      // itself.
      if (signal.aborted || code === 'cancelled') show({ status: memory.isDisconnecting ? 'syncing' : 'idle' })
      else if (code === 'busyOtherTab' && isAutomatic) show({ status: 'idle' })
      else show({ ...news, status: 'error', error: code })
      return false
    } finally {
      memory.run = null
    }
  }

  const commands = useCommands({
    updateSettings(patch: Partial<TodoistSettings>) {
      // A run at work was planned by the old settings, so it is ended before they change.
      cancel()
      setSettings(before => normalizeTodoistSettings({ ...before, ...patch }))
      // An aborted run needs a moment to stop. Until then the status says `syncing`, and the run
      // itself sets `idle`.
      show({ error: '', status: memory.run ? 'syncing' : 'idle' })
    },
    connect: (token: string) => run(false, { typed: token }),
    preview: () => run(false),
    syncNow: () => run(true),
    syncByItself: () => void run(true, { isAutomatic: true }),
    async disconnect() {
      if (memory.isDisconnecting) return
      // Read before `keepSession` clears it: the id is needed to find the state to drop.
      const { account } = setSession.now()
      // Set first, so that no new run can begin between the steps below.
      memory.isDisconnecting = true
      commands.updateSettings({ enabled: false, completionWriteback: false })
      keepSession('', '')
      // The pause was for the token that has just gone.
      memory.pausedUntil = 0
      setShown({ ...nothingShown, status: 'syncing' })
      try {
        const { dropTodoistAccountState, pageWorld } = await import('./client')
        // Waits until the cancelled run, or one in another window, has let go. The lists are read
        // only then, so a tick made meanwhile counts.
        const pending = await underLock(lockName, () => {
          const lists = listsNow()
          const ticked = [...lists.tasks, ...lists.unscheduledTasks].filter(task => task.completed)
          const ids = new Set(ticked.map(({ id }) => String(id)))
          // Tells by local id which tasks are still ticked; ids are compared as strings. The
          // number that comes back is shown as pending.
          return dropTodoistAccountState(account, ({ localId }) => ids.has(localId), pageWorld.stores)
        })
        show({ pending, status: 'idle' })
      } catch (error) {
        showError(error instanceof Error && error.message === 'storageCorrupt' ? 'storageCorrupt' : 'unknown')
      } finally {
        memory.isDisconnecting = false
      }
    },
    resolveConflict(taskId: Task['id'], useTodoist: boolean) {
      const solved = (task: Task) => (task.id === taskId ? withoutConflicts(task, useTodoist) : task)
      const lists = listsNow()
      // Both lists change in one call, so a single undo takes the solution back.
      input.pushUndo(() =>
        changeLists({ tasks: lists.tasks.map(solved), unscheduledTasks: lists.unscheduledTasks.map(solved) }),
      )
    },
  })

  // Another window may have changed them. What an older setting has begun must not end here.
  useEffect(() => {
    // Compared by identity. `keepConnection` passes this because it stores the object the run
    // holds.
    if (memory.run && memory.run.settings !== settings) memory.run.abort.abort()
  }, [memory, settings])
  useEffect(() => {
    if (multiUserEnabled) memory.run?.abort.abort()
  }, [memory, multiUserEnabled])
  // The run is looked up at unmounting, not when the effect was set up.
  useEffect(() => () => memory.run?.abort.abort(), [memory])

  const { enabled, intervalMinutes, accountId } = settings
  // Another window may have connected another account: what was switched on there is not for this one.
  const isOwnAccount = accountId === '' || accountId === session.account
  // The token may still be there while the settings name another account; that does not count as
  // connected.
  const connected = session.token !== '' && session.account !== '' && isOwnAccount
  const isAutomatic = enabled && connected && dataLoaded && !isTrayWindow() && !multiUserEnabled && intervalMinutes > 0
  useRegularRuns(isAutomatic, intervalMinutes, commands.syncByItself)

  const todoist = useMemo((): Watchable<TodoistSync> => {
    const everyTask = lazily(() => [...tasks, ...unscheduledTasks])
    const conflicts = lazily(() => everyTask().filter(hasConflicts))
    const { updateSettings, connect, preview, syncNow, disconnect, resolveConflict } = commands
    // `client` is taken out here, so screens don't get it with the view.
    const recordOf = oncePerRecord(({ client, ...view }: Shown): TodoistSync => {
      const { catalog } = view
      // Empty as long as there is no catalog or no client. The date is taken when the list is
      // worked out, not when a run ended.
      const selected = lazily(() => (catalog && client?.selectedItems(catalog, settings, new Date())) ?? [])
      const blocked = lazily(() => (catalog && client?.blockedWrites(everyTask(), catalog, settings, new Date())) ?? [])
      return {
        ...{ settings, ...view, connected, multiUserEnabled },
        ...{ account: session.account, accountName: session.accountName },
        ...{ updateSettings, connect, preview, syncNow, disconnect, resolveConflict },
        // Getters keep the work from being done until a screen reads the list. Spreading the
        // record into another object would read all three.
        get selected() {
          return selected()
        },
        get conflicts() {
          return conflicts()
        },
        get blockedWrites() {
          return blocked()
        },
      }
    })
    // Subscribers hear of changes in `shown`. A change of settings, session or tasks gives a new
    // watchable instead.
    return { subscribe: shown.subscribe, now: () => recordOf(shown.now()) }
  }, [settings, session, connected, shown, tasks, unscheduledTasks, multiUserEnabled, commands])

  // Anything but a map is turned down with undefined; a map is normalized before it becomes the
  // settings.
  const kind = (value: unknown) => (isMap(value) ? normalizeTodoistSettings(value) : undefined)
  const config = jsonSlice(todoistConfigKey, setSettings, { kind, deviceOnly: true })
  return {
    todoist,
    // Who has never set it up keeps nothing of it.
    slices: [
      {
        ...config,
        // Compared by identity: null stands for the untouched default object, while any other
        // settings are written out, even if they equal it.
        text: (value: unknown = config.now()) => (value === defaultTodoistSettings ? null : config.text(value)),
      },
    ],
  }
}
