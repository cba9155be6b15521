/*
 * Gives a menu or dialog that is open an entry in the history, so that Back closes it. A table
 * pairs its state, read from three contexts, with the function that ends that state. For a truthy
 * state a component without output is mounted, whose hook holds the entry; once the state is falsy
 * again, the component goes.
 */
import { useAppContext, useFeatureContext, useSyncContext, useWatched } from '../../core'
import { useHistoryBackClose } from '../../ui/useHistoryBackClose'

/** These menus and dialogs of wide screens have no history entry. Without one, Back would act on what lies beneath them. */
export function BackClosesDialogs() {
  const app = useAppContext()
  const feature = useFeatureContext()
  const sync = useSyncContext()
  // The context holds this one as something to watch, not as a plain boolean: put into the table
  // unread, it would count as open at all times.
  const isSettingsOpen = useWatched(app.showSettings)
  // Only the truthiness of the first half matters, so a date or a file serves as well as a
  // boolean. The second half has to bring back a falsy value, or the entry would stay after Back.
  const dialogs: Record<string, [isOpen: unknown, close: () => void]> = {
    taskMenu: [app.taskContextMenu, () => app.setTaskContextMenu(null)],
    frameMenu: [feature.frameContextMenu, () => feature.setFrameContextMenu(null)],
    slotMenu: [feature.timelineContextMenu, () => feature.setTimelineContextMenu(null)],
    dayFrame: [feature.quickAddFrameModal, () => feature.setQuickAddFrameModal(null)],
    frameTimes: [feature.frameAdjustModal, () => feature.setFrameAdjustModal(null)],
    reschedule: [feature.showRescheduleModal, () => feature.setShowRescheduleModal(false)],
    frameTasks: [app.frameScheduleModal, () => app.setFrameScheduleModal(null)],
    sessionMenu: [feature.hzContextMenu, () => feature.setHzContextMenu(null)],
    sessionTimes: [feature.hzAdjustModal, () => feature.setHzAdjustModal(null)],
    focusLog: [feature.focusLogModalDate, () => feature.setFocusLogModalDate(null)],
    deadlineMenu: [app.showDeadlinePicker, () => app.setShowDeadlinePicker(null)],
    dayWindow: [feature.dayWindowMenuDate, () => feature.setDayWindowMenuDate(null)],
    habitDay: [feature.habitDayPopup, () => feature.setHabitDayPopup(null)],
    settings: [isSettingsOpen, () => app.setShowSettings(false)],
    help: [app.showHelpModal, () => app.setShowHelpModal(false)],
    backupMenu: [sync.showBackupMenu, () => sync.setShowBackupMenu(false)],
    backups: [sync.showAutoBackupManager, () => sync.setShowAutoBackupManager(false)],
    calendarFile: [sync.pendingImportFile, sync.cancelImport],
    notification: [sync.syncNotification, () => sync.setSyncNotification(null)],
  }
  // The name of a row is both React's key and the history key, so opening one dialog does not
  // mount the entry of another anew.
  return Object.entries(dialogs).map(
    ([key, [isOpen, close]]) => Boolean(isOpen) && <HistoryEntry key={key} historyKey={key} onClose={close} />,
  )
}

/** Owns an entry for as long as it is there. */
function HistoryEntry({ historyKey, onClose }: { historyKey: string; onClose(): void }) {
  useHistoryBackClose({ key: historyKey, onClose, coveredBy: '' })
  return null
}
