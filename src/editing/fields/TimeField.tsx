import { useAppContext } from '../../core'
import { TimePickerDialog } from '../pickers/TimePickerDialog'
import { FieldButton, type FieldProps } from './FieldButton'

export function TimeField({ field, isOpen, setOpen }: FieldProps) {
  const { newTask, setNewTask, isTablet, use24HourClock } = useAppContext()
  return (
    <>
      <FieldButton field={field} onClick={() => setOpen(true)} />
      {isOpen && (
        <TimePickerDialog
          value={newTask.startTime || '09:00'}
          onChange={startTime => setNewTask(task => ({ ...task, startTime }))}
          onClose={() => setOpen(false)}
          isTablet={isTablet}
          use24HourClock={use24HourClock}
        />
      )}
    </>
  )
}
