/*
 * Turns the shell's `dialog` record into the component that belongs to its `type`, with the
 * record's own fields as props. Only one can be open, because the shell holds a single record, and
 * null draws nothing. Types listed in `holdsInput` also mark the app as busy for as long as they
 * are open.
 */
import type { ComponentType } from 'react'
import { useBusyWhile } from '../../core'
import { JournalDialog } from '../diary/JournalDialog'
import { ShellHabitForm } from '../habits/ShellHabitForm'
import { PlanDetailDialog } from '../plans/PlanDetailDialog'
import { PlanFormDialog } from '../plans/PlanFormDialog'
import { ProfileDialog } from '../profile/ProfileDialog'
import { AboutDialog } from '../release/AboutDialog'
import type { DialogProps, ShellDialog } from '../screen'
import { AppearanceDialog } from '../settings/AppearanceDialog'
import { CloudDialog } from '../settings/CloudDialog'
import { ImportDialog } from '../settings/ImportDialog'
import { RemindersDialog } from '../settings/RemindersDialog'
import { RecycleDialog } from '../tasks/RecycleDialog'
import { ShellTaskForm } from '../tasks/ShellTaskForm'
import { useShell } from '../useShell'

/**
 * Typed by key, so each component must accept exactly the record that opens it.
 */
const dialogs: { [Type in ShellDialog['type']]: ComponentType<DialogProps<Type>> } = {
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
}

/** These hold what somebody has typed or chosen. */
const holdsInput: ShellDialog['type'][] = ['task', 'habit', 'journal', 'plan', 'profile', 'import']

export function ShellDialogs() {
  const { dialog } = useShell()
  // Stands before the early return, as hooks must run on every render; this is also how a closed
  // dialog passes on false.
  useBusyWhile(dialog !== null && holdsInput.includes(dialog.type))
  if (!dialog) return null
  const Dialog = dialogs[dialog.type] as ComponentType<ShellDialog>
  return <Dialog {...dialog} />
}
