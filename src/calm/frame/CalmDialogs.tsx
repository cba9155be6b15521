/*
 * Draws the one dialog that the calm layout has open. The dialog record in the shared calm state
 * decides by its type which component is used, and the record itself becomes that component's
 * props. While a dialog with input is open, the application is also told that it is busy.
 */
import type { ComponentType } from 'react'
import { useBusyWhile } from '../../core'
import { JournalDialog } from '../diary/JournalDialog'
import { ShellHabitForm } from '../habits/ShellHabitForm'
import { PlanDetailDialog } from '../plans/PlanDetailDialog'
import { PlanFormDialog } from '../plans/PlanFormDialog'
import { ProfileDialog } from '../profile/ProfileDialog'
import { AboutDialog } from '../release/AboutDialog'
import type { CalmDialog, DialogProps } from '../screen'
import { AppearanceDialog } from '../settings/AppearanceDialog'
import { BackupsDialog } from '../settings/BackupsDialog'
import { CloudDialog } from '../settings/CloudDialog'
import { ImportDialog } from '../settings/ImportDialog'
import { RemindersDialog } from '../settings/RemindersDialog'
import { RecycleDialog } from '../tasks/RecycleDialog'
import { ShellTaskForm } from '../tasks/ShellTaskForm'
import { useCalm } from '../useCalm'

/**
 * The mapped type asks for an entry for every dialog type and checks that each component takes the
 * props of its own type.
 */
const dialogs: { [Type in CalmDialog['type']]: ComponentType<DialogProps<Type>> } = {
  task: ShellTaskForm,
  habit: ShellHabitForm,
  journal: JournalDialog,
  plan: PlanFormDialog,
  planDetail: PlanDetailDialog,
  profile: ProfileDialog,
  import: ImportDialog,
  appearance: AppearanceDialog,
  cloud: CloudDialog,
  reminders: RemindersDialog,
  about: AboutDialog,
  recycle: RecycleDialog,
  backups: BackupsDialog,
}

/** These hold what somebody has typed or chosen. */
const holdsInput: CalmDialog['type'][] = ['task', 'habit', 'journal', 'plan', 'profile', 'import']

export function CalmDialogs() {
  const { dialog } = useCalm()
  // Stands before the early return because a hook has to run on every render, also while no dialog
  // is open.
  useBusyWhile(dialog !== null && holdsInput.includes(dialog.type))
  if (!dialog) return null
  // TypeScript can't see that the component and the record belong to the same type, hence the
  // cast; the table above guarantees it.
  const Dialog = dialogs[dialog.type] as ComponentType<CalmDialog>
  return <Dialog {...dialog} />
}
