/*
 * Works out what the task form shows, and draws it for both hosts. useEditorView gathers the
 * draft, the edited task, its series and the household for editorView; the host takes its heading
 * and button label from the result and hands the whole to TaskFields. That draws the title, then
 * view.fields in their given order through the table of components, then the notes. The state kept
 * here is which field is open.
 */
import { type ComponentType, Fragment, memo, useState } from 'react'
import { useAppContext, useFeatureContext } from '../core'
import { presentUsers } from '../household'
import { lastZelvoId } from '../intents'
import { dayAtNoon } from '../lib/civilDate'
import { hasId, parseRecurringId } from '../tasks'
import { LeftOverNotice } from '../ui/LeftOverNotice'
import { useLanguage } from '../ui/useLanguage'
import { useTranslation } from '../ui/useTranslation'
import { type EditorField, editorView, type FieldId } from './editorModel'
import { AssigneeField } from './fields/AssigneeField'
import { AllDayField, UnscheduledField } from './fields/CheckFields'
import { ColorField } from './fields/ColorField'
import { DateField } from './fields/DateField'
import { DeadlineField } from './fields/DeadlineField'
import { DurationField } from './fields/DurationField'
import type { FieldProps } from './fields/FieldButton'
import { PriorityField } from './fields/PriorityField'
import { NoRecurrenceEnds, RecurrenceEndsField } from './fields/RecurrenceEnds'
import { RecurrenceField } from './fields/RecurrenceField'
import { TaskProjectPicker } from './fields/TaskProjectPicker'
import { TimeField } from './fields/TimeField'
import { TitleField } from './fields/TitleField'
import { LastZelvoIcon } from './LastZelvoIcon'
import { LeftOverNotes } from './LeftOverNotes'
import { useNewTask } from './newTaskContext'
import { sameRule } from './recurrenceRules'
import { TaskModalNotesSection } from './TaskModalNotesSection'

/**
 * As a Record over FieldId, the table doesn't compile while an id lacks its component. The order
 * here has no effect on the form, which follows view.fields.
 */
const fields: Record<FieldId, ComponentType<FieldProps>> = {
  project: TaskProjectPicker,
  assignees: AssigneeField,
  color: ColorField,
  date: DateField,
  repeat: RecurrenceField,
  ends: RecurrenceEndsField,
  time: TimeField,
  duration: DurationField,
  allDay: AllDayField,
  unscheduled: UnscheduledField,
  priority: PriorityField,
  deadline: DeadlineField,
}

/** What the form shows now: in a dialog, or in the sheet of a phone. */
export function useEditorView(host: 'dialog' | 'sheet') {
  const { t } = useTranslation()
  const language = useLanguage()
  const newTask = useNewTask()
  // The rule with which the form was opened comes from a function, so it is asked for anew with
  // each drawing.
  const { mobileEditingTask: editingTask, formatTime, today, recurringTasks, openedWith } = useAppContext()
  const { goalsProjectsEnabled, multiUserEnabled, users, isVisibleForUser } = useFeatureContext()
  // Takes both the setting and somebody present: with the setting on and nobody present, this is
  // false.
  const isShared = multiUserEnabled && presentUsers(users).length > 0
  // The id of a day in a series holds the id of its template, by which the series itself is found.
  const series = recurringTasks.find(hasId(parseRecurringId(editingTask?.id)?.templateId))
  // True for a day whose series belongs to somebody else. Without a series it is false, not
  // undefined.
  const isDayAlone = series !== undefined && !isVisibleForUser(series)
  // Holds as long as the draft repeats by the rule it was opened with. Choosing another one turns
  // it false, and choosing the first one again turns it back.
  const isOfSeries = series !== undefined && sameRule(newTask.recurrence, openedWith().form?.recurrence)
  // The present day at noon stands in for the time of day, so these texts change with the day and
  // not with each minute. An hour more or less, as when clocks change, doesn't move noon to
  // another day.
  const texts = { t, language, now: dayAtNoon(today), formatTime }
  return editorView({ newTask, editingTask, goalsProjectsEnabled, isShared, isDayAlone, isOfSeries, host, ...texts })
}

interface TaskFieldsProps {
  view: ReturnType<typeof editorView>
  isInSheet: boolean
}

/** Everything that can be said about a task. */
export function TaskFields({ view, isInSheet }: TaskFieldsProps) {
  const { t } = useTranslation()
  const { mobileEditingTask, leftOver, dropLeftOver } = useAppContext()
  // One value for the whole form, so at most one field is open: opening "time" while "date" is
  // open replaces it, and closes the date.
  const [openField, setOpenField] = useState<FieldId | null>(null)
  // The field for the end is there as soon as the draft has a rule. Until then NoRecurrenceEnds
  // holds its place, but just while the repeat field is open.
  const hasRule = view.fields.some(({ id }) => id === 'ends')
  return (
    <>
      {mobileEditingTask?.source_app === lastZelvoId && (
        <p className="flex items-center gap-2 text-sm text-soft">
          <LastZelvoIcon size={14} />
          {t('task.addedByLastZelvo')}
        </p>
      )}
      {leftOver && (
        // A day or an hour that comes back is no longer seen while one writes notes.
        <div
          data-in-sight={leftOver.isPlanned || undefined}
          className={`z-1 -my-2 bg-surface py-2 data-in-sight:sticky short:static data-in-sight:each:flex-nowrap ${isInSheet ? 'top-13' : '-top-6'}`}
        >
          <LeftOverNotice onDrop={dropLeftOver} />
        </div>
      )}
      <LeftOverNotes isInSheet={isInSheet} />
      <TitleField isInSheet={isInSheet} />
      <div className={`grid gap-3 ${isInSheet ? 'grid-cols-2' : 'grid-cols-[4fr_4fr_5fr]'}`}>
        {view.fields.map(field => (
          <Fragment key={field.id}>
            <FieldCell {...field} isInSheet={isInSheet} isOpen={openField === field.id} open={setOpenField} />
            {/* Else the first weekday that is pressed would push the others away. */}
            {field.id === 'repeat' && openField === 'repeat' && !hasRule && <NoRecurrenceEnds />}
          </Fragment>
        ))}
      </div>
      <TaskModalNotesSection />
    </>
  )
}

interface FieldCellProps extends EditorField, Pick<FieldProps, 'isInSheet' | 'isOpen'> {
  /**
   * Null closes whichever field is open. It is given the state setter itself, which stays the same
   * between drawings; an arrow function made in TaskFields would be new each time and defeat the
   * memo.
   */
  open(id: FieldId | null): void
}

/** Takes its field as single values: a time that is typed into the title leaves the other fields as they are. */
const FieldCell = memo(function FieldCell({ isInSheet, isOpen, open, ...field }: FieldCellProps) {
  // Looked up in a table outside the component, so the type stays the same between drawings and
  // the field keeps its state. One made here would be mounted afresh each time.
  const Field = fields[field.id]
  return (
    <div className={`grid grid-cols-1 ${field.isWide ? 'col-span-full' : ''}`}>
      <Field field={field} isInSheet={isInSheet} isOpen={isOpen} setOpen={opens => open(opens ? field.id : null)} />
    </div>
  )
})
