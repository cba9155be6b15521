import { useAppContext, useFeatureContext } from '../core'
import type { Project } from '../goals'
import { addDays } from '../lib/civilDate'
import { expandRecurrence } from '../tasks'

const tenYears = 3653

/** The repeating tasks of a project of which something is still to be done. */
export function useProjectTemplates({ id }: Project) {
  const { recurringTasks, today } = useAppContext()
  const { isVisibleForUser } = useFeatureContext()
  return recurringTasks.filter(
    template =>
      template.projectId === id &&
      !template.archived &&
      isVisibleForUser(template) &&
      expandRecurrence(template, today, addDays(today, tenYears), 1).length > 0,
  )
}
