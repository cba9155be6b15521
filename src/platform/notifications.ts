import { isDesktopShell } from './bridges'

const watchers = new Set<() => void>()

/** Null where the page has no notifications. */
export const notificationPermission = () => ('Notification' in window ? Notification.permission : null)

/** Tells of an answer to the page's question, and of changes in the browser's own settings. */
export function watchNotificationPermission(onChange: () => void): () => void {
  watchers.add(onChange)
  const status = navigator.permissions?.query({ name: 'notifications' }).catch(() => null)
  status?.then(status => status?.addEventListener('change', onChange))
  return () => {
    watchers.delete(onChange)
    status?.then(status => status?.removeEventListener('change', onChange))
  }
}

/** Whether the user lets the system show notifications; null where there are none. To be called within a press. */
export async function askForNotifications(): Promise<boolean | null> {
  if (!('Notification' in window)) return null
  const answer = await Notification.requestPermission()
  for (const tell of watchers) tell()
  return answer === 'granted'
}

export interface SystemNotification {
  title: string
  body: string
  /** A newer one takes the place of the one with the same tag. */
  tag: string
}

/** A press on it brings the planner to the front. */
export async function showNotification({ title, body, tag }: SystemNotification): Promise<void> {
  try {
    // Android's browsers know only those of a worker. `ready` would wait for ever where there is none.
    const registration = isDesktopShell() ? undefined : await navigator.serviceWorker?.getRegistration()
    if (registration?.active) {
      // Without `renotify`, the newer one would come without sound or banner. public/notification-press.js reads `data`.
      const options = { body, tag, renotify: true, icon: '/icon-192.png', data: location.href }
      return await registration.showNotification(title, options)
    }
    new Notification(title, { body }).onclick = () => window.focus()
  } catch {
    // There is still the sound, and what the page shows.
  }
}
