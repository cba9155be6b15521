/*
 * Draws what can open above a layout: dialogs, sheets, menus and toasts. The overlays table pairs
 * a test on the contexts with an element, and Overlays passes each row to an OpenOverlay of its
 * own. That component runs the test, waits for the screen's code where it is still to come, and
 * puts a toast with a reload button in its place if it fails. Rows whose test is always true leave
 * the decision to their element, as the settings and the vault toast do.
 */
import { type ReactNode, Suspense } from 'react'
import { presentPlaces } from '../../classic/places'
import {
  type Contexts,
  useAppContext,
  useAppPart,
  useContexts,
  useFeatureContext,
  useSyncContext,
} from '../../core/contexts'
import { fetchedScreen } from '../../core/fetchedScreen'
import { NextFrame, useWatched } from '../../core/members'
import { pageParameters } from '../../core/pageParameters'
import { Toast, ToastArea, ToastButton } from '../../ui/Toast'
import { useTranslation } from '../../ui/useTranslation'
import { UndoToast } from '../undone/UndoToast'
import { AppErrorBoundary } from './AppErrorBoundary'
import { NotificationDialog } from './NotificationDialog'

/**
 * The import stands inside a function, so naming a screen here doesn't load it yet. The string is
 * the name of the export to take from that module, and has to change along with it.
 */
const TaskEditor = fetchedScreen(() => import('../../editing/TaskEditor'), 'TaskEditor')
const SpotlightModal = fetchedScreen(() => import('../../editing/search/SpotlightModal'), 'SpotlightModal')
/**
 * Opened from here only while isMobile is false, although its flag has "mobile" in its name. The
 * same holds for DailySummarySheet.
 */
const RecycleBinSheet = fetchedScreen(() => import('../../editing/dialogs/RecycleBinSheet'), 'RecycleBinSheet')
const DailySummarySheet = fetchedScreen(() => import('../../views/figures/DailySummarySheet'), 'DailySummarySheet')
/**
 * The one screen in the table that is given a prop: the way to a moment in the layout beneath it.
 */
const DayDialScreen = fetchedScreen(() => import('../../routines/dial/DayDialScreen'), 'DayDialScreen')
const HabitDaySummary = fetchedScreen(() => import('../../routines/habits/HabitDaySummary'), 'HabitDaySummary')
const HabitManagerModal = fetchedScreen(() => import('../../routines/habits/HabitManagerModal'), 'HabitManagerModal')
const RoutinesDashboardModal = fetchedScreen(
  () => import('../../routines/day/RoutinesDashboardModal'),
  'RoutinesDashboardModal',
)
const BucketList = fetchedScreen(() => import('../../routines/bucket/BucketList'), 'BucketList')
const FocusModeOverlay = fetchedScreen(() => import('../../routines/focus/FocusModeOverlay'), 'FocusModeOverlay')
/**
 * Its row tests a date and not a flag, so clearing focusLogModalDate is what closes it.
 * DailyNoteModal and DayWindowMenu work the same way.
 */
const FocusLogModal = fetchedScreen(() => import('../../routines/focus/FocusLogModal'), 'FocusLogModal')
const HyperZelvoSessionScreen = fetchedScreen(
  () => import('../../routines/sessions/HyperZelvoSessionScreen'),
  'HyperZelvoSessionScreen',
)
const HyperZelvoSessionMenu = fetchedScreen(
  () => import('../../routines/sessions/HyperZelvoSessionMenu'),
  'HyperZelvoSessionMenu',
)
const HyperZelvoAdjustModal = fetchedScreen(
  () => import('../../routines/sessions/HyperZelvoAdjustModal'),
  'HyperZelvoAdjustModal',
)
/**
 * Isn't named in the table itself: the Settings component mounts it, since its state has to be
 * watched.
 */
const SettingsDialog = fetchedScreen(() => import('./SettingsDialog'), 'SettingsDialog')
/**
 * Exported too, so that another module can show this same fetched screen without wrapping the
 * import again.
 */
export const Welcome = fetchedScreen(() => import('../../settings/welcome/Welcome'), 'Welcome')
const HelpDialog = fetchedScreen(() => import('../../help/HelpDialog'), 'HelpDialog')
const DailyNoteModal = fetchedScreen(() => import('../../editing/notes/DailyNoteModal'), 'DailyNoteModal')
const ShortcutHelpModal = fetchedScreen(() => import('../../editing/keys/ShortcutHelpModal'), 'ShortcutHelpModal')
const StorageBreakdownModal = fetchedScreen(
  () => import('../../editing/dialogs/StorageBreakdownModal'),
  'StorageBreakdownModal',
)
const IncompleteTasksModal = fetchedScreen(
  () => import('../../editing/dialogs/IncompleteTasksModal'),
  'IncompleteTasksModal',
)
const EmptyRecycleBinConfirm = fetchedScreen(
  () => import('../../editing/dialogs/EmptyRecycleBinConfirm'),
  'EmptyRecycleBinConfirm',
)
const DeleteRecurringConfirm = fetchedScreen(
  () => import('../../editing/dialogs/DeleteRecurringConfirm'),
  'DeleteRecurringConfirm',
)
/**
 * An id opens it, editingRecurrenceTaskId, so there is no separate flag that could disagree with
 * the task it names.
 */
const EditRecurrenceModal = fetchedScreen(
  () => import('../../editing/dialogs/EditRecurrenceModal'),
  'EditRecurrenceModal',
)
/**
 * Needs more than an id to open: its row also looks the project up in the list.
 */
const PendingProjectEdit = fetchedScreen(() => import('../../goalsSpace/PendingProjectEdit'), 'PendingProjectEdit')
const TaskPeekDialog = fetchedScreen(() => import('../../editing/dialogs/TaskPeekDialog'), 'TaskPeekDialog')
/**
 * Left out for a phone in the classic layout. On a phone in the calm layout, and on wider devices,
 * the flag alone decides.
 */
const FramesModal = fetchedScreen(() => import('../../routines/frames/FramesModal'), 'FramesModal')
const RescheduleDialog = fetchedScreen(() => import('../../ai/scheduling/RescheduleDialog'), 'RescheduleDialog')
const VoiceDialog = fetchedScreen(() => import('../../ai/voice/VoiceDialog'), 'VoiceDialog')
const FrameMenu = fetchedScreen(() => import('../../routines/frames/FrameMenu'), 'FrameMenu')
const SlotMenu = fetchedScreen(() => import('../../routines/frames/SlotMenu'), 'SlotMenu')
const SingleDateFrameEditor = fetchedScreen(
  () => import('../../routines/frames/SingleDateFrameEditor'),
  'SingleDateFrameEditor',
)
const FrameAdjustModal = fetchedScreen(() => import('../../routines/frames/FrameAdjustModal'), 'FrameAdjustModal')
const FrameScheduleModal = fetchedScreen(() => import('../../routines/frames/FrameScheduleModal'), 'FrameScheduleModal')
const DayWindowMenu = fetchedScreen(() => import('../../views/days/DayWindowMenu'), 'DayWindowMenu')
/**
 * Takes the offer of a weekly review as its child, so reminders and that offer share one stack.
 */
const ReminderToastStack = fetchedScreen(() => import('../../reminders/ReminderToastStack'), 'ReminderToastStack')
const ReminderSettingsModal = fetchedScreen(
  () => import('../../reminders/ReminderSettingsModal'),
  'ReminderSettingsModal',
)
/**
 * While it is open isReviewOffered is false, so the panel and the toast offering it don't show
 * together.
 */
const WeeklyReviewPanel = fetchedScreen(() => import('../../views/figures/WeeklyReviewPanel'), 'WeeklyReviewPanel')
const WeeklyReviewReminderToast = fetchedScreen(
  () => import('../../views/figures/WeeklyReviewReminderToast'),
  'WeeklyReviewReminderToast',
)
const ProjectDuzaruzSheet = fetchedScreen(
  () => import('../../goalsSpace/planner/ProjectDuzaruzSheet'),
  'ProjectDuzaruzSheet',
)
const WhoseDevice = fetchedScreen(() => import('../../household/WhoseDevice'), 'WhoseDevice')
/**
 * Tied to isUnlockOpen, while BackupUnlock has isBackupLocked. The table doesn't make the two
 * exclude each other, so both can be open at once.
 */
const CloudSyncUnlock = fetchedScreen(() => import('../../sync/dialogs/CloudSyncUnlock'), 'CloudSyncUnlock')
const PartialBackupQuestion = fetchedScreen(() => import('../../backup/PartialBackupQuestion'), 'PartialBackupQuestion')
const BackupUnlock = fetchedScreen(() => import('../../backup/BackupUnlock'), 'BackupUnlock')
/**
 * Two values decide: a conflict opens it, and isFirstSyncPutOff keeps it closed while the conflict
 * itself remains.
 */
const FirstSyncDialog = fetchedScreen(() => import('../../sync/dialogs/FirstSyncDialog'), 'FirstSyncDialog')
const BackupMenuModal = fetchedScreen(() => import('../../backup/BackupMenuModal'), 'BackupMenuModal')
const RestoreBackupConfirmModal = fetchedScreen(
  () => import('../../backup/RestoreBackupConfirmModal'),
  'RestoreBackupConfirmModal',
)
const AutoBackupManagerModal = fetchedScreen(
  () => import('../../backup/AutoBackupManagerModal'),
  'AutoBackupManagerModal',
)
const BackupBeforeSyncNotice = fetchedScreen(
  () => import('../../backup/BackupBeforeSyncNotice'),
  'BackupBeforeSyncNotice',
)
const SwitchedOffNotice = fetchedScreen(() => import('../../backup/SwitchedOffNotice'), 'SwitchedOffNotice')
/**
 * Mounted through VaultToast, which decides by status and layout whether it may show.
 */
const ObsidianSyncToast = fetchedScreen(() => import('../../obsidian/ObsidianSyncToast'), 'ObsidianSyncToast')
const EraseDialog = fetchedScreen(() => import('../../backup/EraseDialog'), 'EraseDialog')
/**
 * The pending file is itself the sign to open: the row tests pendingImportFile, and the dialog
 * goes once that is cleared.
 */
const CalendarImportModal = fetchedScreen(
  () => import('../../calendars/fileImport/CalendarImportModal'),
  'CalendarImportModal',
)
const DeviceEventSheet = fetchedScreen(() => import('../../calendars/device/DeviceEventSheet'), 'DeviceEventSheet')
const AccountConflict = fetchedScreen(() => import('./AccountConflict'), 'AccountConflict')
const IcloudFirstRunModal = fetchedScreen(() => import('../../sync/dialogs/IcloudFirstRunModal'), 'IcloudFirstRunModal')
const IntentActivityLogModal = fetchedScreen(
  () => import('../../intents/log/IntentActivityLogModal'),
  'IntentActivityLogModal',
)
const TaskContextMenu = fetchedScreen(() => import('../../views/taskMenu/TaskContextMenu'), 'TaskContextMenu')

/** Whoever opens one of these types at once: they are fetched before they are needed. */
export const typedInOverlays = [TaskEditor, SpotlightModal, DailyNoteModal, BucketList]

/**
 * One row of the table. Any truthy result of the test opens it, so an id, a date or an object from
 * the contexts serves as well as true. An empty list would count as open, which is why unsavedKeys
 * is tested by its length.
 */
interface Overlay {
  /** Whether it is open. */
  when(contexts: Contexts): unknown
  /**
   * Created once, as the module loads, so it can't carry values from a later render. What changes
   * has to be read inside the component or asked for through a function.
   */
  element: ReactNode
}

/** Some signs belong to the classic layout: the calm one has its own for unsaved changes, backups and the account. */
const isClassic = pageParameters.layout === 'classic'

/**
 * Used twice, to open the row of the stack and to fill it, so that both go by the same rule.
 */
const isReviewOffered = ({ showWeeklyReviewReminder, showWeeklyReview }: Contexts['feature']) =>
  showWeeklyReviewReminder && !showWeeklyReview

/**
 * The offer is tested again here, because enabled reminders open the stack even without one. With
 * reminders off and a review on offer, the stack is there for that toast alone.
 */
const Reminders = () => (
  <ReminderToastStack>{isReviewOffered(useFeatureContext()) && <WeeklyReviewReminderToast />}</ReminderToastStack>
)

/**
 * The context holds showSettings as something to watch and not as its plain value, so a test in
 * the table couldn't tell open from closed. The row is therefore always open, and the dialog is
 * mounted from here.
 */
const Settings = () => useWatched(useAppContext().showSettings) && <SettingsDialog />

/** For what the settings tell or ask by themselves. */
const OutsideSettings = ({ children }: { children: ReactNode }) => !useWatched(useAppContext().showSettings) && children

/** What opens above every layout. Of two on one level, the one opened last is on top. */
const overlays: Overlay[] = [
  // This dialog tells of failures, and must not have to be fetched then.
  { when: ({ sync }) => sync.syncNotification, element: <NotificationDialog /> },
  {
    // No value in the contexts closes this row, so the toast stays mounted within NextFrame.
    when: () => true,
    element: (
      <NextFrame>
        <UndoToast />
      </NextFrame>
    ),
  },
  {
    // While the settings are open the question is unmounted, though asksWhoseDevice stays set. It
    // comes back when they close, without any state it kept inside.
    when: ({ feature }) => feature.asksWhoseDevice,
    element: (
      <OutsideSettings>
        <WhoseDevice />
      </OutsideSettings>
    ),
  },
  {
    // Either cause is enough: a single key in unsavedKeys shows the sign, and so do unsaved
    // settings while that list is empty.
    when: ({ app, sync }) => isClassic && (sync.unsavedKeys.length > 0 || app.hasUnsavedSettings),
    element: <UnsavedSign />,
  },
  // What wasn't written has to be told in each layout.
  { when: () => true, element: <VaultToast /> },
  { when: ({ sync }) => isClassic && sync.isBackupBeforeSyncNew, element: <BackupBeforeSyncNotice /> },
  { when: ({ sync }) => isClassic && sync.switchedOffByRestore, element: <SwitchedOffNotice /> },
  { when: ({ app }) => app.showMobileRecycleBin && !app.isMobile, element: <RecycleBinSheet /> },
  { when: ({ app }) => app.showMobileDailySummary && !app.isMobile, element: <DailySummarySheet /> },
  { when: ({ feature }) => feature.habitDayPopup, element: <HabitDaySummary /> },
  {
    // presentPlaces is asked when a moment is chosen and not when the table is built, so the
    // places present at that time are used. If there are none, the call does nothing.
    when: ({ feature }) => feature.showDayDial,
    element: <DayDialScreen goToMoment={(date, time) => presentPlaces()?.goToMoment(date, time)} />,
  },
  { when: ({ feature }) => feature.showHabitModal, element: <HabitManagerModal /> },
  { when: ({ feature }) => feature.showRoutinesDashboard, element: <RoutinesDashboardModal /> },
  { when: ({ app }) => app.showBucketList, element: <BucketList /> },
  { when: ({ feature }) => feature.focusPage, element: <FocusModeOverlay /> },
  { when: ({ feature }) => feature.hzSession, element: <HyperZelvoSessionScreen /> },
  { when: ({ feature }) => feature.focusLogModalDate, element: <FocusLogModal /> },
  { when: ({ feature }) => feature.hzContextMenu, element: <HyperZelvoSessionMenu /> },
  { when: ({ feature }) => feature.hzAdjustModal, element: <HyperZelvoAdjustModal /> },
  { when: ({ app }) => app.showWelcome, element: <Welcome /> },
  { when: () => true, element: <Settings /> },
  { when: ({ app }) => app.showHelpModal, element: <HelpDialog /> },
  { when: ({ app, feature }) => feature.showFramesModal && !(app.isMobile && isClassic), element: <FramesModal /> },
  { when: ({ feature }) => feature.showRescheduleModal, element: <RescheduleDialog /> },
  { when: ({ feature }) => feature.showVoiceInput, element: <VoiceDialog /> },
  { when: ({ feature }) => feature.frameContextMenu, element: <FrameMenu /> },
  { when: ({ feature }) => feature.timelineContextMenu, element: <SlotMenu /> },
  { when: ({ feature }) => feature.quickAddFrameModal, element: <SingleDateFrameEditor /> },
  { when: ({ feature }) => feature.frameAdjustModal, element: <FrameAdjustModal /> },
  { when: ({ app }) => app.frameScheduleModal, element: <FrameScheduleModal /> },
  { when: ({ app }) => app.taskContextMenu, element: <TaskContextMenu /> },
  { when: ({ feature }) => feature.showRemindersSettings, element: <ReminderSettingsModal /> },
  // The stack is there before the first reminder comes: on a train there may be nothing to fetch it from.
  { when: ({ feature }) => feature.reminderSettings.enabled || isReviewOffered(feature), element: <Reminders /> },
  { when: ({ feature }) => feature.showWeeklyReview, element: <WeeklyReviewPanel /> },
  { when: ({ feature }) => feature.dayWindowMenuDate, element: <DayWindowMenu /> },
  { when: ({ feature }) => feature.duzaruzProjectId, element: <ProjectDuzaruzSheet /> },
  { when: ({ sync }) => sync.showBackupMenu, element: <BackupMenuModal /> },
  { when: ({ sync }) => sync.showRestoreConfirm, element: <RestoreBackupConfirmModal /> },
  { when: ({ sync }) => sync.showAutoBackupManager, element: <AutoBackupManagerModal /> },
  { when: ({ sync }) => sync.cloudSyncConflict && !sync.isFirstSyncPutOff, element: <FirstSyncDialog /> },
  { when: ({ sync }) => isClassic && sync.accountQuestion, element: <AccountConflict /> },
  { when: ({ sync }) => sync.icloudFirstRun, element: <IcloudFirstRunModal /> },
  { when: ({ sync }) => sync.isUnlockOpen, element: <CloudSyncUnlock /> },
  { when: ({ sync }) => sync.isBackupLocked, element: <BackupUnlock /> },
  { when: ({ sync }) => sync.partialBackup, element: <PartialBackupQuestion /> },
  { when: ({ sync }) => sync.pendingImportFile, element: <CalendarImportModal /> },
  { when: ({ sync }) => sync.mobileEditingNativeEvent, element: <DeviceEventSheet /> },
  { when: ({ app }) => app.showAddTask, element: <TaskEditor /> },
  { when: ({ app }) => app.showSpotlight, element: <SpotlightModal /> },
  { when: ({ app }) => app.dailyNotesModalDate, element: <DailyNoteModal /> },
  { when: ({ app }) => app.showShortcutHelp, element: <ShortcutHelpModal /> },
  { when: ({ app }) => app.showStorageBreakdown, element: <StorageBreakdownModal /> },
  { when: ({ app }) => app.showIncompleteTasks, element: <IncompleteTasksModal /> },
  { when: ({ app }) => app.showEmptyBinConfirm, element: <EmptyRecycleBinConfirm /> },
  { when: ({ app }) => app.recurringDeleteConfirm, element: <DeleteRecurringConfirm /> },
  { when: ({ app }) => app.editingRecurrenceTaskId, element: <EditRecurrenceModal /> },
  {
    // The project has to be in the list. An id that matches none, or an empty list, leaves the
    // editor closed instead of opening it without a project.
    when: ({ feature }) => feature.projects.some(({ id }) => id === feature.pendingEditProjectId),
    element: <PendingProjectEdit />,
  },
  { when: ({ app }) => app.peekedTaskId, element: <TaskPeekDialog /> },
  { when: ({ sync }) => sync.showIntentActivityLog, element: <IntentActivityLogModal /> },
  { when: ({ sync }) => sync.eraseScope, element: <EraseDialog /> },
]

/** Dialogs leave the toast area for a layer of their own; what stays in it are toasts. */
export function Overlays() {
  // Gives true for 'month' and 'sched' and false for the other views. The index can serve as key
  // below, because the table is fixed at load and its rows keep their places.
  const hasRows = useAppPart(({ effectiveViewMode }) => ['month', 'sched'].includes(effectiveViewMode))
  return (
    <ToastArea hasButtons={isClassic} hasRows={hasRows}>
      {overlays.map((overlay, index) => (
        <OpenOverlay key={index} {...overlay} />
      ))}
    </ToastArea>
  )
}

/**
 * Each row has its own boundary and its own Suspense, so one that fails or is still loading leaves
 * the others as they are. Suspense has no fallback here: until the code has come, nothing is drawn
 * for the row.
 */
function OpenOverlay({ when, element }: Overlay) {
  const contexts = useContexts()
  // A test should only read and must not throw, since it runs outside the boundary below.
  // Returning null removes that boundary too, so an overlay that failed gets a fresh one when it
  // is opened again.
  if (!when(contexts)) return null
  return (
    <AppErrorBoundary fallback={<FailureToast />}>
      <Suspense>{element}</Suspense>
    </AppErrorBoundary>
  )
}

/** Whatever becomes of a sync with the notes vault, the planner isn't drawn for it. */
function VaultToast() {
  const { obsidianSyncStatus, obsidianSyncNotice } = useSyncContext()
  const status = useWatched(obsidianSyncStatus)
  // An error shows in both layouts. The rest is for the classic one: 'idle' without a notice shows
  // nothing, while 'idle' with a notice, or another status, brings up the toast.
  if (status !== 'error' && !(isClassic && (status !== 'idle' || obsidianSyncNotice !== null))) return null
  return (
    <OutsideSettings>
      <ObsidianSyncToast />
    </OutsideSettings>
  )
}

/** The sign hangs from the top edge, where it covers nothing. */
function UnsavedSign() {
  // Has no button and keeps no state: the sign goes when its row's test turns false, that is, when
  // nothing is left unsaved.
  const { t } = useTranslation()
  return (
    <p className="fixed top-[env(safe-area-inset-top)] left-1/2 -translate-x-1/2 rounded-b-md bg-red px-3 text-xs/4 whitespace-nowrap text-ground">
      {t('app.notSavedYet')}
    </p>
  )
}

/**
 * Takes the place of an overlay that threw, while the layout and the other overlays stay in use.
 * It doesn't say which one failed, and offers a reload of the whole page.
 */
function FailureToast() {
  // Its texts are translated, unlike those of FailureScreen, so it relies on the translation still
  // working.
  const { t } = useTranslation()
  return (
    <Toast actions={<ToastButton onClick={() => location.reload()}>{t('errorBoundary.reload')}</ToastButton>}>
      {t('errorBoundary.title')}
    </Toast>
  )
}
