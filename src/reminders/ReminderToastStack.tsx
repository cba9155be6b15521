/*
 * Shows the active reminders as a floating list, reads new ones aloud and offers the actions on
 * each. The list is watched from the feature context, and every action goes back through that
 * context, so rows hold no state of their own. The stack is rendered through a portal into the
 * panel that covers the page or, without one, into the body. Only the first few reminders get a
 * row, while the spoken text is made from the full list.
 */
import { AlarmClock, Check, type LucideIcon, X } from 'lucide-react'
import { type CSSProperties, type ReactNode, useEffect, useState } from 'react'
import { createPortal } from 'react-dom'
import { pageParameters, useAppContext, useFeatureContext, useWatched } from '../core'
import { taskColorHex } from '../lib/taskColors'
import { Button } from '../ui/Button'
import { useCoveringPanel } from '../ui/escapeStack'
import { IconButton } from '../ui/IconButton'
import { sayAloud } from '../ui/sayAloud'
import { useToastReach } from '../ui/Toast'
import { useKeptFocus } from '../ui/useKeptFocus'
import { useLanguage } from '../ui/useLanguage'
import { useTranslation } from '../ui/useTranslation'
import type { ActiveReminder } from './activeReminders'
import { snoozeMinutes } from './useReminders'

/**
 * The list is cut from its front: with seven reminders the last two have no row until earlier ones
 * are gone.
 */
const mostShown = 5

/** What the stack and its margin take of a wide window. */
const columnWidth = 488

/**
 * Read once when the module loads, so the class string below is fixed for the life of the page.
 */
const isClassic = pageParameters.layout === 'classic'
/** Above what stands at the lower right: on phones the bars, elsewhere the classic layout's buttons. */
const placeOnPage = `w-116 ${isClassic ? 'min-[721px]:bottom-[max(10.75rem,var(--toasts))]!' : 'bottom-[max(1.5rem,var(--toasts))]'} max-desk:bottom-[max(8.5rem+env(safe-area-inset-bottom),var(--toasts))] max-desk:short:bottom-[max(4.5rem,var(--toasts))]!`
/** Beside the dial's ring. */
const placeOnCover = 'w-92 bottom-[max(1.5rem,env(safe-area-inset-bottom))]'

/**
 * The reminders on show. They lie under dialogs, which would else be hard to use, but above whatever covers the page for
 * hours, and leave most of a phone's day in sight. `children` stands beneath them.
 */
export function ReminderToastStack({ children }: { children?: ReactNode }) {
  const { t } = useTranslation()
  const { activeReminders: active, dismissAllReminders } = useFeatureContext()
  const activeReminders = useWatched(active)
  // Zero or negative while everything fits, hence the check for more than zero below. Seven
  // reminders give 2, three give -2.
  const hidden = activeReminders.length - mostShown
  // Decides two things that must agree: where the portal is attached, and which width and bottom
  // margin the stack takes.
  const cover = useCoveringPanel()
  // A reach of 0 stays 0, since the eight pixels of gap are added only to another value. The max()
  // in the page's bottom classes then falls back to its fixed margin; a reach of 100 gives 108px.
  const toastReach = useToastReach(columnWidth)
  useSpokenReminders(activeReminders)
  // The language and focus hooks are called within this JSX, so an early return above it would
  // change the order of hooks between renders.
  return createPortal(
    <div
      lang={useLanguage()}
      className={`pointer-events-none fixed top-[max(0.5rem,env(safe-area-inset-top))] right-6 z-floating flex flex-col items-end gap-2 each:pointer-events-auto each:first:mt-auto max-desk:inset-x-3 max-desk:w-auto short:overflow-y-auto ${cover ? placeOnCover : placeOnPage}`}
      style={{ '--toasts': `${toastReach && toastReach + 8}px` } as CSSProperties}
      {...useKeptFocus()}
    >
      {activeReminders.length > 0 && (
        <section
          aria-label={t('settings.notifications')}
          className="@container flex min-h-0 w-full animate-appear flex-col ruled rounded-lg border bg-surface shadow-float max-desk:max-h-[40dvh] short:not-last:shrink-0"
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
    cover ?? document.body,
  )
}

/** Each is read out once. */
function useSpokenReminders(reminders: ActiveReminder[]) {
  const { t } = useTranslation()
  // One set for the life of the stack, changed in place because nothing drawn depends on it. It
  // belongs to the component outside the portal, so it outlasts a change of the portal's target,
  // which rebuilds everything inside. Ids are not removed: a reminder that returns under the same
  // id stays silent.
  const [spoken] = useState(() => new Set<string>())
  useEffect(() => {
    // The effect also runs when the list changes for another reason or the translation function
    // does; this filter keeps such runs from repeating anything.
    const news = reminders.filter(({ id }) => !spoken.has(id))
    for (const { id } of news) spoken.add(id)
    // Reminders without a row are included. Several that arrive together become one announcement,
    // so that they are not spoken as separate, competing ones.
    const texts = news.map(({ taskTitle, message }) => `${taskTitle}${t('common.colon')}${message}`)
    if (texts.length > 0) sayAloud(texts.join(t('common.stop')))
  }, [reminders, spoken, t])
}

/**
 * Besides dismissing, a row offers at most one more action: completing belongs to reminders of
 * type "end", and those are never given `canSnooze`.
 */
function ReminderToast({ reminder }: { reminder: ActiveReminder }) {
  const { t } = useTranslation()
  const { formatTime } = useAppContext()
  const { snoozeReminder, dismissReminder, completeOverSession } = useFeatureContext()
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
              // Completing takes the task's id, dismissing the reminder's own. They are not
              // interchangeable, as one task can have several reminders.
              completeOverSession(taskId)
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
  /**
   * Serves as tooltip and as text. Below 26rem the text is hidden from sight only, so it still
   * names the button for screen readers.
   */
  label: string
  onPress(): void
}

/** In a narrow list, an icon leaves room for the title. */
const ToastAction = ({ Icon, label, onPress }: ToastActionProps) => (
  <Button look="text" title={label} className="min-w-touch px-2 text-sm" onClick={onPress}>
    <Icon size={18} aria-hidden className="@min-[26rem]:hidden" />
    <span className="@max-[26rem]:sr-only">{label}</span>
  </Button>
)
