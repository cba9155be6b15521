/*
 * Shows the day of the new task on a button and opens a date picker to change it. The form holds
 * the open state, and the day goes straight into the draft.
 */
import { useAppContext } from '../../core'
import { useNewTask } from '../newTaskContext'
import { DatePickerModal } from '../pickers/DatePickerModal'
import { FieldButton, type FieldProps } from './FieldButton'

export function DateField({ field, isOpen, setOpen }: FieldProps) {
  const { setNewTask } = useAppContext()
  const { date } = useNewTask()
  return (
    <>
      <FieldButton field={field} onClick={() => setOpen(true)} />
      {isOpen && (
        <DatePickerModal
          value={date}
          onChange={day => setNewTask(task => ({ ...task, date: day }))}
          onClose={() => setOpen(false)}
        />
      )}
    </>
  )
}
