import type { TasksInput } from './tasksInput'
import { useDailyNotes } from './useDailyNotes'
import { useDayFrames } from './useDayFrames'
import { useDayLinks } from './useDayLinks'
import { useGettingStarted } from './useGettingStarted'
import { useInlineTitleEdit } from './useInlineTitleEdit'
import { useNewTaskForm } from './useNewTaskForm'
import { usePriorityCycling } from './usePriorityCycling'
import { useRecycleBin } from './useRecycleBin'
import { useStartConflicts } from './useStartConflicts'
import { useSuggestionList } from './useSuggestionList'
import { useTaskEditor } from './useTaskEditor'
import { useTaskOperations } from './useTaskOperations'
import { useTaskRequests } from './useTaskRequests'
import { useTaskViews } from './useTaskViews'

/** Everything that screens show of the tasks and do with them, as members of the contexts. */
export function useTasks(input: TasksInput) {
  const notes = useDailyNotes()
  const views = useTaskViews(input, notes.dailyNotes)
  const frames = useDayFrames(input, views.getTasksForDate)
  const conflicts = useStartConflicts(input)
  const operations = useTaskOperations(input, conflicts, frames)
  const suggestions = useSuggestionList(input)
  const form = useNewTaskForm(suggestions)
  const editor = useTaskEditor(input, form, conflicts)
  useTaskRequests(input, { ...form, ...editor, ...operations })

  return {
    ...notes,
    ...views,
    ...frames,
    ...conflicts,
    ...operations,
    ...suggestions,
    ...form,
    ...editor,
    ...useInlineTitleEdit(input, suggestions, conflicts),
    ...usePriorityCycling(input),
    ...useRecycleBin(input),
    ...useDayLinks(input),
    ...useGettingStarted(input),
  }
}
