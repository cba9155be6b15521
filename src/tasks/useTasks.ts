/*
 * Joins the task hooks into one object, calling them in the order in which they need each other:
 * conflicts go into operations and editor, suggestions into the form, and the form into the
 * editor. Requests from outside get form, editor and operations merged, and add no members. Where
 * two hooks return the same name, the later spread wins.
 */
import type { TasksInput } from './tasksInput'
import { useInlineTitleEdit } from './useInlineTitleEdit'
import { useNewTaskForm } from './useNewTaskForm'
import { usePriorityCycling } from './usePriorityCycling'
import { useRecycleBin } from './useRecycleBin'
import { useStartConflicts } from './useStartConflicts'
import { useSuggestionList } from './useSuggestionList'
import { useTaskEditor } from './useTaskEditor'
import { useTaskOperations } from './useTaskOperations'
import { useTaskRequests } from './useTaskRequests'

/** Everything that changes tasks, as members of the contexts. */
export function useTasks(input: TasksInput) {
  const conflicts = useStartConflicts(input)
  const operations = useTaskOperations(input, conflicts)
  const suggestions = useSuggestionList(input)
  const form = useNewTaskForm(suggestions)
  const editor = useTaskEditor(input, form, conflicts)
  useTaskRequests(input, { ...form, ...editor, ...operations })

  return {
    ...conflicts,
    ...operations,
    ...suggestions,
    ...form,
    ...editor,
    ...useInlineTitleEdit(input, suggestions, conflicts),
    ...usePriorityCycling(input),
    ...useRecycleBin(input),
  }
}
