/*
 * Draws the one dialog that the shell's state holds, or nothing. The record's `type` picks a
 * component from a table and the whole record is spread on it, so what a dialog is opened with
 * arrives as its props. While that type is one that takes input, a busy report stands beside it.
 */
import { type ComponentType, useEffect } from 'react'
import { reportBusy } from '../../core'
import type { ShellDialog } from '../screen'
import { useShell } from '../useShell'
import { AboutDialog } from './AboutDialog'
import { AppearanceDialog } from './AppearanceDialog'
import { CloudDialog } from './CloudDialog'
import { ImportDialog } from './ImportDialog'
import { JournalDialog } from './JournalDialog'
import { PlanDetailDialog } from './PlanDetailDialog'
import { PlanFormDialog } from './PlanFormDialog'
import { ProfileDialog } from './ProfileDialog'
import { RecycleDialog } from './RecycleDialog'
import { RemindersDialog } from './RemindersDialog'
import { ShellHabitForm } from './ShellHabitForm'
import { ShellTaskForm } from './ShellTaskForm'

/** What a dialog is opened with. */
export type DialogProps<Type extends ShellDialog['type']> = Extract<ShellDialog, { type: Type }>

/**
 * Mapped over the union: a dialog type without an entry here, or with a component that wants other
 * props, doesn't compile.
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

/** Nothing may replace the page while one of these holds what somebody has typed or chosen. */
const holdsInput: ShellDialog['type'][] = ['task', 'habit', 'journal', 'plan', 'profile', 'import']

export function ShellDialogs() {
  const { dialog } = useShell()
  const isBusy = dialog !== null && holdsInput.includes(dialog.type)
  // Depends on the boolean alone, so going from `task` to `habit` keeps the same report. What
  // `reportBusy` returns serves as the cleanup.
  useEffect(() => (isBusy ? reportBusy(() => true) : undefined), [isBusy])
  if (!dialog) return null
  // The compiler can't tie the component looked up to the props spread below; both come from the
  // same `dialog`.
  const Dialog = dialogs[dialog.type] as ComponentType<ShellDialog>
  return <Dialog {...dialog} />
}
