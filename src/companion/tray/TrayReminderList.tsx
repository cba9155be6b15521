/*
 * Shows the reminders that the desktop shell pushes to the tray window, one row each, with buttons
 * to complete, snooze or dismiss. A button never edits the list held here: it sends a background
 * action, and a row goes only when the shell pushes a new list. Completing a task runs through the
 * `toggleComplete` that is passed in.
 */
import { AlarmClock, Bell, Check, type LucideIcon, X } from 'lucide-react'
import { useEffect, useState } from 'react'
import { desktopBridge } from '../../platform/bridges'
import { type ActiveReminder, snoozeMinutes } from '../../reminders'
import type { TaskId } from '../../tasks'
import { useTranslation } from '../../ui/useTranslation'
import { sendBackgroundAction } from './sendActions'

/** The reminders that the main window shows. */
export function TrayReminderList({ toggleComplete }: { toggleComplete(id: TaskId): void }) {
  const { t } = useTranslation()
  const [reminders, setReminders] = useState<ActiveReminder[]>([])
  // Subscribes once. Without a bridge, or with one that lacks `onReminders`, the chain ends in
  // undefined and the list stays empty. A value that is not an array counts as no reminders.
  useEffect(
    () => desktopBridge()?.onReminders?.(list => setReminders(Array.isArray(list) ? (list as ActiveReminder[]) : [])),
    [],
  )
  // Has to stay below the hooks: React needs the same ones on each render, and this exit comes and
  // goes with the list.
  if (reminders.length === 0) return null
  const dismiss = (reminderId: string) => sendBackgroundAction({ action: 'dismiss-reminder', reminderId })
  return (
    <ul
      aria-label={t('settings.notifications')}
      className="max-h-40 shrink-0 ruled each:border-black/20 overflow-y-auto bg-yellow-400 text-black"
    >
      {reminders.map(reminder => {
        const { id, taskId, taskTitle, message, type, isCalendarEvent, canSnooze } = reminder
        return (
          <li key={id} className="flex items-center gap-2 pl-3 text-sm">
            <Bell size={16} className="shrink-0" />
            <p className="min-w-0 grow py-1.5">
              <span title={taskTitle} className="block truncate font-medium">
                {taskTitle}
              </span>
              {message}
            </p>
            {type === 'end' && !isCalendarEvent && (
              <RowButton
                Icon={Check}
                label={t('sched.markComplete')}
                onPress={() => {
                  // Two separate messages: completing says nothing about the reminder, so its
                  // dismissal is sent as well.
                  toggleComplete(taskId)
                  dismiss(id)
                }}
              />
            )}
            {canSnooze && (
              <RowButton
                Icon={AlarmClock}
                label={t('reminders.snoozeMinutes', { count: snoozeMinutes })}
                onPress={() => sendBackgroundAction({ action: 'snooze-reminder', reminder })}
              />
            )}
            <RowButton Icon={X} label={t('common.dismiss')} onPress={() => dismiss(id)} />
          </li>
        )
      })}
    </ul>
  )
}

/**
 * The button shows an icon alone, so `label` is both its accessible name and its tooltip.
 */
const RowButton = ({ Icon, label, onPress }: { Icon: LucideIcon; label: string; onPress(): void }) => (
  <button
    type="button"
    aria-label={label}
    title={label}
    onClick={onPress}
    className="grid size-touch shrink-0 place-items-center outline-black -outline-offset-2"
  >
    <Icon size={18} />
  </button>
)
