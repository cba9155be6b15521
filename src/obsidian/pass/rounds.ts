import type { TFunction } from 'i18next'
import { projectCalendars } from '../../calendars'
import { onForeground, whenIdle } from '../../core'
import { toDateKey } from '../../lib/civilDate'
import { sameEntries } from '../../lib/sameEntries'
import { hasDeviceCalendars, hasIcloud, isDesktopShell, isNativeShell } from '../../platform/bridges'
import { getSyncDeviceId } from '../../platform/deviceId'
import { observedStore } from '../../platform/localStore'
import { runAfter } from '../../platform/pageTime'
import { directAccessTransport, isIcloudSyncEnabled, readStoredConfig } from '../../sync'
import { isVaultSyncEnabled } from '../../syncServer'
import { dailyNoteText } from '../../tasks'
import { routesThroughBridge } from '../../vaultText/rows/heartbeat'
import { forgetLeftFolder, readLeftFolder } from '../leftFolder'
import { vaultChoiceKey, vaultSettingsOf } from '../settings/obsidianConfig'
import { noteWritten } from '../unseenNotes'
import type { useObsidian } from '../useObsidian'
import type { Vault } from '../vault'
import { forgetWritten, takeOutDays } from '../waitingList'
import { passNotice, passTrouble } from './notices'
import { createPassPlanner, type PassPlannerInput } from './passPlanner'
import type { PassReport } from './passTypes'

type Obsidian = ReturnType<typeof useObsidian>

export interface RoundsInput extends PassPlannerInput, Omit<Obsidian, 'slices' | keyof PassPlannerInput> {
  t: TFunction
  language: string
  pushUndo(change: () => void): void
  isSignedIn: boolean
  observeSaves(step: () => unknown): () => void
}

const passMs = 5 * 60_000
/** A shell reads a whole note to tell whether it has changed. */
const returnMs = () => (isDesktopShell() || isNativeShell() ? 10_000 : 1000)
/** Several edits in a row are one change of the note. */
const editMs = 2000
/** The vault's plugin may write several notes in a row. */
const nudgeMs = 20_000
const syncingMs = 2000
const successMs = 3000
const noticeMs = 8000
/** After some seconds, a browser has forgotten the press that lets the user choose a folder. */
const leavingMs = 2000

/** The passes over the notes: what each of them does, and what the user learns of it. `input`: as everything is now. */
export function createRounds(input: () => RoundsInput) {
  const { openVault, setObsidianConfig, setObsidianSyncStatus, setObsidianSyncError, setObsidianSyncNotice } = input()
  const planner = createPassPlanner(input)
  const last = {
    /** What was told once is told again only to somebody who asks. */
    trouble: null as string | null,
    /** Told until the note is there again. */
    unrestored: null as string | null,
    /** Notes at which the next look is due. */
    dates: new Set<string>(),
    /** What the vault's plugin was last told of this device's appointments. */
    calendar: null as { madeOf: unknown[]; projection: ReturnType<typeof projectCalendars> } | null,
    cancelLook: () => {},
    cancelMoves: () => {},
    lookAt: 0,
    nudgedAt: 0,
    isNudged: false,
    isChoosing: false,
    /** The user has shown a folder, maybe right before a reload: whose notes it holds is yet to be seen. */
    openChoice: observedStore.read(vaultChoiceKey),
  }
  const isEnabled = () => Boolean(setObsidianConfig.now()?.enabled)

  function lookSoon(dates: string[], ms: number): void {
    for (const date of dates) last.dates.add(date)
    last.cancelLook()
    last.lookAt = Date.now() + ms
    last.cancelLook = runAfter(look, ms)
  }
  /** Not later than the one that is due anyway. */
  function lookAgain({ dates, ms }: NonNullable<PassReport['next']>): void {
    const due = last.lookAt - Date.now()
    lookSoon(dates, due > 0 ? Math.min(ms, due) : ms)
  }

  /** What belongs into the notes of goals and projects. Whoever types would lose the words under their hands. */
  function moveIntoNotes(vault: Vault): void {
    if (!isEnabled() || !vault.bridge.isRouted()) return
    try {
      input().sendNoteLinks()
      if (planner.moveToProjectNotes(vault)) lookAgain({ dates: [], ms: editMs })
    } catch (error) {
      // There was no room to keep an edit. What it was to move stays where it is.
      input().tellVaultFailure((error as Error).message)
    }
  }

  /** `dates`: single notes beside what was edited here; null for the whole folder. */
  async function pass(vault: Vault, dates: string[] | null): Promise<PassReport | null> {
    if (last.isChoosing) return null
    if (last.openChoice) await endChoice(vault)
    await vault.deliverPutOff()
    const report = await vault.pass.run(planner, dates)
    if (report?.next) lookAgain(report.next)
    if (report && !report.trouble && vault.bridge.isRouted()) {
      last.cancelMoves()
      last.cancelMoves = whenIdle(() => moveIntoNotes(vault))
    }
    const notice = report && passNotice(report, input().t, input().language)
    if (notice) {
      setObsidianSyncNotice(notice)
      runAfter(() => setObsidianSyncNotice(present => (present === notice ? null : present)), noticeMs)
    }
    return report
  }

  /** Answers why something could not be done; null when all went well. */
  async function attempt(isAsked: boolean, work: (vault: Vault) => Promise<PassReport | null>): Promise<string | null> {
    const lost = input().t('settings.obsidianVaultAccessLost')
    try {
      const vault = await openVault()
      const isThere = await vault.open(isAsked)
      const isRouted = await vault.lookAtBridge()
      // On a phone, only the shell knows whether there is one.
      if (!isThere && !(isRouted && isEnabled())) return isEnabled() ? lost : null
      const report = await work(vault)
      return (report && passTrouble(report)) || (isThere ? vault.bridgeNotices(input().t) : lost)
    } catch (error) {
      // A folder that went away in the middle fails in many ways.
      const isThere = await openVault().then(
        vault => vault.open(),
        () => true,
      )
      return isThere ? (error as Error).message : lost
    }
  }

  function tell(failure: string | null, isAsked: boolean): void {
    const trouble = failure ?? last.unrestored
    const isShown = setObsidianSyncStatus.now() === 'error'
    if (trouble && (isAsked || isShown || trouble !== last.trouble)) input().tellVaultFailure(trouble)
    last.trouble = trouble
  }

  /** What the vault's plugin learns of this planner, beside edits. */
  async function tellPlugin(vault: Vault): Promise<void> {
    const { multiUserEnabled, meUserSyncId } = input()
    const userSyncId = (multiUserEnabled && meUserSyncId) || undefined
    function calendar() {
      const [{ tasks }, now] = [input().listsNow(), new Date()]
      // The device's own calendars change without these.
      const madeOf = [tasks, toDateKey(now), multiUserEnabled, userSyncId, hasDeviceCalendars() && now]
      if (!last.calendar || !sameEntries(last.calendar.madeOf, madeOf)) {
        const options = { now, deviceId: getSyncDeviceId(), multiUserEnabled, userSyncId }
        last.calendar = { madeOf, projection: projectCalendars(tasks, options) }
      }
      return last.calendar.projection
    }
    await vault.bridge.beside(planner, calendar)
  }

  /** Another device may still read the former folder. */
  function isShared(): boolean {
    const { connected, enabled } = directAccessTransport.getSnapshot()
    const hasFile = readStoredConfig()?.enabled || (connected && enabled) || (hasIcloud() && isIcloudSyncEnabled())
    return input().isSignedIn || hasFile || isVaultSyncEnabled()
  }

  /** Another folder for daily notes is set, and has shown a note: the tasks of the former one go. */
  async function leaveFolder(vault: Vault): Promise<void> {
    const left = readLeftFolder()
    if (!left || isShared() || vault.bridge.isRouted() || !vault.pass.hasNoteBeside(left.made)) return
    // A pass over the whole folder leaves old notes out.
    const dates = vault.pass.linelessTasks(planner).map(({ obsidianFileDate }) => String(obsidianFileDate))
    const report = await vault.pass.run(planner, [...new Set(dates)])
    // Another look may have let them go meanwhile, and the user may have them back.
    if (!readLeftFolder() || !report?.isWhole || report.unread.size > 0) return
    const leaving = vault.pass.linelessTasks(planner)
    forgetLeftFolder()
    if (leaving.length > 0) input().pushUndo(() => input().changeLists(vault.withoutTasks(input().listsNow(), leaving)))
  }

  async function look(): Promise<void> {
    if (!isEnabled()) return
    const dates = [...last.dates]
    last.dates.clear()
    const trouble = await attempt(false, vault => pass(vault, dates))
    if (trouble) for (const date of dates) last.dates.add(date)
    tell(trouble, false)
  }

  async function performObsidianSync(isAsked = true): Promise<void> {
    if (setObsidianSyncStatus.now() === 'syncing') return
    const wasError = setObsidianSyncStatus.now() === 'error'
    const startedAt = Date.now()
    if (isAsked) setObsidianSyncStatus('syncing')
    setObsidianSyncError(null)
    const trouble = await attempt(isAsked, async vault => {
      if (isNativeShell() && !isEnabled()) setObsidianConfig(vault.phoneVaultConfig())
      const changes = vault.readShellChanges(setObsidianConfig.now())
      if (Object.keys(changes).length > 0) input().changeObsidianConfig(changes)
      await vault.sync()
      const report = await pass(vault, null)
      if (report && !report.trouble) input().setObsidianLastSynced(new Date().toISOString())
      if (report?.isWhole && report.unread.size === 0) await leaveFolder(vault)
      await tellPlugin(vault)
      return report
    })
    if (isAsked) await new Promise<void>(resolve => runAfter(resolve, startedAt + syncingMs - Date.now()))
    tell(trouble, isAsked)
    // What waits for the vault tells by itself when it fails.
    if (setObsidianSyncError.now()) setObsidianSyncStatus('error')
    else if (isAsked) {
      setObsidianSyncStatus('success')
      runAfter(() => setObsidianSyncStatus(status => (status === 'success' ? 'idle' : status)), successMs)
    } else if (wasError) setObsidianSyncStatus('idle')
  }

  /** What was changed here a moment ago still goes into the present vault. One that doesn't answer holds up nobody. */
  async function leave(vault: Vault): Promise<void> {
    if (!isEnabled()) return
    const tooLong = new Promise<void>(resolve => runAfter(resolve, leavingMs))
    const written = vault.deliver().then(() => vault.pass.run(planner, []))
    await Promise.race([written.catch(() => {}), tooLong])
  }

  /** Meanwhile no pass may take the notes of one vault for those of the other. */
  async function showFolder(vault: Vault, isShared: boolean): Promise<string | null> {
    last.isChoosing = true
    try {
      observedStore.write(vaultChoiceKey, isShared ? 'shared' : 'own')
      const vaultName = await vault.pick()
      last.openChoice = vaultName === null ? null : observedStore.read(vaultChoiceKey)
      if (last.openChoice) await endChoice(vault)
      else observedStore.remove(vaultChoiceKey)
      return vaultName
    } finally {
      last.isChoosing = false
    }
  }

  async function endChoice(vault: Vault): Promise<void> {
    const isShared = last.openChoice === 'shared'
    if (await vault.pass.hasOtherNotes(vaultSettingsOf(setObsidianConfig.now()))) await forget(vault, isShared)
    last.openChoice = null
    observedStore.remove(vaultChoiceKey)
  }

  /** Other devices would bring its tasks back, or lose theirs: while the planner is shared, they stay. */
  async function forget(vault: Vault, isShared: boolean): Promise<void> {
    forgetWritten(observedStore)
    forgetLeftFolder()
    await vault.pass.forget()
    if (!isShared) input().pushUndo(() => input().changeLists(vault.withoutTasks(input().listsNow())))
  }

  return {
    performObsidianSync,
    nudge(): void {
      const heartbeat = input().setBridgeHeartbeat.now()
      if (!isEnabled() || last.isNudged || !heartbeat || !routesThroughBridge(heartbeat)) return
      last.isNudged = true
      runAfter(
        () => {
          Object.assign(last, { isNudged: false, nudgedAt: Date.now() })
          look()
        },
        last.nudgedAt + nudgeMs - Date.now(),
      )
    },
    /** Of a note that had gone, the shell has kept the text beside its place. */
    hearRestoring(kind: 'failed' | 'restored', name: string): void {
      if (kind === 'failed' && name && !last.unrestored) {
        last.unrestored = input().t('settings.obsidianNoteNotRestored', { name })
        tell(null, true)
      } else if (kind === 'restored' && last.unrestored) {
        if (setObsidianSyncError.now() === last.unrestored) {
          setObsidianSyncError(null)
          setObsidianSyncStatus('idle')
        }
        last.unrestored = null
      }
    },
    /** Lets the user show the folder. Another one keeps the other settings. */
    async chooseVault(isShared: boolean): Promise<void> {
      const vault = await openVault()
      await leave(vault)
      const vaultName = await showFolder(vault, isShared)
      if (vaultName === null) return
      await vault.lookAtBridge()
      const told = await vault.bridge.vaultSettings()
      setObsidianConfig({ dailyNotesPath: '', ...setObsidianConfig.now(), ...told, enabled: true, vaultName })
      await performObsidianSync()
    },
    async disconnectObsidian(isShared: boolean): Promise<void> {
      const vault = await openVault()
      await leave(vault)
      await vault.disconnect()
      setObsidianConfig(null)
      input().setObsidianLastSynced(null)
      input().setVaultNotes({ names: [], unportable: [] })
      input().setObsidianVaultAccess('unknown')
      await forget(vault, isShared)
    },
    /** The text of a day as the vault has it now; null when there is none to show. */
    async loadFreshDailyNote(date: string): Promise<string | null> {
      if (!isEnabled() || !planner.isShownHere()) return null
      const stored = dailyNoteText(input().dailyNotesNow()[date])
      let text: string | null = null
      tell(
        await attempt(false, async vault => {
          const report = await pass(vault, [date])
          text = vault.pass.textOf(date)
          return report
        }),
        false,
      )
      return text === stored ? null : text
    },
    /** Goes on until the answer is called. */
    begin(): () => void {
      noteWritten(observedStore, takeOutDays(observedStore))
      let passedAt = 0
      let cancelReturn = () => {}
      function passNow() {
        passedAt = Date.now()
        performObsidianSync(false)
      }
      // Who comes and goes finds the notes as they were a moment ago.
      function passOnReturn() {
        cancelReturn()
        cancelReturn = runAfter(passNow, Math.max(0, passedAt + returnMs() - Date.now()))
      }
      passNow()
      const timer = setInterval(passNow, passMs)
      const ends = [onForeground(passOnReturn), input().observeSaves(() => planner.isSaving() || lookSoon([], editMs))]
      return () => {
        clearInterval(timer)
        cancelReturn()
        for (const end of ends) end()
        last.cancelLook()
        last.cancelMoves()
      }
    },
  }
}

export type Rounds = ReturnType<typeof createRounds>
