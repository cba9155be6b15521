import type { PlayUISound } from '../core'
import { desktopBridge, phoneBridge } from '../platform/bridges'
import { claim } from '../platform/locks'
import { notificationPermission, type SystemNotification, showNotification } from '../platform/notifications'
import type { ActiveReminder } from './activeReminders'
import { promptMs } from './dueReminders'
import type { ReminderSettings } from './reminderSettings'

export interface Alert extends SystemNotification {
  id: string
  /** The moment at which a phone's shell tells it by itself. */
  at?: number
  until: number
  /** What a phone's shell is told of; it knows the times of everything else. */
  reminder?: ActiveReminder
}

interface Channels {
  playUISound: PlayUISound
  reminderSettings: ReminderSettings
}

const dayMs = 86_400_000

export const canNotify = ({ browserNotifications }: ReminderSettings) =>
  browserNotifications && notificationPermission() === 'granted'

/** What a phone's page has slept through, its shell has told in time. */
const wasTold = ({ at }: Alert, now: number) =>
  at !== undefined && now - at >= promptMs && Boolean(phoneBridge()?.syncReminders)

/** Every window shows a reminder, but only one sounds and notifies. One that wakes later finds its name still taken. */
export async function alertUser(news: Alert[], { playUISound, reminderSettings }: Channels): Promise<void> {
  const now = Date.now()
  const untold = news.filter(alert => !wasTold(alert, now))
  const claims = await Promise.all(untold.map(({ id, until }) => claim(`reminder ${id}`, Math.min(until - now, dayMs))))
  const own = untold.filter((_, index) => claims[index])
  if (own.length === 0) return
  playUISound('reminder')
  // The tray shows nothing of the weekly review, which has no such moment.
  if (own.some(({ at }) => at !== undefined)) desktopBridge()?.setTrayIndicator?.(true)
  for (const { reminder, ...notification } of own) {
    if (canNotify(reminderSettings)) showNotification(notification)
    if (!reminder) continue
    const { title, body } = notification
    const { id, taskId, type, isCalendarEvent } = reminder
    phoneBridge()?.showTaskNotification?.(id, String(taskId), title, body, type, isCalendarEvent)
  }
}
