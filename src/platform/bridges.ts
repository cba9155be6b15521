// The one place that touches what the program's shells put on the window. An older shell may lack any operation, so
// every one of them is optional. Features add the operations that they call.

/** Operations of the phone shells that answer a record as JSON text: call them through `askPhone`. */
interface PhoneRecords {
  getAppInfo(): string
  fetchUpdateManifest(address: string): string
  shareFile(name: string, text: string): string
  shareJournalImage(name: string, base64: string): string
  getCalendars(): string
  /** The events of a date. */
  getEvents(date: string): string
  updateEvent(eventJson: string): string
  getPendingAction(): string | null
  getWidgetPendingAction(): string | null
  /** {`action`, `payload`}: what another app on the phone asks for. */
  getPendingIntent(): string | null
  /** {`tag`, `supported`}: the app's language, where Android keeps one for each app. */
  getAppLocale(): string
  /** Milliseconds since 1970. */
  getNextAlarm(): string
  /** {`steps`} of a date. */
  getSteps(date: string): string
  /** {`durationMinutes`} of a date. */
  getSleep(date: string): string
  /** {`status`, `ok`, `error`, `headers` {`etag`}, `body`} */
  httpRequest(method: string, address: string, headersJson: string, body: string): string
  /** {`available`} */
  iCloudAvailable(): string
  /** {`ok`, `error`} */
  writeICloudSync(text: string): string
  /** A list of names. */
  iCloudListFiles(folder: string): string
  /** {`ok`}, as the next two. */
  iCloudWriteFile(path: string, text: string): string
  iCloudDeleteFile(path: string): string
  iCloudMakeDir(path: string): string
}

/** The other operations of the phone shells. All calls are synchronous. */
interface PhoneOperations {
  /** The settings of the Android shell itself, such as the notes vault. */
  openSettings(): void
  notifyAppReady(): void
  requestNotificationPermission(): void
  scheduleReminder(id: string, title: string, body: string, atMs: number): void
  cancelReminder(id: string): void
  showTaskNotification(
    id: string,
    taskId: string,
    title: string,
    message: string,
    type: string,
    isCalendarEvent: boolean,
  ): void
  /** JSON text of all coming reminders: what a newer list lacks is called off. */
  syncReminders(remindersJson: string): void
  triggerHaptic(kind: string): void
  /** Without the bars of the system. */
  setImmersiveMode(on: boolean): void
  setStatusBarAppearance(dark: boolean): void
  setAppLocale(language: string): void
  enterFocusMode(): void
  exitFocusMode(): void
  showFocusTimerNotification(phase: string, secondsLeft: number, isPaused: boolean, cycleCount: number): void
  dismissFocusTimerNotification(): void
  /** "focus-pause", "focus-resume" or "focus-stop", as pressed in the notification. */
  getFocusPendingAction(): string | null
  isDndPermissionGranted(): boolean
  requestDndPermission(): void
  indexSpotlight(itemsJson: string): void
  deindexSpotlight(idsJson: string): void
  getStorefrontCountry(): string
  getPendingShortcutAction(): string | null
  getPendingDeepLink(): string | null
  /** JSON text; whoever loses it says so with the raw text. */
  getShareExtensionPending(): string | null
  updateWidgetSnapshot(snapshotJson: string): void
  /** For the app that has sent the intent. */
  reportIntentResult(action: string, resultJson: string): void
  /** Whether other apps on the phone may read and change tasks. */
  getAutomationIntentsEnabled(): boolean | string
  setAutomationIntentsEnabled(on: boolean): void
  /** Every app on the phone can hear it. */
  sendNotifyBroadcast(payloadJson: string): void
  /** "granted", or anything else. */
  checkStepsPermission(): string
  checkSleepPermission(): string
  requestHealthPermission(): void
  /** iOS keeps texts by slot, Android only the key of synced files. */
  secureGet(slot: string): string | null
  /** "true" when it is done. */
  secureSet(slot: string, text: string | null): string
  getSyncKey(): string | null
  storeSyncKey(text: string | null): void
  // newer ones of Android
  getSyncKeyForSlot(slot: string): string | null
  storeSyncKeyForSlot(slot: string, text: string | null): void
  /** True, or the text "true", when the shell can read the sync server's events. */
  isVaultSseSupported(): boolean | string
  /** Answers by `__diduvIvivaSseReceive`, and connects again by itself. */
  startVaultSse(address: string, token: string, account: string): void
  stopVaultSse(): void
  /** True asks for the copy that was last downloaded. */
  readICloudSync(lastDownloaded?: boolean): string | null
  iCloudReadFile(path: string): string | null
  /** "ok", else an error. */
  startRecording(): string
  /** A data URL, else an error. */
  stopRecording(): string | null
  supportsSpeechRecognition(): boolean | string
  /** "ok", else an error. Words come by `__speechEvent`, the last ones after a stop; none after a cancel. */
  startSpeechRecognition(): string
  stopSpeechRecognition(): void
  cancelSpeechRecognition(): void
}

/** What the recogniser of a shell has heard. */
export interface SpeechEvent {
  status?: 'partial' | 'final' | 'error'
  text?: string
  /** Why it has failed. */
  message?: string
}

/** The same recogniser in the desktop shell. */
interface DesktopSpeech {
  supported: boolean
  start(): unknown
  stop(): unknown
  cancel(): unknown
  onEvent(listener: Listener<SpeechEvent | string>): unknown
}

/** Where a folder or file lies that another app keeps in step across devices. */
export interface LocationStatus {
  configured?: boolean
  name?: string | null
  path?: string | null
  reachable?: boolean
}

/** Null when the user has called it off. */
export type PickAnswer = (LocationStatus & { error?: string }) | null

export interface FileAnswer {
  /** "absent", "downloading" or "text"; with any other, `error` says more. */
  kind: string
  text?: string
  error?: string
}

/** The desktop shell promises its answers, the phone shells give them at once. */
type Soon<Value> = Value | Promise<Value>
/** The shells also say yes by the text "true". */
type Done = Soon<boolean | string | null>

/** One file beside the shared one, where the user has to choose each. */
export interface ChosenFile {
  status(): Soon<LocationStatus | null>
  read(): Soon<FileAnswer | null>
  write(text: string): Done
  forget(): Soon<unknown>
}

/** Paths begin in the chosen folder. */
export interface FolderPaths {
  list(dir: string): Soon<string[] | null>
  read(path: string): Soon<FileAnswer | null>
  write(path: string, text: string): Done
  remove(path: string): Done
  makeDir(path: string): Done
}

export type ChosenFileKind = 'snapshot' | 'users' | 'events'

export interface DirectAccessBridge {
  /** The status, once the shell has found the place again that was chosen earlier. */
  restore(): Soon<LocationStatus | null>
  status(): Soon<LocationStatus | null>
  /** Lets the user choose a folder. */
  pick?(): Promise<PickAnswer>
  pickFile?(kind: ChosenFileKind): Promise<PickAnswer>
  createFile?(kind: ChosenFileKind): Promise<PickAnswer>
  disconnect(): Soon<unknown>
  read(): Soon<FileAnswer | null>
  write(text: string): Done
  deleteFile(): Done
  users?: ChosenFile
  events?: ChosenFile
  paths?: FolderPaths
  onChanged?: Subscription<void>
}

/** The same in the phone shells: records are answered as JSON text. */
export interface PhoneDirectAccess {
  status(): string
  /** Pickers answer by `__tlDirectAccessPicked`. */
  pickFolder(): void
  pickFile(kind: ChosenFileKind): void
  createFile(kind: ChosenFileKind): void
  disconnect(): void
  read(): string
  write(text: string): boolean | string
  deleteSnapshot(): boolean | string
  // iOS
  usersStatus(): string
  readUsers(): string
  writeUsers(text: string): boolean | string
  forgetUsers(): void
  eventsStatus(): string
  readEvents(): string
  writeEvents(text: string): boolean | string
  forgetEvents(): void
  // Android
  listFiles(dir: string): string
  readFile(path: string): string
  writeFile(path: string, text: string): boolean | string
  deleteFileAt(path: string): boolean | string
  makeDir(path: string): boolean | string
}

/** What stands at a place of the vault. Paths begin at its root, without a slash in front. */
export interface VaultEntry {
  name: string
  kind: 'file' | 'directory'
}

export interface VaultFileAnswer {
  text?: string
  lastModified?: number
  notFound?: boolean
  error?: string
}

/** The notes vault of the desktop shell. */
export interface DesktopVault {
  pick(): Promise<unknown>
  restore(): Promise<unknown>
  disconnect(): Promise<unknown>
  stat(path: string): Promise<Pick<VaultEntry, 'kind'> | null | undefined | false>
  listDir(path: string): Promise<VaultEntry[]>
  readFile(path: string): Promise<VaultFileAnswer | null | undefined | false>
  writeFile(path: string, text: string): Promise<unknown>
  openNote(note: string): void
  setLaunchOnWrite(isOn: boolean): void
}

/** The same in the phone shells, by date and by name: records are answered as JSON text. */
export interface PhoneVault {
  getVaultConfig(): string | null
  pickVault(): void
  setVaultSettings(folder: string, pattern: string, newNotesFolder: string): void
  clearVault(): void
  openNote(note: string): void
  setLaunchOnWrite(isOn: boolean): void
  listNotes(folder: string): string | null
  getNote(name: string): string | null
  writeNote(name: string, text: string): boolean | string
  /** Null when it could not be read; empty for an empty note and for none. */
  getDailyNote(date: string): string | null
  writeDailyNote(date: string, text: string): boolean | string
  /** All daily notes since a date; either may be missing. */
  getAllDailyNotes(folder: string, since: string): string | null
  /** Answers through `__obsidianDispatch`. */
  getAllDailyNotesAsync(folder: string, since: string, callbackId: string): void
  getCommunityPlugins(): string | null
  /** What the vault's plugin says of itself. */
  getHeartbeat(): string | null
}

type Listener<Value> = (value: Value) => void
/** Answers the function that ends it. */
type Subscription<Value> = (listener: Listener<Value>) => () => void

/** What runs now, as the main window has told the shell. */
export interface TrayTask {
  id: string | number
  title: string
  /** The note in the vault that the title links to. */
  note: string | null
  startTime: string | null
  duration: number
}

/** Focus mode, as the main window has told the shell. */
export interface TrayFocus {
  /** Whether its timer is on the screen. */
  active: boolean
  phase: string
  secondsRemaining: number
  running: boolean
  cycleCount: number
}

/** What a server has answered to a request that a shell made for the page. */
export interface ShellAnswer {
  status: number
  ok: boolean
  /** Of the desktop shell. */
  statusText?: string
  /** Of the phone shells. */
  error?: string
  headers?: { etag?: string | null; 'retry-after'?: string | null }
  body?: string | null
}

/** Whether the shell keeps the page from an address because it lies in a private network, and whether the user may allow it. */
export interface AddressVerdict {
  blocked: boolean
  canGrant?: boolean
  /** What the user allows: not the path, only scheme, host and port. */
  origin: string
}

interface PrivateAddresses {
  inspect(address: string): Promise<AddressVerdict>
  /** Shows a dialog of the shell with these texts. */
  request(address: string, texts: Record<string, string>): Promise<{ ok: boolean; reason?: string }>
  /** What the user has allowed. */
  list(): Promise<{ origin: string }[]>
  revoke(origin: string): Promise<unknown>
}

interface DesktopOperations {
  setApplicationMenuLabels(labels: Record<string, string>): void
  notifyDataChanged(): void
  setWindowTheme(dark: boolean): void
  exitFullscreen(): void
  onTrayVisibility: Subscription<boolean>
  getStorefrontCountry(): Promise<{ country?: string }>
  requestCalendarAccess(): Promise<{ granted?: boolean }>
  getCalendars(force: boolean): Promise<unknown>
  getCalendarEvents(from: string, to: string): Promise<unknown>
  proxyFetch(
    method: string,
    address: string,
    headers: Record<string, string>,
    body: string | null,
  ): Promise<ShellAnswer | null>

  // on macOS
  readICloud(): Promise<string | null>
  writeICloud(text: string): Promise<boolean>
  onICloudChanged: Subscription<void>
  listICloudFiles(folder: string): Promise<string[]>
  readICloudFile(path: string): Promise<string | null>
  writeICloudFile(path: string, text: string): Promise<boolean>
  deleteICloudFile(path: string): Promise<boolean>
  makeICloudDir(path: string): Promise<boolean>

  // between the main window and the shell
  onCommand: Subscription<unknown>
  onRequestState: Subscription<void>
  pushState(state: object): void
  setBadgeCount(count: number): void
  pushCurrentTask(task: object | null): void
  pushReminders(reminders: object[]): void
  setTrayIndicator(isOn: boolean): void
  pushFocusState(state: TrayFocus): void
  setGlobalHotkey(accelerator: string): void
  setMainWindowHotkey(accelerator: string): void

  // from the tray window to the main window, by way of the shell
  backgroundAction(action: object): void
  onBackgroundAction: Subscription<unknown>
  onActionSent: Subscription<string>
  onActionApplied: Subscription<string>
  openMainAt(request: object): void
  onTrayNavigate: Subscription<unknown>

  // from the shell to the tray window
  onCurrentTask: Subscription<TrayTask | null>
  onReminders: Subscription<unknown>
  onFocusState: Subscription<TrayFocus>
  /** The user wants the tray's quick add. */
  onFocusQuickAdd: Subscription<void>
}

export type McpReadTier = 'off' | 'tolvane' | 'tolvane_calendar'

/** What other programs on this computer may do with the planner, and how that goes. */
export interface LocalIntegrationsSnapshot {
  config: {
    mcp: { readTier: McpReadTier; writesEnabled: boolean; token: string; portOverride?: string | number | null }
    /** Only where the shell speaks with one. */
    streamDeck?: { enabled: boolean }
  }
  status: {
    mcp: { running: boolean; error?: string | null; writesAutoDisabled: boolean }
    streamDeck?: { error?: string | null }
  }
  ports: { streamDeck?: number; mcpDefault: number; mcpEffective: number }
  /** `bound`: the tier is not "off". */
  gates: { bound: boolean; includeWrites: boolean; includeNative: boolean }
}

export type LocalIntegrationsAction =
  | {
      type: 'set-mcp-read-tier'
      tier: McpReadTier
      consentConfirmed?: boolean
      calendarConsentConfirmed?: boolean
    }
  | { type: 'set-mcp-writes'; enabled: boolean; writesConsentConfirmed?: boolean }
  | { type: 'rotate-token' }
  | { type: 'set-mcp-port'; portOverride: string | null }
  | { type: 'set-stream-deck'; enabled: boolean }

interface Refused {
  ok: false
  error?: string
}

export type TransitionAnswer = { ok: true; snapshot: LocalIntegrationsSnapshot } | Refused

/** What assistants have changed since the shell was started, as far as it can be undone. */
export interface McpJournal {
  total: number
  /** The latest only. */
  entries: { seq: number; summary: string; groupKey: string }[]
  /** One for each record that was changed. */
  groups: { key: string; label: string; count: number }[]
}

export type McpUndoAnswer = { ok: true; undone: number; skipped: number } | Refused

export type ClaudeSetupAnswer =
  | { ok: true; action: string; backupPath?: string | null }
  | { ok: false; reason?: string; path?: string | null; manualEntry?: string | null; error?: string }

/** What lets assistants on this computer ask the planner. */
export interface LocalBridge {
  platform?: string
  onMcpRequest: Subscription<{ id: unknown; method: string; params?: Record<string, unknown> }>
  mcpRespond(answer: object): void
  mcpPushMultiUser(isOn: boolean): void
  localIntegrations: {
    get(): Promise<LocalIntegrationsSnapshot>
    onStatus: Subscription<LocalIntegrationsSnapshot>
    transition(action: LocalIntegrationsAction): Promise<TransitionAnswer>
  }
  mcpJournal: {
    get(): Promise<McpJournal | null>
    onChanged: Subscription<McpJournal>
    undoAll(): Promise<McpUndoAnswer>
    undoTask(groupKey: string): Promise<McpUndoAnswer>
  }
  mcpSetupClaudeDesktop(): Promise<ClaudeSetupAnswer>
}

type PhoneBridge = Partial<PhoneRecords & PhoneOperations>
export type DesktopBridge = Partial<DesktopOperations & LocalBridge> & {
  isDesktopShell?: boolean
  platform?: string
  /** Installed from the platform's store. */
  isMAS?: boolean
  obsidian?: Partial<DesktopVault>
  proxyTrust?: Partial<PrivateAddresses>
  speech?: Partial<DesktopSpeech>
  directAccess?: DirectAccessBridge
}

declare global {
  var TolvaneNative: PhoneBridge | undefined
  var TolvaneIOS: unknown
  var TolvaneDirectAccess: PhoneDirectAccess | undefined
  var TolvaneObsidian: Partial<PhoneVault> | undefined
  var DesktopShellBridge: DesktopBridge | undefined
  var HushDesktop: { info?: unknown } | undefined
  /** Called by the Android shell when a link has arrived for the running page. */
  var __tolvaneCheckPendingDeepLink: (() => void) | undefined
  /** Called by the Android shell when another app on the phone has sent an intent. */
  var __tolvaneCheckPendingIntent: (() => void) | undefined
  /** Called by the Android shell when the user has chosen another language for the app in the system. */
  var __tolvaneAppLocaleChanged: ((tag: string) => void) | undefined
  /** Called by the phone shells when the user has answered whether the planner may read health data. */
  var __onHealthPermResult: (() => void) | undefined
  /** Called by the phone shells with what the sync server tells. */
  var __diduvIvivaSseReceive: ((message: unknown) => void) | undefined
  /** Called by the phone shells with an answer of the vault, or why there is none. */
  var __obsidianDispatch: ((callbackId: string, result: unknown, error?: unknown) => void) | undefined
  /** Who waits for such an answer. */
  var __obsidianCbs: Record<string, (result: unknown, error?: unknown) => void> | undefined
  /** Called by the shells when a note that had gone couldn't be put back, and once it could. */
  var __tlVaultRestoreEvent: ((kind: 'failed' | 'restored', note: string) => void) | undefined
  /** Called by the shells with what they hear, also as JSON text. */
  var __speechEvent: ((event: SpeechEvent | string) => void) | undefined
  /** Called by the phone shells with the answer of a picker. */
  var __tlDirectAccessPicked: ((answer: string | null) => void) | undefined
}

export const phoneBridge = () => globalThis.TolvaneNative
export const desktopBridge = () => globalThis.DesktopShellBridge
/** The desktop shell of the Windows build, which tells no more than its version. */
export const plannerDesktop = () => globalThis.HushDesktop

export const isIosShell = () => Boolean(globalThis.TolvaneIOS)
export const isAndroidShell = () => Boolean(phoneBridge()) && !isIosShell()
export const isNativeShell = () => isAndroidShell() || isIosShell()
export const isDesktopShell = () => desktopBridge()?.isDesktopShell === true

export const isMacDesktopShell = () => isDesktopShell() && desktopBridge()?.platform === 'darwin'

/** Whether the shell syncs a file through iCloud. */
export const hasIcloud = () => isIosShell() || isMacDesktopShell()
export const phoneVault = () => globalThis.TolvaneObsidian
export const phoneDirectAccess = () => globalThis.TolvaneDirectAccess
/** Whether the shell reaches a folder or file that another app keeps in step. */
export const hasDirectAccess = () => Boolean(desktopBridge()?.directAccess ?? phoneDirectAccess())

export const hasDeviceCalendars = () =>
  isNativeShell() || (desktopBridge()?.platform === 'darwin' && Boolean(desktopBridge()?.getCalendarEvents))

/** The answered record; null without the operation, when the call fails, and when its text can't be read. */
export function askPhone<Name extends keyof PhoneRecords>(
  operation: Name,
  ...values: Parameters<PhoneRecords[Name]>
): unknown {
  try {
    const bridge = phoneBridge()
    // Called on the bridge itself: a native object refuses a detached function.
    const call = bridge?.[operation] as ((...values: string[]) => string | null) | undefined
    return JSON.parse(call?.apply(bridge, values) ?? 'null')
  } catch {
    return null
  }
}
