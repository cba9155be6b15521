import type { ComponentProps } from 'react'
import { useAppContext } from '../../core'
import { toDateKey } from '../../lib/civilDate'
import { formatDateForLocale } from '../../lib/localeText'
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'
import { DayHabitRings } from './DayHabitRings'
import { DayHeaderActions } from './DayHeaderActions'
import { dayHeadId } from './dayHeadId'

interface DayHeaderProps extends ComponentProps<'div'> {
  date: Date
  /** What is shown of the day, when it isn't the whole. */
  hours?: string
}

/** The head of one day; a press adds a task to it. Whoever drops things on it hands in the handlers. */
export function DayHeader({ date, hours, className = '', ...cell }: DayHeaderProps) {
  const { t } = useTranslation()
  const language = useLanguage()
  const { today, openNewAllDayTask, isPhoneLayout } = useAppContext()
  const dateStr = toDateKey(date)
  const isToday = dateStr === today
  return (
    <div
      data-day-header={dateStr}
      data-today={isToday || undefined}
      className={`relative flex min-h-[var(--header-row-height,2.5rem)] flex-col items-center justify-center px-3 max-zoomed-phone:min-w-min max-zoomed-phone:px-0 max-zoomed-phone:py-1 ${isToday ? 'bg-accent-well' : 'bg-surface'} ${className}`}
      {...cell}
    >
      {/* A phone names the day right above. Beside large text, the date may take two lines. */}
      <span
        className={`flex items-center gap-x-2 ${isPhoneLayout ? 'flex-wrap justify-center text-sm/6 whitespace-nowrap text-balance max-zoomed-phone:leading-5 max-zoomed-phone:whitespace-normal' : 'leading-6 font-semibold'} ${isToday ? 'text-accent' : ''}`}
      >
        {/* This button covers the whole head, beneath the others. */}
        <button
          id={dayHeadId(dateStr)}
          type="button"
          title={`${t('task.addTask')}${t('common.colon')}${t('task.allDay')}`}
          onClick={() => openNewAllDayTask(dateStr)}
          className="after:absolute after:inset-0 hover:after:bg-ink/5"
        >
          {formatDateForLocale(date, { weekday: 'short', month: 'short', day: 'numeric' }, language)}
        </button>
        {hours && <span className="font-normal">· {hours}</span>}
        <DayHeaderActions dateStr={dateStr} />
      </span>
      <DayHabitRings dateStr={dateStr} />
    </div>
  )
}
