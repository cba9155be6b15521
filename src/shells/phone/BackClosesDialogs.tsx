import { useAppContext, useFeatureContext } from '../../core'
import { useHistoryBackClose } from '../../ui/useHistoryBackClose'

/** The dialogs and menus of wide screens have no history entry. Without one, Back would act on what lies beneath them. */
export function BackClosesDialogs() {
  const app = useAppContext()
  const feature = useFeatureContext()
  const dialogs: Record<string, [isOpen: unknown, close: () => void]> = {
    taskMenu: [app.taskContextMenu, () => app.setTaskContextMenu(null)],
    deadlineMenu: [app.showDeadlinePicker, () => app.setShowDeadlinePicker(null)],
    emptyBin: [app.showEmptyBinConfirm, () => app.setShowEmptyBinConfirm(false)],
    deleteRecurring: [app.recurringDeleteConfirm, () => app.setRecurringDeleteConfirm(null)],
    editRecurrence: [app.editingRecurrenceTaskId, () => app.setEditingRecurrenceTaskId(null)],
    incompleteTasks: [app.showIncompleteTasks, () => app.setShowIncompleteTasks(null)],
    peekedTask: [app.peekedTaskId, () => app.setPeekedTaskId(null)],
    shortcutHelp: [app.showShortcutHelp, () => app.setShowShortcutHelp(false)],
    dayWindow: [feature.dayWindowMenuDate, () => feature.setDayWindowMenuDate(null)],
    habitDay: [feature.habitDayPopup, () => feature.setHabitDayPopup(null)],
  }
  return Object.entries(dialogs).map(
    ([key, [isOpen, close]]) => Boolean(isOpen) && <HistoryEntry key={key} historyKey={key} onClose={close} />,
  )
}

/** Owns an entry for as long as it is there. */
export function HistoryEntry({ historyKey, onClose }: { historyKey: string; onClose(): void }) {
  useHistoryBackClose({ key: historyKey, onClose, coveredBy: '' })
  return null
}
