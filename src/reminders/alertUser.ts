import type { PlayUISound } from '../core'
import { desktopBridge, phoneBridge } from '../platform/bridges'
import { claim } from '../platform/locks'
import { notificationPermission, type SystemNotification, showNotification } from '../platform/notifications'
import type { ActiveReminder } from './activeReminders'
import type { ReminderSettings } from './reminderSettings'

export interface Alert extends SystemNotification {
  id: string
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

/** Every window shows a reminder, but only one sounds and notifies. One that wakes later finds its name still taken. */
export async function alertUser(news: Alert[], { playUISound, reminderSettings }: Channels): Promise<void> {
  const now = Date.now()
  const claims = await Promise.all(news.map(({ id, until }) => claim(`reminder ${id}`, Math.min(until - now, dayMs))))
  const own = news.filter((_, index) => claims[index])
  if (own.length === 0) return
  playUISound('reminder')
  desktopBridge()?.setTrayIndicator?.(true)
  for (const { reminder, ...notification } of own) {
    if (canNotify(reminderSettings)) showNotification(notification)
    if (!reminder) continue
    const { title, body } = notification
    const { id, taskId, type, isCalendarEvent } = reminder
    phoneBridge()?.showTaskNotification?.(id, String(taskId), title, body, type, isCalendarEvent)
  }
}
