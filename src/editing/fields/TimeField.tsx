/*
 * Shows the start time of the new task on a button and opens a time picker to change it.
 */
import { useAppContext } from '../../core'
import { useNewTask } from '../newTaskContext'
import { TimePickerDialog } from '../pickers/TimePickerDialog'
import { FieldButton, type FieldProps } from './FieldButton'

export function TimeField({ field, isOpen, setOpen }: FieldProps) {
  const { setNewTask, isTablet, use24HourClock } = useAppContext()
  const { startTime } = useNewTask()
  // The nine o'clock is only where the picker starts when no time is set; the draft changes when
  // the picker reports a time.
  return (
    <>
      <FieldButton field={field} onClick={() => setOpen(true)} />
      {isOpen && (
        <TimePickerDialog
          value={startTime || '09:00'}
          onChange={time => setNewTask(task => ({ ...task, startTime: time }))}
          onClose={() => setOpen(false)}
          isTablet={isTablet}
          use24HourClock={use24HourClock}
        />
      )}
    </>
  )
}
