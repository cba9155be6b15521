/*
 * Builds the calendar part of the settings: the feeds, the task calendar, the syncing of logins,
 * the time that past events are kept, and a button that syncs at once. Values come from the shared
 * contexts and go back through their setters; local state holds just whether an address is being
 * typed and whether a question is open. The parts do not call each other, and meet only in the
 * contexts: an address stored in one of them can, for instance, make the sync button usable.
 */
import { RefreshCw } from 'lucide-react'
import { useState } from 'react'
import { useAppContext, useFeatureContext, useSyncContext } from '../../core'
import { hasDeviceCalendars } from '../../platform/bridges'
import { isFileEncryptionOn, LastSynced, RelayKey, SyncFailure } from '../../sync'
import { Button } from '../../ui/Button'
import { ConfirmDialog } from '../../ui/ConfirmDialog'
import { SelectField } from '../../ui/SelectField'
import { Switch } from '../../ui/Switch'
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'
import { DeviceCalendarList } from '../device/DeviceCalendarList'
import { taskCalendarLogin } from '../useCalendarSyncState'
import { CalendarFeedsEditor } from './CalendarFeedsEditor'
import { AddressField, CommittedField, PasswordField } from './fields'
import { TooLarge } from './TooLarge'

/** The calendars that the planner fetches, and how long it keeps what is past. */
export function CalendarSettings() {
  // Where the platform offers its own calendars, a note takes the place of the feed editor, while
  // the task calendar can still be set.
  const { t } = useTranslation()
  const { isSyncing, calSyncConfigured, calSyncFailure, calSyncLastSynced, syncAll } = useSyncContext()
  // During a sync the button is marked with `aria-disabled` alone, since a truly disabled button
  // can lose the keyboard focus. A failure takes the place of the time of the last sync, so the
  // two are not shown together.
  return (
    <div className="grid grid-cols-1 gap-6">
      {hasDeviceCalendars() ? (
        <p className="text-sm text-soft">{t('settings.deviceCalendarDescription')}</p>
      ) : (
        <CalendarFeedsEditor />
      )}
      <TaskCalendar />
      {calSyncConfigured && <RelayKey />}
      <TravellingLogins />
      <Retention />
      <div className="flex flex-wrap items-center gap-x-4 gap-y-2">
        <Button disabled={!calSyncConfigured} aria-disabled={isSyncing} onClick={() => syncAll()}>
          <RefreshCw size={18} className={isSyncing ? 'animate-spin' : ''} />
          {t(isSyncing ? 'common.syncing' : 'common.syncNow')}
        </Button>
        {calSyncFailure ? (
          <div className="w-full">
            <SyncFailure>{calSyncFailure}</SyncFailure>
          </div>
        ) : (
          calSyncLastSynced && <LastSynced at={calSyncLastSynced} />
        )}
      </div>
      <DeviceCalendarList />
    </div>
  )
}

function TaskCalendar() {
  const { t } = useTranslation()
  const { taskCalendarUrl, changeTaskCalendarUrl, taskCalendarAuth, setTaskCalendarAuth } = useSyncContext()
  // The login lies under names of its own here, with the password in `appPassword`.
  // `taskCalendarLogin` turns it into the form that `PasswordField` reads, and the commit below
  // renames it back.
  const { username, caldavBaseUrl } = taskCalendarAuth
  // Shows the login fields before the address is stored, as in the rows of the feeds.
  const [isTyped, setTyped] = useState(false)
  // An emptied field only opens the question. The stored address is untouched until it is
  // confirmed, and cancelling just closes the dialog.
  const [isEmptied, setEmptied] = useState(false)
  // The login is updated from its latest state, not from this render: a password is sealed
  // asynchronously, and a user name entered meanwhile would otherwise be lost.
  return (
    <div className="grid grid-cols-1 gap-4">
      <AddressField
        label={t('settings.taskCalendarUrl')}
        hint={t('settings.taskCalendarHint')}
        placeholder="https://cloud.example.com/remote.php/dav/calendars/user/tasks/?export"
        value={taskCalendarUrl}
        // Where nobody can answer any more, the address stays.
        onCommit={address => (address ? changeTaskCalendarUrl(address) : setEmptied(true))}
        onType={setTyped}
      />
      {isEmptied && (
        <ConfirmDialog
          title={t('settings.removeTaskCalendar')}
          question={t('settings.removeTaskCalendarConfirm')}
          confirmLabel={t('common.remove')}
          cancelLabel={t('common.cancel')}
          onConfirm={() => changeTaskCalendarUrl('')}
          onClose={() => setEmptied(false)}
        />
      )}
      <TooLarge address={taskCalendarUrl} />
      {(taskCalendarUrl || isTyped) && (
        <fieldset className="grid grid-cols-1 gap-3 border-l-2 pl-4">
          <legend className="float-left font-medium">{t('settings.taskCalendarAuth')}</legend>
          <div className="grid grid-cols-1 gap-3 sm:grid-cols-2">
            <CommittedField
              label={t('common.username')}
              value={username}
              onCommit={text => setTaskCalendarAuth(auth => ({ ...auth, username: text }))}
            />
            <PasswordField
              label={t('settings.appPassword')}
              login={taskCalendarLogin(taskCalendarAuth)}
              address={taskCalendarUrl}
              onCommit={({ password, passwordHost }) =>
                setTaskCalendarAuth(auth => ({ ...auth, appPassword: password, passwordHost }))
              }
            />
          </div>
          <AddressField
            label={t('settings.calDAVBaseUrl')}
            hint={t('settings.calDAVSyncHint')}
            placeholder="https://cloud.example.com/remote.php/dav/calendars/user/personal/"
            value={caldavBaseUrl}
            onCommit={address => setTaskCalendarAuth(auth => ({ ...auth, caldavBaseUrl: address }))}
          />
          <p className="text-sm text-soft">{t('settings.taskCalendarCredentialsHint')}</p>
        </fieldset>
      )}
    </div>
  )
}

/** Where several users share the planner, the entry of each takes the logins to their other devices. */
function TravellingLogins() {
  const { t } = useTranslation()
  const { syncCalendarCreds } = useAppContext()
  const { changeSyncCalendarCreds, vaultEnabled } = useSyncContext()
  const { multiUserEnabled, meUserSyncId } = useFeatureContext()
  // Both are needed: several users, and an entry of one's own into which the logins can go.
  if (!multiUserEnabled || !meUserSyncId) return null
  // The hint about encryption is added only when neither the files nor the vault are encrypted;
  // one of the two is enough to drop it.
  return (
    <Switch
      label={t('settings.syncCalendarCreds')}
      hint={
        <>
          {t('settings.syncCalendarCredsShared')}
          {!isFileEncryptionOn() && !vaultEnabled && ` ${t('settings.syncCalendarCredsNeedsEncryption')}`}
        </>
      }
      checked={syncCalendarCreds}
      onChange={changeSyncCalendarCreds}
    />
  )
}

/** Days, and how people say them. */
const spans = [
  { days: 7, count: 7, unit: 'day' },
  { days: 14, count: 14, unit: 'day' },
  { days: 30, count: 30, unit: 'day' },
  { days: 60, count: 60, unit: 'day' },
  { days: 90, count: 90, unit: 'day' },
  { days: 180, count: 6, unit: 'month' },
  { days: 365, count: 1, unit: 'year' },
]

function Retention() {
  const { t } = useTranslation()
  const language = useLanguage()
  const { syncRetentionDays, setSyncRetentionDays } = useSyncContext()
  // `Intl` supplies the word, its plural and the order for the language, so no translations are
  // needed: 6 and "month" give "6 months" in English.
  const nameOf = (count: number, unit: string) =>
    new Intl.NumberFormat(language, { style: 'unit', unit, unitDisplay: 'long' }).format(count)
  // The value stays in days, whatever the label says: the choice "6 months" stores 180.
  const choices = spans.map(({ days, count, unit }) => ({ value: days, label: nameOf(count, unit) }))
  // 0 stands for keeping everything, and so comes after the longest span. The select hands back
  // text, hence the conversion: "180" becomes 180, and "0" becomes 0.
  return (
    <div className="grid grid-cols-1 gap-1">
      <SelectField
        label={t('settings.keepPastEvents')}
        choices={[...choices, { value: 0, label: t('settings.keepPastEventsAll') }]}
        value={syncRetentionDays}
        onChange={({ target }) => setSyncRetentionDays(Number(target.value))}
      />
      <p className="text-sm text-soft">{t('settings.keepPastEventsHint')}</p>
    </div>
  )
}
