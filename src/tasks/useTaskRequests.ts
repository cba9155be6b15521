/*
 * Turns what comes from outside the page into calls on the task forms and operations: the phone
 * shell's pending action, the texts it has collected from shares, and deep links. Once the data is
 * loaded, and again through onForeground, answerPhone takes up shares left from before a reload,
 * then the pending action, then the collected texts. What needs the form waits in openWhenFree,
 * and a waiting share stays in the session store until its turn comes.
 */
import { useEffect, useState } from 'react'
import { addDeepLinkRoutes, followDeepLink, onForeground, useCommands, useUnsentKey } from '../core'
import { toDateKey } from '../lib/civilDate'
import { splitTitleAndUrl } from '../lib/sharedText'
import { askPhone, phoneBridge } from '../platform/bridges'
import { readSession, writeSession } from '../platform/sessionStore'
import { isTrayWindow } from '../platform/trayWindow'
import { noteUserRequest } from '../platform/userActs'
import { inboxDraft } from './openers'
import type { TaskId } from './records'
import type { TasksInput } from './tasksInput'
import type { NewTaskForm } from './useNewTaskForm'
import type { TaskEditor } from './useTaskEditor'

interface PhoneAction {
  action?: string
  text?: string
  taskId?: TaskId
  minutes?: number
}

interface Share {
  title: string
  notes: string
}

/** What was shared meanwhile. When the list can't be read, it counts as one note: nothing of it is lost. */
function takeShares(): Share[] {
  let list: string | null | undefined
  try {
    list = phoneBridge()?.getShareExtensionPending?.()
    const texts: unknown = JSON.parse(list || '[]')
    // A parsed null counts as an empty list. Any other value that is no array, such as {"a":1},
    // falls through to the last line and becomes one note with the raw text.
    if (texts === null || Array.isArray(texts)) return (texts ?? []).map(text => splitTitleAndUrl(String(text)))
  } catch (error) {
    console.error('[share] could not parse pending shares:', error)
  }
  // When the bridge call itself throws, list is still unset and there is nothing to keep.
  return list ? [{ title: '', notes: list }] : []
}

interface Operations extends NewTaskForm, TaskEditor {
  completeById(id: TaskId): void
  snoozeTask(id: TaskId, minutes: number): void
}

/** What phone shells ask for: by links, shortcuts, widgets, notifications and texts shared from other apps. */
export function useTaskRequests(
  { dataLoaded, selectedDate }: TasksInput,
  { openEditor, openNewTaskForm, openNewInboxTask, openWhenFree, completeById, snoozeTask }: Operations,
) {
  const key = useUnsentKey('shares')
  /** What waits for the form. The shell has handed it over, so the window keeps it over a reload. */
  const [shares] = useState((): Share[] => [])
  // Read once, at the first render, and held apart from shares, which openShare fills again.
  const [left] = useState((): Share[] => JSON.parse(readSession(key) ?? '[]'))
  const keepShares = () => writeSession(key, shares.length > 0 ? JSON.stringify(shares) : null)

  const { answerPhone } = useCommands({
    answerPhone() {
      function openShare(share: Share) {
        // Stored before the wait, so that a reload in between finds it. The callback below drops
        // the head of the list, not its own share, so callbacks have to run in the order they were
        // handed in.
        shares.push(share)
        keepShares()
        openWhenFree(() => {
          shares.shift()
          keepShares()
          const draft = inboxDraft({ now: new Date(), selectedDate: toDateKey(selectedDate) })
          openEditor({ ...draft, ...share }, { isUnsaved: true })
        })
      }
      // Emptying the list here keeps a later call from opening the same shares again.
      left.splice(0).forEach(openShare)

      const { action, text, taskId, minutes } = (askPhone('getPendingAction') ?? {}) as PhoneAction
      if (action) noteUserRequest()
      if (action === 'add_task') openWhenFree(openNewTaskForm)
      if (action === 'add_inbox_task') openWhenFree(openNewInboxTask)
      if (action === 'share' && text) openShare(splitTitleAndUrl(text))
      if (action === 'complete' && taskId) completeById(taskId)
      if (action === 'snooze' && taskId) snoozeTask(taskId, minutes || 15)
      if (action === 'voice_input') followDeepLink('tolvane://voiceInput')
      if (action?.startsWith('focus-')) followDeepLink(`tolvane://${action}`)

      takeShares().forEach(openShare)
    },
  })

  useEffect(
    () =>
      addDeepLinkRoutes({
        newScheduledTask: () => openWhenFree(openNewTaskForm),
        newInboxTask: () => openWhenFree(openNewInboxTask),
        completeTask({ id }) {
          if (id) completeById(id)
        },
      }),
    [openWhenFree, openNewTaskForm, openNewInboxTask, completeById],
  )

  useEffect(() => {
    // Before the data is there, the shell isn't asked, so its action isn't taken too early.
    if (!dataLoaded || isTrayWindow()) return
    answerPhone()
    return onForeground(answerPhone)
  }, [dataLoaded, answerPhone])
}
