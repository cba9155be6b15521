import { useFeatureContext, useSyncContext } from '../core'
import { nothingDeleted } from '../tasks'
import { useTranslation } from '../ui/useTranslation'

/** Deletes for good. Where the store has no room to remember it, all stays as it is, and the user is told. */
export function useDeletions() {
  const { deleteGoal, deleteProject, deleteArea } = useFeatureContext()
  const { setSyncNotification } = useSyncContext()
  const { t } = useTranslation()
  const telling = (remove: (id: string) => boolean) => (id: string) => {
    const isDone = remove(id)
    if (!isDone) setSyncNotification(nothingDeleted(t))
    return isDone
  }
  return { deleteGoal: telling(deleteGoal), deleteProject: telling(deleteProject), deleteArea: telling(deleteArea) }
}
