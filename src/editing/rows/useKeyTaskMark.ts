import { useAppContext } from '../../core'
import { dayAtNoon } from '../../lib/civilDate'
import type { Task } from '../../tasks'
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'
import { starText } from './dayTexts'
import { isKeyTask } from './rowFacts'

/** Marks a task as one of the key tasks of its day, and takes the mark back. Null for one that never has it. */
export function useKeyTaskMark(task: Task) {
  const { t } = useTranslation()
  const language = useLanguage()
  const { setTasks, pushUndo, today } = useAppContext()
  if (!task.date || task.isRecurring) return null
  const isMarked = isKeyTask(task)
  const canChange = !task.completed
  return {
    isMarked,
    canChange,
    label: isMarked && canChange ? t('task.unstarKeyTask') : starText(task.date, dayAtNoon(today), t, language),
    toggle: () =>
      pushUndo(() =>
        setTasks(tasks =>
          tasks.map(other =>
            other.id === task.id ? { ...other, starredDate: isKeyTask(other) ? null : other.date } : other,
          ),
        ),
      ),
  }
}
