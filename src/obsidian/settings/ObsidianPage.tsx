/*
 * Draws the settings page of the vault: its connection, the fields that say where notes stand and
 * how they are named, and the buttons that choose, sync or disconnect it. Values come from the
 * shared contexts and changes go back through their functions, so the page keeps no settings of
 * its own beyond text that is still being typed. The text fields share one wrapper that hands over
 * committed text, while the template is stored with each change. Two questions decide what is
 * shown: whether the stored config is enabled, and whether the page runs in a native shell.
 */
import { CircleCheck, FolderOpen, RefreshCw, TriangleAlert } from 'lucide-react'
import { type ReactNode, useEffect, useId } from 'react'
import { useAppContext, useFeatureContext, useSyncContext, useWatched } from '../../core'
import { DeviceQuestion } from '../../household'
import { toDateKey } from '../../lib/civilDate'
import {
  desktopBridge,
  isAndroidShell,
  isIosShell,
  isNativeShell,
  phoneBridge,
  phoneVault,
} from '../../platform/bridges'
import { observedStore } from '../../platform/localStore'
import { LastSynced, useDirectAccessState } from '../../sync'
import { isVaultSyncEnabled } from '../../syncServer'
import { Button } from '../../ui/Button'
import { Switch } from '../../ui/Switch'
import { TextField } from '../../ui/TextField'
import { useCommittedText } from '../../ui/useCommittedText'
import { useTranslation } from '../../ui/useTranslation'
import { dailyNotePath, defaultDatePattern } from '../../vaultText/grammar/datePatterns'
import { datePatternProblem, faultText, folderPathProblem, type NameFault } from '../../vaultText/notes/noteNames'
import { pickNativeVault } from '../access/phoneNotes'
import { launchesOnWrite } from '../access/shellSettings'
import { isVaultAccessSupported } from '../access/vaultAccess'
import { ObsidianBridgeCard } from '../bridge/BridgeCard'
import { ObsidianBridgeStatusCard } from '../bridge/BridgeStatusCard'
import { fetchCreateRounds } from '../pass/useObsidianSync'
import { vaultReaderOf } from '../vaultPerson'
import { defaultNewNotesFolder } from './obsidianConfig'
import { UnsafeVaultNamesNotice } from './UnsafeVaultNamesNotice'

/**
 * Label and placeholder go on to the TextField untouched; the other four are handled by the
 * wrapper itself.
 */
interface FieldProps {
  label: string
  placeholder: string
  value: string
  /** Advice, which keeps nothing from being stored. */
  problem?: string | null
  /**
   * Stands after the advice when there is some, not in its place.
   */
  hint?: ReactNode
  /**
   * Gets the text as typed. Trimming and tidying are up to the caller, which does so before it
   * stores anything.
   */
  onCommit(text: string): void
}

/** A text counts when its field is left: a half-typed name would be another folder. */
function Field({ value, onCommit, problem, hint, ...field }: FieldProps) {
  // Its result is spread last on the TextField, so nothing among the other props can replace the
  // text being edited.
  const text = useCommittedText(value, onCommit)
  // Null, undefined and an empty text all mean that there is no advice, and then the hint is
  // passed on alone.
  const advice = problem ? <span className="text-red">{problem}</span> : null
  const hints = advice ? (
    <>
      {advice} {hint}
    </>
  ) : (
    hint
  )
  return <TextField autoComplete="off" spellCheck={false} hint={hints} {...field} {...text} />
}

/**
 * Unlike the fields made with Field, this one stores on every change event: a half-written
 * template is still a usable text, whereas a half-typed folder would point elsewhere.
 */
function TemplateField() {
  const { t } = useTranslation()
  // One id ties three elements together: the label points to it, the textarea bears it, and with
  // "-hint" added it names the paragraph that describes the textarea.
  const id = useId()
  const { dailyNoteTemplate, setDailyNoteTemplate } = useAppContext()
  return (
    <div className="grid gap-1">
      <label htmlFor={id} className="text-sm text-soft">
        {t('settings.obsidianDailyNoteTemplate')}
      </label>
      <textarea
        id={id}
        rows={4}
        aria-describedby={`${id}-hint`}
        placeholder={t('settings.obsidianDailyNoteTemplatePlaceholder')}
        value={dailyNoteTemplate}
        onChange={event => setDailyNoteTemplate(event.target.value)}
        className="w-full resize-y rounded-md border border-edge bg-surface px-3 py-2 outline-none focus:border-accent"
      />
      <p id={`${id}-hint`} className="text-sm text-soft">
        {t('settings.obsidianDailyNoteTemplateBridgeHint', { dateToken: '{{date}}' })}
      </p>
    </div>
  )
}

/** As it stands in the paths of notes, however it was typed. */
const folderPathOf = (text: string) =>
  text
    .trim()
    .split(/[\\/]+/)
    .filter(Boolean)
    .join('/')

/**
 * Each field hands over an object with just the one setting that was edited. Folders pass through
 * folderPathOf first, so that "\Notes//Daily/ " is stored as "Notes/Daily": the ends are trimmed,
 * the text is split at slashes of both kinds, and the empty pieces are dropped. Advice is worked
 * out from the stored value, so it appears after a commit and not while typing.
 */
function VaultFields() {
  const { t } = useTranslation()
  const {
    obsidianConfig,
    changeObsidianConfig,
    obsidianCompletionDates,
    setObsidianCompletionDates,
    defaultTaskHeading,
  } = useSyncContext()
  const { isMobile } = useAppContext()
  // Without a config, the defaults below fill the fields.
  const config = obsidianConfig ?? {}
  // These defaults replace only a missing value. A folder that the user has emptied stays empty
  // and doesn't turn back into the default.
  const { vaultName = '', dailyNotesPath = '', newNotesFolder = defaultNewNotesFolder } = config
  // Here an empty text falls back too: clearing the field stores an empty pattern, and the default
  // shows again and is used for the example path and the check.
  const pattern = config.dailyNotePattern || defaultDatePattern
  // A real path for today, so that the user sees what folder and pattern come to together.
  const today = dailyNotePath(dailyNotesPath, toDateKey(new Date()), pattern)
  // An empty vault name drops out, which avoids a leading slash. With the vault "Home" and a note
  // at "Daily/x.md", the line reads "Home/Daily/x.md".
  const resolved = [vaultName, today].filter(Boolean).join('/')
  // Tells when the folder repeats the vault's own name, as its path starts inside the vault
  // already. For the vault "Home", the folder "home/Daily" is caught, since case doesn't count,
  // but "Daily/Home" is not. The check for an empty name is needed: an empty folder splits into
  // one empty piece, which would otherwise equal it.
  const isNested = vaultName !== '' && dailyNotesPath.split('/')[0]?.toLowerCase() === vaultName.toLowerCase()
  // No fault gives null, which Field takes as no advice.
  const adviceOn = (fault: NameFault | null) => fault && faultText(t, fault)
  return (
    <>
      <Field
        label={t('settings.obsidianDailyNotesFolder')}
        placeholder={t('settings.obsidianVaultRootPlaceholder')}
        value={dailyNotesPath}
        problem={isNested ? t('settings.obsidianDailyNotesNested', { name: vaultName }) : null}
        hint={
          <>
            {t('settings.obsidianDailyNotesFolderHint')}
            {!isMobile && (
              <span className="block wrap-anywhere">
                {t('settings.obsidianDailyNotesResolved', { path: resolved })}
              </span>
            )}
          </>
        }
        onCommit={text => changeObsidianConfig({ dailyNotesPath: folderPathOf(text) })}
      />
      <Field
        label={t('settings.obsidianNewNotesFolder')}
        placeholder={defaultNewNotesFolder}
        value={newNotesFolder}
        problem={adviceOn(folderPathProblem(newNotesFolder))}
        hint={t('settings.obsidianNewNotesFolderHint')}
        onCommit={text => changeObsidianConfig({ newNotesFolder: folderPathOf(text) })}
      />
      <Field
        label={t('settings.obsidianFilenamePattern')}
        placeholder={defaultDatePattern}
        value={pattern}
        problem={adviceOn(datePatternProblem(pattern))}
        hint={t('settings.obsidianFilenamePatternHint')}
        onCommit={text => changeObsidianConfig({ dailyNotePattern: text.trim() })}
      />
      <Field
        label={t('settings.obsidianTaskHeading')}
        placeholder={defaultTaskHeading}
        value={config.taskHeading ?? ''}
        hint={
          <>
            {t('settings.obsidianTaskHeadingHintPrefix')} <code>#obsidian</code>{' '}
            {t('settings.obsidianTaskHeadingHintSuffix')}
          </>
        }
        onCommit={text => changeObsidianConfig({ taskHeading: text.trim() })}
      />
      <TemplateField />
      <Switch
        label={t('settings.obsidianCompletionDates')}
        hint={t('settings.obsidianCompletionDatesHint')}
        checked={obsidianCompletionDates}
        onChange={setObsidianCompletionDates}
      />
      <Switch
        label={t('settings.obsidianCompletionLog')}
        hint={t('settings.obsidianCompletionLogHint')}
        checked={config.completionLogEnabled === true}
        onChange={completionLogEnabled => changeObsidianConfig({ completionLogEnabled })}
      />
      {config.completionLogEnabled && (
        <Field
          label={t('settings.obsidianCompletionLogHeading')}
          placeholder="## Completed"
          value={config.completionLogHeading ?? ''}
          onCommit={text => changeObsidianConfig({ completionLogHeading: text.trim() })}
        />
      )}
    </>
  )
}

/** Only a shell can do so. */
function LaunchSwitch() {
  const { t } = useTranslation()
  // The stored choice can also be null, when neither has been chosen; launchesOnWrite settles how
  // the switch stands then.
  const { obsidianLaunchOnWrite, setObsidianLaunchOnWrite } = useSyncContext()
  // Both kinds of shell are asked for a method of the same name. Where there is no bridge, the
  // result is undefined and the switch stays away.
  const shell = isAndroidShell() ? phoneVault() : desktopBridge()?.obsidian
  // The method is only looked for here, not called: the switch stores the choice in the context.
  // The hooks stand above this return because React needs them in the same order each time.
  if (!shell?.setLaunchOnWrite) return null
  return (
    <Switch
      label={t('settings.obsidianLaunchOnWrite')}
      hint={t(isAndroidShell() ? 'settings.obsidianLaunchOnWriteHintAndroid' : 'settings.obsidianLaunchOnWriteHint')}
      checked={launchesOnWrite(obsidianLaunchOnWrite)}
      onChange={on => setObsidianLaunchOnWrite(on ? 'on' : 'off')}
    />
  )
}

/**
 * While idle or syncing, neither message shows, but the time of the last sync remains. The element
 * with the status role stays in place even when empty, since screen readers announce text that is
 * put into a live region already there.
 */
function SyncResult() {
  const { t } = useTranslation()
  const { obsidianSyncError, obsidianLastSynced } = useSyncContext()
  const obsidianSyncStatus = useWatched(useSyncContext().obsidianSyncStatus)
  // Watched here and not in ObsidianPage, so that a new time redraws this small part and not all
  // the fields.
  const lastSynced = useWatched(obsidianLastSynced)
  return (
    <div className="text-sm wrap-anywhere" role="status">
      {obsidianSyncStatus === 'success' && <p className="text-green">{t('settings.obsidianSyncComplete')}</p>}
      {obsidianSyncStatus === 'error' && (
        <p className="text-red">
          {obsidianSyncError
            ? t('settings.obsidianSyncFailedWithError', { error: obsidianSyncError })
            : t('settings.obsidianSyncFailed')}
        </p>
      )}
      {lastSynced && <LastSynced at={lastSynced} />}
    </div>
  )
}

/** In a phone's shell, the vault is chosen outside the page. */
function NativeButtons() {
  const { t } = useTranslation()
  const { obsidianConfig } = useSyncContext()
  // Used only in the iOS shell, where one button both connects and changes. Elsewhere the button
  // opens the shell's settings, and does nothing if the bridge has no such method.
  const label = obsidianConfig?.enabled ? 'settings.obsidianChangeVault' : 'settings.obsidianConnectVault'
  return isIosShell() ? (
    <Button onClick={pickNativeVault}>{t(label)}</Button>
  ) : (
    <Button onClick={() => phoneBridge()?.openSettings?.()}>{t('settings.obsidianVaultSettings')}</Button>
  )
}

/** Else one person's diary would go to everybody. */
function WaitingForPerson() {
  const { t } = useTranslation()
  const { bridgeHeartbeat } = useSyncContext()
  const { multiUserEnabled, meUserSyncId, isMeUnknown, isEverybodys, users, notesReader } = useFeatureContext()
  // The same seven values that useObsidianSync gives to vaultReaderOf. They have to stay alike, or
  // this question and the sync could disagree about whose vault it is.
  const household = { multiUserEnabled, meUserSyncId, isMeUnknown, isEverybodys, users, notesReader, bridgeHeartbeat }
  // Null means that the person isn't settled yet. Meanwhile useObsidianSync reads the notes with
  // everybodysReader, and the question below asks who uses this device.
  if (vaultReaderOf(observedStore, household) !== null) return null
  return (
    <div className="grid gap-3 rounded-md bg-well p-4">
      <p>{t('settings.obsidianWaitsForPerson')}</p>
      <DeviceQuestion />
    </div>
  )
}

export function ObsidianPage() {
  const { t } = useTranslation()
  const { obsidianConfig, obsidianVaultAccess, cloudSyncConfig, vaultNotes } = useSyncContext()
  const { chooseVault, disconnectObsidian, performObsidianSync } = useSyncContext()
  const directAccess = useDirectAccessState()
  // One of three ways is enough: cloud sync, direct access that is both connected and enabled, or
  // vault sync. The answer goes along when a vault is chosen or disconnected.
  const isShared =
    cloudSyncConfig?.enabled === true || (directAccess.connected && directAccess.enabled) || isVaultSyncEnabled()
  // A missing config counts as not connected. The comparison also lets TypeScript know that the
  // config isn't null where the vault's name is read below.
  const isConnected = obsidianConfig?.enabled === true
  // Only "lost" brings the warning; "unknown", as it is before the first look, is drawn like "ok".
  const isLost = obsidianVaultAccess === 'lost'
  const isSyncing = useWatched(useSyncContext().obsidianSyncStatus) === 'syncing'
  // A native shell counts whatever its web view supports, so the notice about browsers can appear
  // only in a browser.
  const isReachable = isNativeShell() || isVaultAccessSupported()
  // Loading begins when the page opens, so that the press on the choosing button needn't wait for
  // the network. A failure is dropped here because fetchRounds asks again at the press and tells
  // the user then. The void keeps the promise from being returned to React, which expects a
  // cleanup function or nothing.
  useEffect(() => void fetchCreateRounds().catch(() => {}), [])

  // Before a vault is connected, there are only the description, a notice where one applies, and
  // the buttons that connect. The sync button calls performObsidianSync without an argument, so
  // that the press counts as asked for and the click event isn't passed on.
  return (
    <section className="grid grid-cols-1 gap-4">
      <p className="text-sm text-soft">{t('settings.obsidianDesc')}</p>
      {!isReachable && <p className="rounded-md bg-well p-4">{t('settings.obsidianBrowserRequirement')}</p>}
      {isConnected && (
        <div>
          <p className="flex items-center gap-2">
            <FolderOpen size={18} className="shrink-0" />
            <span className="wrap-anywhere">{obsidianConfig.vaultName || t('settings.obsidianVaultConnected')}</span>
            {isLost ? (
              <TriangleAlert size={18} className="shrink-0 text-red" />
            ) : (
              <CircleCheck size={18} className="shrink-0 text-green" />
            )}
          </p>
          {isLost && <p className="text-red">{t('settings.obsidianVaultAccessLost')}</p>}
        </div>
      )}
      {isConnected && <WaitingForPerson />}
      {isNativeShell() && !isConnected && <p>{t('settings.obsidianNoVaultConfigured')}</p>}
      {isConnected && <VaultFields />}
      {isConnected && <LaunchSwitch />}
      <div className="flex flex-wrap gap-2">
        {isConnected && (
          <Button look="primary" aria-disabled={isSyncing} onClick={() => performObsidianSync()}>
            <RefreshCw size={18} className={isSyncing ? 'animate-spin' : ''} />
            {t(isSyncing ? 'common.syncing' : 'common.syncNow')}
          </Button>
        )}
        {isNativeShell() ? (
          <NativeButtons />
        ) : (
          isReachable && (
            // Another button once a vault is there: its fields have come above it, and are to be gone through from the top.
            <Button
              key={isConnected ? 'change' : 'select'}
              look={isConnected ? 'plain' : 'primary'}
              onClick={() => chooseVault(isShared)}
            >
              {t(isConnected ? 'settings.obsidianChangeVault' : 'settings.obsidianSelectVault')}
            </Button>
          )
        )}
        {isConnected && <Button onClick={() => disconnectObsidian(isShared)}>{t('common.disconnect')}</Button>}
      </div>
      {isConnected && <SyncResult />}
      {isConnected && (isNativeShell() ? <ObsidianBridgeStatusCard /> : <ObsidianBridgeCard />)}
      {isConnected && !isNativeShell() && <UnsafeVaultNamesNotice entries={vaultNotes.unportable} />}
    </section>
  )
}
