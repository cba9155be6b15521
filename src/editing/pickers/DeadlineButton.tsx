import type { ReactNode } from 'react'
import { useAppContext, useAppPart } from '../../core'
import { dayAtNoon } from '../../lib/civilDate'
import { formatRelativeDayLabel } from '../../lib/dateLabels'
import type { Task, TaskId } from '../../tasks'
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'
import { DeadlinePicker } from './DeadlinePicker'

interface ButtonLook {
  /** The deadline in words. */
  date: string | null
  hint: string
  isOpen: boolean
  toggle(): void
}

interface DeadlineButtonProps {
  task: Task
  /** What `showDeadlinePicker` holds while this button's picker is open. */
  pickerKey?: TaskId
  /** The same task may stand in several places, of which one shows the picker. Which one, only the press tells. */
  opensHere?(): boolean
  children(look: ButtonLook): ReactNode
}

/** Opens the picker of a task's deadline beneath whatever button it is given. */
export function DeadlineButton({ task, pickerKey = task.id, opensHere = () => true, children }: DeadlineButtonProps) {
  const { t } = useTranslation()
  const language = useLanguage()
  const { today, setShowDeadlinePicker } = useAppContext()
  const date = formatRelativeDayLabel(task.deadline, language, dayAtNoon(today))
  const isOpen = useAppPart(app => app.showDeadlinePicker === pickerKey) && opensHere()
  return (
    <span className="deadline-picker-container">
      {children({
        date,
        hint: date ? t('task.deadlineWithDate', { date }) : t('task.setDeadline'),
        isOpen,
        toggle: () => setShowDeadlinePicker(isOpen ? null : pickerKey),
      })}
      {isOpen && (
        <DeadlinePicker
          portal
          taskId={task.id}
          currentDeadline={task.deadline}
          onClose={() => setShowDeadlinePicker(null)}
        />
      )}
    </span>
  )
}
