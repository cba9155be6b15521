import { useAppContext, useCommands, useFeatureContext, useKeptHandover } from '../../core'
import { formatRelativeDayLabel } from '../../lib/dateLabels'
import { parseRecurringId, type Task } from '../../tasks'
import { sayAloud } from '../../ui/sayAloud'
import { useCalm } from '../useCalm'
import { useSavedToast } from '../useSavedToast'
import { chosenPlan } from './chosenPlan'
import {
  type CalmTaskValues,
  type DayAndInbox,
  hasValidDates,
  quickTask,
  withSavedTask,
  withTaskOnToday,
} from './taskChanges'

/** What the calm layout's rows and forms do with tasks. */
export function useCalmTasks() {
  const { listsNow, changeLists, pushUndo, toggleComplete, moveToRecycleBin } = useAppContext()
  const { setProjects } = useFeatureContext()
  const { openDialog, closeDialog, showShellToast, today } = useCalm()
  const tellSaved = useSavedToast()
  const handOver = useKeptHandover('task')

  function change(next: (lists: DayAndInbox) => DayAndInbox) {
    const present = listsNow()
    const changed = next(present)
    if (changed === present) return
    pushUndo(() => changeLists(changed))
  }

  return useCommands({
    toggleShellTask: (task: Task) => toggleComplete(task.id),
    openShellTaskEditor(task: Task, day?: string) {
      if (parseRecurringId(task.id)) showShellToast('重复任务可在高级时间轴里调整；这里可以直接勾选完成。')
      else openDialog({ type: 'task', task, day })
    },
    /** `opened` is the task as it was when the form opened. False when the form has to stay open. */
    saveShellTask(opened: Partial<Task>, values: CalmTaskValues): boolean {
      if (!values.title) return false
      if (!hasValidDates(values)) {
        showShellToast('请选择有效日期。')
        return false
      }
      // This layout asks nobody whose a task is: one that comes into a plan belongs to those who have that.
      const plan = setProjects.now().find(({ id }) => id === values.projectId)
      const isNewThere = !opened.id || plan?.id !== opened.projectId
      const people = isNewThere && plan?.assignedUserSyncIds?.length ? plan.assignedUserSyncIds : null
      const owned = people ? { assignedUserSyncIds: people } : {}
      change(lists => withSavedTask(lists, opened, values, crypto.randomUUID(), new Date(), owned))
      closeDialog()
      tellSaved('待办已保存。')
      return true
    },
    deleteCalmTask(task: Task) {
      const isMoved = moveToRecycleBin(task.id)
      closeDialog()
      tellSaved('已放入回收站，可以在“我的”恢复。', isMoved)
    },
    /** Without a date it goes into the inbox. */
    quickAddShellTask(title: string, date: string | null) {
      const task = quickTask(title, date, crypto.randomUUID(), new Date())
      change(({ tasks, unscheduledTasks }) =>
        date ? { tasks: [...tasks, task], unscheduledTasks } : { tasks, unscheduledTasks: [...unscheduledTasks, task] },
      )
      handOver(title, chosenPlan({}, today), task.id, chosenPlan(task, today))
      sayAloud(`已添加到${formatRelativeDayLabel(date, 'zh-CN', new Date()) ?? '收件箱'}`)
      tellSaved()
    },
    moveTaskToToday(task: Task) {
      change(lists => withTaskOnToday(lists, task.id, new Date()))
      tellSaved('已经移到今天。')
    },
  })
}
