/*
 * Holds the tools of the header as components without props, gathered at the end in a list that
 * the header draws in order. Each reads its own state from the contexts and returns nothing where
 * it does not apply. The sync buttons follow one pattern: a coloured dot for the state, a tooltip
 * with the failure or the last time, and a press that syncs.
 */
import { Archive, Bell, CalendarSync, CircleHelp, Cloud, Moon, NotebookText, Settings, Sun } from 'lucide-react'
import { calendarSyncMark } from '../../calendars'
import { useAppContext, useFeatureContext, useSyncContext, useWatched, useWatchedPart } from '../../core'
import { formatDateForLocale } from '../../lib/localeText'
import { deviceTimeZone, isSameTimeZone } from '../../lib/timeZone'
import { McpStatusControl } from '../../mcp'
import { hasDeviceCalendars } from '../../platform/bridges'
import { cloudSyncMark } from '../../sync'
import { DialGlyph } from '../../ui/DialGlyph'
import { IconButton } from '../../ui/IconButton'
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'

/**
 * Keyed by the colour names that the sync marks carry. Blue is the one that pulses, and the
 * Obsidian button uses it while busy.
 */
const markColors = { blue: 'bg-accent motion-safe:animate-pulse', red: 'bg-red', amber: 'bg-gold', green: 'bg-green' }

function useTimeOfSync() {
  const language = useLanguage()
  const { use24HourClock } = useAppContext()
  const clock = { hour: 'numeric', minute: '2-digit', hour12: !use24HourClock } as const
  // A hook that returns a function, so that a button can format a time after its early return,
  // where no hook may be called.
  return (instant: string) => formatDateForLocale(new Date(instant), clock, language)
}

/** Fetches the user's calendars at once, or leads to where they are added. */
function CalendarSyncButton() {
  const { t } = useTranslation()
  const timeOf = useTimeOfSync()
  const { openSettingsSection } = useAppContext()
  const sync = useSyncContext()
  if (hasDeviceCalendars()) return null
  const { isSyncing, calSyncFailure, calSyncLastSynced, syncAll } = sync
  // Whether there is a mark decides what the button is for. With one, a press syncs and the label
  // says so; without one, it opens the calendar section of the settings.
  const mark = calendarSyncMark(sync)
  const label = t(mark ? 'settings.syncCalendars' : 'settings.calendarSync')
  // A failure goes before the time of the last sync. With neither, this is empty and is filtered
  // out of the tooltip, which is then the label alone with no dash after it.
  const state =
    calSyncFailure ??
    (mark && calSyncLastSynced && `${t('common.lastSynced')}${t('common.colon')}${timeOf(calSyncLastSynced)}`)
  return (
    <IconButton
      label={label}
      title={isSyncing ? t('common.syncing') : [label, state].filter(Boolean).join(' — ')}
      className="relative"
      aria-disabled={isSyncing}
      onClick={() => (mark ? syncAll() : openSettingsSection('calSync'))}
    >
      <CalendarSync size={20} className={isSyncing ? 'motion-safe:animate-pulse' : ''} />
      {mark && <span className={`absolute top-2 right-2 size-2 rounded-full ${markColors[mark.color]}`} />}
    </IconButton>
  )
}

/** Brings the plans together with the user's file and server at once. */
function CloudSyncButton() {
  const { t } = useTranslation()
  const timeOf = useTimeOfSync()
  const sync = useSyncContext()
  const mark = cloudSyncMark(sync)
  // Watched before the return below, since a hook may not be skipped on some renders.
  const vaultLastSynced = useWatched(sync.vaultLastSynced)
  if (!mark) return null

  // File sync gives its name and its time to the button whenever it is on, even if the vault syncs
  // too. The vault's title and time are used only without it.
  const hasFile = sync.cloudSyncConfig?.enabled === true
  const label = t(hasFile ? 'settings.cloudSync' : 'sync.form.vaultTitle')
  const lastSynced = hasFile ? sync.cloudSyncLastSynced : vaultLastSynced
  const when = lastSynced ? timeOf(lastSynced) : t('common.never')
  // The first that applies is told: the file's error, the vault's error, a conflict, and last the
  // time of the sync. An error thus hides a conflict.
  const state =
    sync.cloudSyncError ??
    sync.vaultError ??
    (sync.cloudSyncConflict ? t('app.existingDataFound') : `${t('common.lastSynced')}${t('common.colon')}${when}`)

  // With both turned on, one press starts both, and the second does not wait for the first to end.
  function syncAll() {
    if (hasFile) sync.cloudSyncNow()
    if (sync.vaultEnabled) sync.vaultSyncNow()
  }
  return (
    <IconButton
      label={label}
      title={mark.isBusy ? t('common.syncing') : `${label} — ${state}`}
      className="relative"
      onClick={syncAll}
    >
      <Cloud size={20} className={mark.isBusy ? 'motion-safe:animate-pulse' : ''} />
      <span className={`absolute top-2 right-2 size-2 rounded-full ${markColors[mark.color]}`} />
    </IconButton>
  )
}

/** Writes what waits for the notes vault, and reads which notes there are. */
function ObsidianButton() {
  const { t } = useTranslation()
  const timeOf = useTimeOfSync()
  const sync = useSyncContext()
  // Cut to the minute: an instant that ends in T07:08:09Z is kept up to 07:08. Syncs within the
  // same minute thus give the same string, and the tooltip shows no seconds anyway.
  const minute = useWatchedPart(sync.obsidianLastSynced, at => at?.slice(0, 16))
  const status = useWatched(sync.obsidianSyncStatus)
  if (!sync.obsidianConfig?.enabled) return null
  const { obsidianSyncError: error, performObsidianSync } = sync
  const isBusy = status === 'syncing'
  const isLost = sync.obsidianVaultAccess === 'lost'
  const label = t('settings.obsidian')
  // The cut took the Z away, so it is put back. Without it the string would be read as local time,
  // and the clock would be wrong by the zone's offset.
  const lastSynced = minute ? timeOf(`${minute}Z`) : t('common.never')
  // Lost access to the vault is told before a failed sync, and either before the time of the last
  // one.
  const state =
    (isLost && t('settings.obsidianVaultAccessLost')) ||
    (status === 'error' && error && `${t('settings.obsidianSyncFailed')} (${error})`) ||
    `${t('common.lastSynced')}${t('common.colon')}${lastSynced}`
  // Being busy outranks the rest, so a new try after a failure turns the dot from red to blue
  // while it runs.
  const color = isBusy ? 'blue' : isLost || status === 'error' ? 'red' : 'green'
  return (
    <IconButton
      label={label}
      title={isBusy ? t('common.syncing') : `${label} — ${state}`}
      className="relative"
      aria-disabled={isBusy}
      onClick={() => performObsidianSync()}
    >
      <NotebookText size={20} className={isBusy ? 'motion-safe:animate-pulse' : ''} />
      <span className={`absolute top-2 right-2 size-2 rounded-full ${markColors[color]}`} />
    </IconButton>
  )
}

/** What assistants may do and have done. A tablet has no room for it. */
function AssistantsButton() {
  const { isTablet } = useAppContext()
  return !isTablet && <McpStatusControl />
}

/** Its dot tells of a newer version and, on tablets, that the device is in another time zone than at home. */
function SettingsButton() {
  const { t } = useTranslation()
  const { setShowSettings, updateInfo, isTablet, homeTimezone } = useAppContext()
  // The time zones are compared for tablets alone. If there is also an update, its red wins over
  // the gold, as there is a single dot.
  const isAway = isTablet && !isSameTimeZone(deviceTimeZone(), homeTimezone)
  return (
    <IconButton label={t('common.settings')} className="relative" onClick={() => setShowSettings(true)}>
      <Settings size={20} />
      {(updateInfo || isAway) && (
        <span className={`absolute top-2 right-2 size-2 rounded-full ${updateInfo ? 'bg-red' : 'bg-gold'}`} />
      )}
    </IconButton>
  )
}

function DialButton() {
  const { t } = useTranslation()
  const { isTablet } = useAppContext()
  const { setShowDayDial } = useFeatureContext()
  // The key is named in the label everywhere but on tablets.
  const label = t('settings.viewCalendarDay')
  return (
    <IconButton label={isTablet ? label : `${label} (O)`} onClick={() => setShowDayDial(true)}>
      <DialGlyph />
    </IconButton>
  )
}

function ThemeButton() {
  const { t } = useTranslation()
  const { darkMode, setDarkMode } = useAppContext()
  return (
    <IconButton label={t(darkMode ? 'settings.lightMode' : 'settings.darkMode')} onClick={() => setDarkMode(!darkMode)}>
      {darkMode ? <Sun size={20} /> : <Moon size={20} />}
    </IconButton>
  )
}

/** Its dot tells of reminders on show. */
function RemindersButton() {
  const { t } = useTranslation()
  const { activeReminders, setShowRemindersSettings } = useFeatureContext()
  // Just the yes or no is taken from the list: going from one reminder to three leaves it true,
  // and the dot as it was.
  const isReminding = useWatchedPart(activeReminders, ({ length }) => length > 0)
  return (
    <IconButton label={t('reminders.fallback')} className="relative" onClick={() => setShowRemindersSettings(true)}>
      <Bell size={20} />
      {isReminding && <span className="absolute top-2 right-2 size-2 rounded-full bg-gold motion-safe:animate-pulse" />}
    </IconButton>
  )
}

function BackupButton() {
  const { t } = useTranslation()
  const { setShowBackupMenu } = useSyncContext()
  return (
    <IconButton label={t('backup.title')} onClick={() => setShowBackupMenu(true)}>
      <Archive size={20} />
    </IconButton>
  )
}

function HelpButton() {
  const { t } = useTranslation()
  const { setShowHelpModal } = useAppContext()
  return (
    <IconButton label={t('app.helpFeedback')} onClick={() => setShowHelpModal(true)}>
      <CircleHelp size={20} />
    </IconButton>
  )
}

/** The tools of both header bars, from the left. */
export const headerButtons = [
  CalendarSyncButton,
  CloudSyncButton,
  ObsidianButton,
  AssistantsButton,
  SettingsButton,
  RemindersButton,
  DialButton,
  ThemeButton,
  BackupButton,
  HelpButton,
]
