import { type AccountEnding, isSyncedKey } from '../../accounts'
import { aiEnding } from '../../ai'
import { automaticBackupsEnding, folderBackupEnding } from '../../backup/accountEndings'
import { madeByUser } from '../../backup/madeByUser'
import { calendarsEnding } from '../../calendars/feeds/calendarsEnding'
import { focusEnding } from '../../calm/focus/focusBlock'
import { householdEnding } from '../../household/ending'
import { intentsEnding } from '../../intents/intentsEnding'
import { obsidianEnding } from '../../obsidian'
import { phoneBridge } from '../../platform/bridges'
import { shutAssistantsOut } from '../../platform/localBridge'
import { snapshotSyncEnding } from '../../sync/snapshot/ending'
import { cloudSyncEnding } from '../../sync/webdav/storedConfig'
import { syncServerEnding } from '../../syncServer/syncServerEnding'
import { todoistEnding } from '../../todoist'
import { trmnlEnding } from '../../trmnl'

/** The plans' neighbours: notes on appointments, headings, places, names and ticks. */
const writtenBeside: AccountEnding = {
  // When the switches were set that the account carries.
  keys: ['habits', 'routines', 'goals-projects'].map(name => `dar-adarave-${name}-enabled-updated-at`),
  kept: [
    ...Object.keys(madeByUser).filter(key => !isSyncedKey(key)),
    'dar-adarave-weather-zip',
    'dar-adarave-weather-coords',
    'dar-adarave-calendar-filter',
    'dar-adarave-sched-filter-presets',
    'dar-adarave-goals-area-filter',
    'tl-follow-up-tag',
  ],
}

/** What goes from the device when an account leaves it, beside the plans. */
export const accountEndings: AccountEnding[] = [
  focusEnding,
  cloudSyncEnding,
  snapshotSyncEnding,
  syncServerEnding,
  automaticBackupsEnding,
  folderBackupEnding,
  calendarsEnding,
  householdEnding,
  intentsEnding,
  trmnlEnding,
  todoistEnding,
  obsidianEnding,
  { end: shutAssistantsOut },
  // A phone would go on reminding of the plans for a week, and finding them: no planner may open to tell it otherwise.
  { end: async () => phoneBridge()?.syncReminders?.('[]') },
  { end: async () => phoneBridge()?.indexSpotlight?.('[]') },
  aiEnding,
  writtenBeside,
]
