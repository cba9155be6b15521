/*
 * Sets who does a task, for the task being edited if there is one and else for the draft of a new
 * one. The value shown and the change both follow that same test. When the edited task is a day of
 * a series that the user can see, a second choice says whether the assignment holds for all days
 * or this one, and is kept on the edited task as `_assignScope`.
 */
import { useAppContext, useFeatureContext } from '../../core'
import { AssigneePicker } from '../../household'
import { assignScopeOf, hasId, parseRecurringId } from '../../tasks'
import { ChoiceBar } from '../../ui/ChoiceBar'
import { useTranslation } from '../../ui/useTranslation'
import { useNewTask } from '../newTaskContext'
import type { FieldProps } from './FieldButton'

/** Who is to do the task. On a day of a series, that may hold for this day alone. */
export function AssigneeField({ field }: FieldProps) {
  const { t } = useTranslation()
  const { mobileEditingTask: edited, setMobileEditingTask, setNewTask, recurringTasks } = useAppContext()
  // Without an edited task there is no id to parse, so everything read from `day` has to allow for
  // its absence.
  const day = parseRecurringId(edited?.id)
  // The series itself is needed: its visibility decides whether the second choice shows, and
  // assignScopeOf compares the edited day with it.
  const series = recurringTasks.find(hasId(day?.templateId))
  const { assignedUserSyncIds } = useNewTask()
  const { isVisibleForUser } = useFeatureContext()
  return (
    <div className="grid grid-cols-1 gap-3">
      <AssigneePicker
        label={field.label}
        value={(edited ? edited.assignedUserSyncIds : assignedUserSyncIds) ?? []}
        onChange={assignedUserSyncIds =>
          edited
            ? setMobileEditingTask({ ...edited, assignedUserSyncIds })
            : setNewTask(task => ({ ...task, assignedUserSyncIds }))
        }
      />
      {edited?.isRecurring === true && series && isVisibleForUser(series) && (
        <div className="grid grid-cols-1 gap-1">
          <span aria-hidden className="text-sm text-soft">
            {t('task.applyAssignmentTo')}
          </span>
          <ChoiceBar
            look="segments"
            label={t('task.applyAssignmentTo')}
            choices={[
              { value: 'all', label: t('sched.allInstances') },
              { value: 'this', label: t('sched.thisInstance') },
            ]}
            value={assignScopeOf(edited, series, day?.dateStr)}
            onChange={_assignScope => setMobileEditingTask({ ...edited, _assignScope })}
          />
        </div>
      )}
    </div>
  )
}
