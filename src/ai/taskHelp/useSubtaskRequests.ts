import { holdReload, useCommands, useSharedState } from '../../core'
import { type ListAccess, locateTask, parseRecurringId, type Subtask, type TaskId } from '../../tasks'
import type { AiConfig } from '../aiConfig'

interface SubtaskRequestsInput extends Pick<ListAccess, 'listsNow'> {
  aiConfigNow(): AiConfig
  addSubtasks(id: TaskId, subtasks: Subtask[]): void
}

interface SubtaskRequest {
  isAsking: boolean
  error?: string
}

/** All days of a series share their subtasks. */
export const subtaskRequestKey = (id: TaskId) => String(parseRecurringId(id)?.templateId ?? id)

/** The tasks for which a model is making subtasks, or has failed to. They go on while their notes are closed. */
export function useSubtaskRequests({ listsNow, aiConfigNow, addSubtasks }: SubtaskRequestsInput) {
  const [subtaskRequests, setRequests] = useSharedState<Record<string, SubtaskRequest>>({})

  function put(key: string, request?: SubtaskRequest) {
    setRequests(({ [key]: _, ...others }) => (request ? { ...others, [key]: request } : others))
  }

  const commands = useCommands({
    async generateAISubtasks(id: TaskId) {
      const key = subtaskRequestKey(id)
      const task = locateTask(id, listsNow())?.task
      if (!task || setRequests.now()[key]?.isAsking) return
      put(key, { isAsking: true })
      const endHold = holdReload()
      try {
        const { askForSubtasks } = await import('./askForSubtasks')
        const made = await askForSubtasks(task, aiConfigNow())
        addSubtasks(
          id,
          made.map(subtask => ({ ...subtask, id: crypto.randomUUID(), completed: false })),
        )
        put(key)
      } catch (error) {
        put(key, { isAsking: false, error: (error as Error).message })
      } finally {
        endHold()
      }
    },
    /** Once its notes are closed, a failure is old news. */
    forgetSubtaskFailure(id: TaskId) {
      const key = subtaskRequestKey(id)
      if (setRequests.now()[key]?.isAsking === false) put(key)
    },
  })
  return { subtaskRequests, ...commands }
}
