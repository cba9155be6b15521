/*
 * Puts a button beside a label to request subtasks, and shows progress or an error beneath. The
 * request's state lives in the feature context under a key made from the task id, not in this
 * component, so it outlasts an unmount.
 */
import { LoaderCircle, Sparkles } from 'lucide-react'
import { type ReactNode, useEffect } from 'react'
import { mayAskAi, subtaskRequestKey } from '../../ai'
import { useFeatureContext } from '../../core'
import type { TaskId } from '../../tasks'
import { Button } from '../../ui/Button'
import { useTranslation } from '../../ui/useTranslation'

interface GenerateSubtasksProps {
  taskId: TaskId
  /** The label that stands before the button. */
  children: ReactNode
}

/** Has a model split the task. What it makes joins the list, also when the notes are closed by then. */
export function GenerateSubtasks({ taskId, children }: GenerateSubtasksProps) {
  const { t } = useTranslation()
  const { aiConfig, subtaskRequests, generateAISubtasks, forgetSubtaskFailure } = useFeatureContext()
  // A task without a request has no entry; the empty object leaves both values undefined, which
  // shows the idle button and no error.
  const { isAsking, error } = subtaskRequests[subtaskRequestKey(taskId)] ?? {}
  // Only the cleanup does anything: when the component goes or gets another task, the failure of
  // the task it leaves is forgotten, so an old error isn't there on the next opening.
  useEffect(() => () => forgetSubtaskFailure(taskId), [taskId, forgetSubtaskFailure])
  // Stands after the hooks, since React needs them to run in the same order on each render.
  // Without permission the label remains, without a button.
  if (!mayAskAi(aiConfig, 'aiSubtasks')) return children
  const Icon = isAsking ? LoaderCircle : Sparkles
  return (
    <>
      <div className="flex flex-wrap items-center justify-between gap-x-2">
        {children}
        <Button
          look="text"
          aria-disabled={isAsking}
          className="-mt-1.5 min-h-9! px-2! text-sm pointer-coarse:min-h-touch!"
          onClick={() => generateAISubtasks(taskId)}
        >
          <Icon size={16} className={isAsking ? 'motion-safe:animate-spin' : ''} />
          {t(isAsking ? 'task.generatingSubtasks' : 'task.generateSubtasks')}
        </Button>
      </div>
      {error && (
        <p role="alert" className="mb-1 text-sm text-red wrap-anywhere">
          {error}
        </p>
      )}
    </>
  )
}
