import type { Contexts } from '../core'

/** The sign of the calendars in menus and headers. */
export function calendarSyncMark({ calSyncConfigured, isSyncing, calSyncStatus }: Contexts['sync']) {
  if (!calSyncConfigured) return null
  if (isSyncing) return { color: 'blue', isBusy: true } as const
  return { color: calSyncStatus === 'error' ? 'red' : 'green' } as const
}
