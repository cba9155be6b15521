import { deleteDatabase } from '../../platform/deleteDatabase'
import { unansweredTicksKey } from '../taskCalendar/unansweredTicks'

export const calendarsDatabase = 'tolvane-calendars'
export const calendarsSyncedKey = 'dar-adarave-cal-sync-last-synced'
export const projectionCacheKey = 'tolvane-calendar-projection-cache'
/** Whose logins no longer travel only because an earlier version sent them unasked. */
export const loginsSettledKey = 'tolvane-calendar-logins-settled'

const settings = [
  'sync-url',
  'calendar-url-auth',
  'primary-cal-meta',
  'ics-calendars',
  'task-calendar-url',
  'task-calendar-auth',
  'calendars-aside',
  'calendar-config-by-user',
  'calendar-per-user-migrated',
  // A later stamp than the next person's would clear their calendars, on all their devices.
  'sync-url-updated-at',
  'ics-calendars-updated-at',
  'task-calendar-url-updated-at',
]

/** Whoever has the planner next must not see these appointments: an address alone opens many a calendar. */
export const calendarsEnding = {
  keys: [
    calendarsSyncedKey,
    projectionCacheKey,
    unansweredTicksKey,
    'tolvane-calendar-logins-travel',
    loginsSettledKey,
    ...settings.map(name => `dar-adarave-${name}`),
  ],
  end: () => deleteDatabase(calendarsDatabase),
}
