/** Whether the user lets the system show notifications; null where there are none. */
export async function askForNotifications(): Promise<boolean | null> {
  if (!('Notification' in window)) return null
  return (await Notification.requestPermission()) === 'granted'
}
