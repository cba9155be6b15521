import { AlarmClock, Check, type LucideIcon, X } from 'lucide-react'
import { type ReactNode, useEffect, useState } from 'react'
import { createPortal } from 'react-dom'
import { pageParameters, useAppContext, useFeatureContext, useWatched } from '../core'
import { taskColorHex } from '../lib/taskColors'
import { Button } from '../ui/Button'
import { IconButton } from '../ui/IconButton'
import { sayAloud } from '../ui/sayAloud'
import { useKeptFocus } from '../ui/useKeptFocus'
import { useLanguage } from '../ui/useLanguage'
import { useTranslation } from '../ui/useTranslation'
import type { ActiveReminder } from './activeReminders'
import { snoozeMinutes } from './useReminders'

const mostShown = 5

/** Above what stands at the lower right: on phones the bars, elsewhere the classic layout's buttons. */
const place = `max-desk:bottom-[calc(8.5rem+env(safe-area-inset-bottom))] ${pageParameters.layout === 'classic' ? 'bottom-37' : 'bottom-6'}`

/**
 * The reminders on show. They lie under dialogs, which would else be hard to use, and leave most of a phone's day in
 * sight. `children` stands beneath them.
 */
export function ReminderToastStack({ children }: { children?: ReactNode }) {
  const { t } = useTranslation()
  const { activeReminders: active, dismissAllReminders } = useFeatureContext()
  const activeReminders = useWatched(active)
  const hidden = activeReminders.length - mostShown
  useSpokenReminders(activeReminders)
  return createPortal(
    <div
      lang={useLanguage()}
      className={`pointer-events-none fixed right-6 z-floating flex w-116 flex-col items-end gap-2 each:pointer-events-auto max-desk:inset-x-3 max-desk:w-auto ${place}`}
      {...useKeptFocus()}
    >
      {activeReminders.length > 0 && (
        <section
          aria-label={t('settings.notifications')}
          className="flex w-full animate-appear flex-col ruled rounded-lg border bg-surface shadow-float max-desk:max-h-[40dvh]"
        >
          {activeReminders.length > 1 && (
            <div className="flex items-center justify-end gap-2 pr-1 text-sm">
              {hidden > 0 && <span className="text-soft">{t('reminders.more', { count: hidden })}</span>}
              <Button look="text" className="px-3" onClick={dismissAllReminders}>
                {t('reminders.dismissAll')}
              </Button>
            </div>
          )}
          <ul className="ruled overflow-y-auto overscroll-contain">
            {activeReminders.slice(0, mostShown).map(reminder => (
              <ReminderToast key={reminder.id} reminder={reminder} />
            ))}
          </ul>
        </section>
      )}
      {children}
    </div>,
    document.body,
  )
}

/** Each is read out once. */
function useSpokenReminders(reminders: ActiveReminder[]) {
  const [spoken] = useState(() => new Set<string>())
  useEffect(() => {
    const news = reminders.filter(({ id }) => !spoken.has(id))
    for (const { id } of news) spoken.add(id)
    if (news.length > 0) sayAloud(news.map(({ taskTitle, message }) => `${taskTitle}: ${message}`).join('. '))
  }, [reminders, spoken])
}

function ReminderToast({ reminder }: { reminder: ActiveReminder }) {
  const { t } = useTranslation()
  const { formatTime, completeById } = useAppContext()
  const { snoozeReminder, dismissReminder } = useFeatureContext()
  const { id, taskId, taskTitle, taskColor, startTime, message, type, isCalendarEvent, canSnooze } = reminder
  return (
    <li data-row className="flex min-h-14 items-center gap-3 py-1 pr-1 pl-4">
      <span className="size-2.5 shrink-0 rounded-full" style={{ backgroundColor: taskColorHex(taskColor) }} />
      <div className="min-w-0 grow">
        <p title={taskTitle} className="truncate font-medium">
          {taskTitle}
        </p>
        <p className="text-sm/5 text-soft">{[formatTime(startTime), message].filter(Boolean).join(' · ')}</p>
      </div>
      <div className="flex shrink-0 items-center">
        {type === 'end' && !isCalendarEvent && (
          <ToastAction
            Icon={Check}
            label={t('focus.complete')}
            onPress={() => {
              completeById(taskId)
              dismissReminder(id)
            }}
          />
        )}
        {canSnooze && (
          <ToastAction
            Icon={AlarmClock}
            label={t('reminders.snoozeMinutes', { count: snoozeMinutes })}
            onPress={() => snoozeReminder(reminder)}
          />
        )}
        <IconButton label={t('common.dismiss')} onClick={() => dismissReminder(id)}>
          <X size={18} />
        </IconButton>
      </div>
    </li>
  )
}

interface ToastActionProps {
  Icon: LucideIcon
  label: string
  onPress(): void
}

/** On phones, an icon leaves room for the title. */
const ToastAction = ({ Icon, label, onPress }: ToastActionProps) => (
  <Button look="text" title={label} className="min-w-touch px-2 text-sm" onClick={onPress}>
    <Icon size={18} aria-hidden className="desk:hidden" />
    <span className="max-desk:sr-only">{label}</span>
  </Button>
)
