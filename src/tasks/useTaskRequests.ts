import { useEffect } from 'react'
import { addDeepLinkRoutes, followDeepLink, onForeground, useCommands } from '../core'
import { toDateKey } from '../lib/civilDate'
import { askPhone, phoneBridge } from '../platform/bridges'
import { isTrayWindow } from '../platform/trayWindow'
import { noteUserRequest } from '../platform/userActs'
import { inboxDraft, sharedDraft } from './openers'
import type { NewTask } from './quickEntry/draft'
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

/** The texts that were shared meanwhile. When their list can't be read, it counts as one note: nothing of it is lost. */
function takeShares(): { texts: string[]; note?: string } {
  let list: string | null | undefined
  try {
    list = phoneBridge()?.getShareExtensionPending?.()
    const texts: unknown = JSON.parse(list || '[]')
    if (texts === null || Array.isArray(texts)) return { texts: (texts ?? []).map(String) }
  } catch (error) {
    console.error('[share] could not parse pending shares:', error)
  }
  return { texts: [], note: list ?? undefined }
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
  const { answerPhone } = useCommands({
    answerPhone() {
      const at = () => ({ now: new Date(), selectedDate: toDateKey(selectedDate) })
      const openShared = (draft: () => NewTask) => openWhenFree(() => openEditor(draft(), { isUnsaved: true }))
      const openText = (text: string) => openShared(() => sharedDraft(text, at()))

      const { action, text, taskId, minutes } = (askPhone('getPendingAction') ?? {}) as PhoneAction
      if (action) noteUserRequest()
      if (action === 'add_task') openWhenFree(openNewTaskForm)
      if (action === 'add_inbox_task') openWhenFree(openNewInboxTask)
      if (action === 'share' && text) openText(text)
      if (action === 'complete' && taskId) completeById(taskId)
      if (action === 'snooze' && taskId) snoozeTask(taskId, minutes || 15)
      if (action === 'voice_input') followDeepLink('tolvane://voiceInput')
      if (action?.startsWith('focus-')) followDeepLink(`tolvane://${action}`)

      const { texts, note } = takeShares()
      texts.forEach(openText)
      if (note) openShared(() => ({ ...inboxDraft(at()), notes: note }))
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
    if (!dataLoaded || isTrayWindow()) return
    answerPhone()
    return onForeground(answerPhone)
  }, [dataLoaded, answerPhone])
}
