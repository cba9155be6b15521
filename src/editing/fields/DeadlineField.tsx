/*
 * Sets or clears the deadline of the new task from a menu of near days. Outside the sheet the menu
 * also leads to a month picker, which has its own open state because the menu closes before it
 * appears. Menu rows and month both end in `setDeadline`.
 */
import { CalendarDays, CalendarSearch, X } from 'lucide-react'
import { useState } from 'react'
import { flushSync } from 'react-dom'
import { useAppContext } from '../../core'
import { addDays, toDateKey } from '../../lib/civilDate'
import { useTranslation } from '../../ui/useTranslation'
import { useNewTask } from '../newTaskContext'
import { DatePickerModal } from '../pickers/DatePickerModal'
import type { FieldProps } from './FieldButton'
import { FieldMenu, MenuRow } from './FieldMenu'

export function DeadlineField(props: FieldProps) {
  const { t } = useTranslation()
  const { setNewTask } = useAppContext()
  const { deadline } = useNewTask()
  // Apart from `isOpen`, which belongs to the menu: the month has to stay while the menu is
  // closed.
  const [isInMonth, setInMonth] = useState(false)
  const { isInSheet, setOpen } = props
  // The three quick days count from here. Next week is seven days on, so on a Wednesday it means
  // the following Wednesday and not the start of a week.
  const today = toDateKey(new Date())

  // Null takes the deadline away. A call from the month finds the menu closed already, so the
  // second step changes nothing there.
  const setDeadline = (day: string | null) => {
    setNewTask(task => ({ ...task, deadline: day }))
    setOpen(false)
  }
  const openMonth = () => {
    // The menu gives the focus back first: after the month, it is there again.
    flushSync(() => setOpen(false))
    // Has to come after the flush: set together with the closing, the month would appear in the
    // same render in which the menu goes.
    setInMonth(true)
  }
  return (
    <>
      <FieldMenu {...props} menuClassName="right-0 min-w-48 p-1">
        <MenuRow onClick={() => setDeadline(today)}>
          <CalendarDays size={18} />
          {t('common.today')}
        </MenuRow>
        <MenuRow onClick={() => setDeadline(addDays(today, 1))}>
          <CalendarDays size={18} />
          {t('common.tomorrow')}
        </MenuRow>
        <MenuRow onClick={() => setDeadline(addDays(today, 7))}>
          <CalendarDays size={18} />
          {t('common.nextWeek')}
        </MenuRow>
        {!isInSheet && (
          <>
            <hr className="my-1" />
            <MenuRow onClick={openMonth}>
              <CalendarSearch size={18} />
              {t('goals.selectDate')}
            </MenuRow>
          </>
        )}
        {deadline && (
          <>
            <hr className="my-1" />
            <MenuRow onClick={() => setDeadline(null)}>
              <X size={18} />
              {t(isInSheet ? 'common.clear' : 'task.clearDeadline')}
            </MenuRow>
          </>
        )}
      </FieldMenu>
      {isInMonth && (
        <DatePickerModal value={deadline || today} onChange={setDeadline} onClose={() => setInMonth(false)} />
      )}
    </>
  )
}
