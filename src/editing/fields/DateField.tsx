import { useAppContext } from '../../core'
import { DatePickerModal } from '../pickers/DatePickerModal'
import { FieldButton, type FieldProps } from './FieldButton'

export function DateField({ field, isOpen, setOpen }: FieldProps) {
  const { newTask, setNewTask } = useAppContext()
  return (
    <>
      <FieldButton field={field} onClick={() => setOpen(true)} />
      {isOpen && (
        <DatePickerModal
          value={newTask.date}
          onChange={date => setNewTask(task => ({ ...task, date }))}
          onClose={() => setOpen(false)}
        />
      )}
    </>
  )
}
