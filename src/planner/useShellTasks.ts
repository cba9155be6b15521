/*
 * Gives rows and forms their task operations. Those that rewrite the task lists go through
 * `change`, which records an undo step first; ticking off and deleting are left to the app's own
 * functions. Dialogs are closed and messages shown here, so callers needn't do it.
 */
import { useAppContext, useCommands } from '../core'
import { parseRecurringId, type Task } from '../tasks'
import { hasValidDates, quickTask, type ShellTaskValues, withSavedTask, withTaskOnToday } from './taskChanges'
import { useShell } from './useShell'

/** What the shell's rows and forms do with tasks. */
export function useShellTasks() {
  const { setTasks, setUnscheduledTasks, pushUndo, toggleComplete, moveToRecycleBin } = useAppContext()
  const { openDialog, closeDialog, showShellToast } = useShell()

  // The undo step has to be taken before the lists are replaced. `now()` fetches the lists at the
  // time of the call, not those of the last drawing, and both are written back, since a task may
  // move from one to the other.
  function change(next: (lists: { tasks: Task[]; unscheduledTasks: Task[] }) => ReturnType<typeof withTaskOnToday>) {
    pushUndo()
    const { tasks, unscheduledTasks } = next({ tasks: setTasks.now(), unscheduledTasks: setUnscheduledTasks.now() })
    setTasks(tasks)
    setUnscheduledTasks(unscheduledTasks)
  }

  return useCommands({
    toggleShellTask: (task: Task) => toggleComplete(task.id),
    openShellTaskEditor(task: Task) {
      if (parseRecurringId(task.id)) showShellToast('重复任务可在高级时间轴里调整；这里可以直接勾选完成。')
      else openDialog({ type: 'task', task })
    },
    /** `opened` is the task as it was when the form opened. */
    saveShellTask(opened: Partial<Task>, values: ShellTaskValues) {
      if (!values.title) return
      // An invalid date leaves the form open with its values, because the dialog closes only after
      // the change below.
      if (!hasValidDates(values)) return showShellToast('请选择有效日期。')
      change(lists => withSavedTask(lists, opened, values, crypto.randomUUID(), new Date()))
      closeDialog()
      showShellToast('待办已保存。')
    },
    deleteShellTask(task: Task) {
      moveToRecycleBin(task.id)
      closeDialog()
      showShellToast('已放入回收站，可以在“我的”恢复。')
    },
    /** Without a date it goes into the inbox. */
    quickAddShellTask(title: string, date: string | null) {
      const task = quickTask(title, date, crypto.randomUUID(), new Date())
      change(({ tasks, unscheduledTasks }) =>
        date ? { tasks: [...tasks, task], unscheduledTasks } : { tasks, unscheduledTasks: [...unscheduledTasks, task] },
      )
    },
    moveTaskToToday(task: Task) {
      change(lists => withTaskOnToday(lists, task.id, new Date()))
      showShellToast('已经移到今天。')
    },
  })
}
