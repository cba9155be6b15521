import type { TFunction } from 'i18next'
import { useEffect, useLayoutEffect, useMemo } from 'react'
import { type PlayUISound, pageParameters, useCommands, useHandedState, useWatchableState } from '../core'
import { sameData } from '../lib/canonicalJson'
import { nextFrame } from '../platform/pageTime'
import { isTrayWindow } from '../platform/trayWindow'
import type { TaskId } from '../tasks'
import { type ActiveReminder, activeReminder } from './activeReminders'
import { type Alert, alertUser, canNotify } from './alertUser'
import { type Look, lookForReminders } from './dueReminders'
import type { SchedulePlanner } from './phoneSchedule'
import { sessionReminders, sessionText } from './sessionReminders'
import { type Reminder, remindersOn } from './triggers'

interface RemindersInput extends SchedulePlanner {
  dataLoaded: boolean
  currentTime: Date
  today: string
  t: TFunction
  playUISound: PlayUISound
  formatTime(time: string | null): string
  /** An edge is being pulled: where the task will stand isn't known yet. */
  isPullingEdge(): boolean
  moveTaskLater(id: TaskId, minutes: number): void
}

export const snoozeMinutes = 15

const dismissalChannel = 'dismissed-reminders'
const none: never[] = []
const neverLooked: Look = { at: null, told: [] }

interface Last {
  look: Look
  /** By reminder, when it was shown. */
  shown: Record<string, number>
}

/** Reminds of today's tasks and focus sessions, as the clock ticks. */
export function useReminders(input: RemindersInput) {
  const { dataLoaded, currentTime, today, t, reminderSettings } = input
  const { tasks, recurringTasks, isVisibleForUser } = input
  const isActive = dataLoaded && !isTrayWindow()
  // A reload that the planner makes by itself hands it over.
  const [last] = useHandedState<Last>('reminders', { look: neverLooked, shown: {} })
  // Toasts come with a tick, and only they are drawn again.
  const [activeReminders, setActiveReminders] = useWatchableState<ActiveReminder[]>(none)

  // On a journey, the same times of the day are other moments.
  const clockOffset = currentTime.getTimezoneOffset()
  const reminders: Reminder[] = useMemo(
    () =>
      isActive && reminderSettings.enabled
        ? remindersOn(today, { tasks, recurringTasks, isVisibleForUser, reminderSettings })
        : none,
    [isActive, today, tasks, recurringTasks, isVisibleForUser, reminderSettings, clockOffset],
  )
  const { show, look, forget, ...commands } = useCommands({
    /** One stands only while its task is open and still has that moment. */
    show() {
      const { shown } = last
      const time = currentTime.getTime()
      const standing =
        reminderSettings.inAppToasts === false
          ? none
          : reminders
              .filter(({ id, until }) => id in shown && time < until)
              // All-day ones stay until they are dismissed, and must not hide the others.
              .toSorted((a, b) => Number(a.type === 'morning') - Number(b.type === 'morning') || a.at - b.at)
              .map(reminder => activeReminder(reminder, shown[reminder.id] ?? reminder.at, time, t))
      setActiveReminders(known => (sameData(known, standing) ? known : standing))
    },
    look() {
      if (input.isPullingEdge()) return
      const time = currentTime.getTime()
      const sessions = sessionReminders(input, currentTime)
      const { due, look } = lookForReminders([...reminders, ...sessions], last.look, currentTime)
      last.look = look

      const dueTasks = due.filter(reminder => 'task' in reminder)
      if (dueTasks.length > 0) {
        const fired = new Set(dueTasks.map(reminder => reminder.of))
        const others = reminders.filter(reminder => !fired.has(reminder.of)).map(({ id }) => id)
        last.shown = {
          ...Object.fromEntries(Object.entries(last.shown).filter(([id]) => others.includes(id))),
          ...Object.fromEntries(dueTasks.map(({ id }) => [id, time])),
        }
        // The clock's own frame is full: the toasts get the next one.
        nextFrame().then(show)
      }
      // The calm layout shows nothing of a session that a sound could mean.
      const dueSessions = due.filter(reminder => 'project' in reminder)
      const tellsSessions = pageParameters.layout === 'classic' || canNotify(reminderSettings)
      alertUser(
        [
          ...dueTasks.map(reminder => taskNews(activeReminder(reminder, time, time, t), reminder, input)),
          ...(tellsSessions ? dueSessions : []).map(reminder => ({
            id: reminder.id,
            at: reminder.at,
            until: reminder.until,
            title: 'hyperZELVO',
            body: sessionText(reminder, time, input, t),
            tag: `hz-session-${reminder.project.id}`,
          })),
        ],
        input,
      )
    },
    /** What another window has dismissed, this one may not even have shown. */
    forget(ids: string[]) {
      last.look = { ...last.look, told: [...last.look.told, ...ids] }
      last.shown = Object.fromEntries(Object.entries(last.shown).filter(([id]) => !ids.includes(id)))
      show()
    },
    /** Puts a task off. The reminder's toast goes with the old time, and would come back with it. */
    snoozeReminder({ id }: Pick<ActiveReminder, 'id'>) {
      const reminder = activeReminders.now().find(reminder => reminder.id === id)
      if (reminder?.canSnooze) input.moveTaskLater(reminder.taskId, snoozeMinutes)
    },
    dismissReminder: (id: string) => dismiss([id]),
    dismissAllReminders: () => dismiss(activeReminders.now().map(({ id }) => id)),
  })

  function dismiss(ids: string[]) {
    forget(ids)
    const channel = new BroadcastChannel(dismissalChannel)
    channel.postMessage(ids)
    channel.close()
  }

  useEffect(() => {
    const channel = new BroadcastChannel(dismissalChannel)
    channel.onmessage = ({ data }) => forget(data)
    return () => channel.close()
  }, [forget])

  useLayoutEffect(show, [show, reminders, reminderSettings, currentTime, t])
  useEffect(() => {
    if (isActive) look()
  }, [isActive, currentTime, look])

  return { activeReminders, ...commands }
}

function taskNews(reminder: ActiveReminder, { at, until }: Reminder, { formatTime }: RemindersInput): Alert {
  const { id, taskId, taskTitle, message, isLate, startTime } = reminder
  const body = isLate ? [message, formatTime(startTime)].join(' · ') : message
  return { id, at, until, title: taskTitle, body, tag: String(taskId), reminder }
}
