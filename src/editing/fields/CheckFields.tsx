/*
 * Two yes-or-no fields of the new task, drawn by one shared check box. Each reads its flag from
 * the draft and counts it as on only when it is exactly true, so an unset flag shows unchecked.
 * The box keeps no state: a press changes the draft, and the mark follows from the next render.
 */
import { Check } from 'lucide-react'
import { useId } from 'react'
import { useAppContext } from '../../core'
import { type EditorField, toggledAllDay } from '../editorModel'
import { useNewTask } from '../newTaskContext'
import type { FieldProps } from './FieldButton'

export function AllDayField({ field }: FieldProps) {
  const { setNewTask } = useAppContext()
  const { isAllDay } = useNewTask()
  // toggledAllDay is given the whole draft and not just the flag, as setNewTask calls it with the
  // current task.
  return <CheckBox field={field} isChecked={isAllDay === true} onToggle={() => setNewTask(toggledAllDay)} />
}

/** A task of a project may wait there without a day. */
export function UnscheduledField({ field }: FieldProps) {
  const { setNewTask } = useAppContext()
  const { keepUnscheduled } = useNewTask()
  // An unset flag becomes true on the first press, since the negation of undefined is true.
  return (
    <CheckBox
      field={field}
      isChecked={keepUnscheduled === true}
      onToggle={() => setNewTask(task => ({ ...task, keepUnscheduled: !task.keepUnscheduled }))}
    />
  )
}

interface CheckBoxProps {
  field: EditorField
  isChecked: boolean
  /**
   * Carries no new value: the caller flips its own flag.
   */
  onToggle(): void
}

/** Pressed by Enter: in the form, Space is taken. */
function CheckBox({ field: { label, text, isDisabled }, isChecked, onToggle }: CheckBoxProps) {
  // One id serves two elements, the label as it is and the hint with `-hint` added. So the label
  // alone names the box, and the hint is its description.
  const id = useId()
  return (
    // biome-ignore lint/a11y/useSemanticElements: a real one answers to Space alone
    <button
      type="button"
      role="checkbox"
      aria-checked={isChecked}
      aria-labelledby={id}
      aria-describedby={text && `${id}-hint`}
      disabled={isDisabled}
      onClick={onToggle}
      className="group flex min-h-touch items-center gap-2.5 self-end rounded-md px-1 text-left disabled:text-soft"
    >
      <span className="grid size-5.5 shrink-0 place-items-center rounded-sm border border-edge bg-surface text-on-accent transition-colors group-enabled:group-hover:border-accent group-aria-checked:border-accent group-aria-checked:bg-accent group-disabled:border-line group-disabled:bg-well group-disabled:text-soft">
        {isChecked && <Check size={16} />}
      </span>
      <span className="flex flex-wrap items-baseline gap-x-1.5">
        <span id={id}>{label}</span>
        {text && (
          <span id={`${id}-hint`} className="text-sm text-soft">
            {text}
          </span>
        )}
      </span>
    </button>
  )
}
