/*
 * Draws the menu that opens at the pointer on a task's card. The shared menu state holds just a
 * position, a task id and a date, so the task itself is looked up again on each render and the
 * entries follow its present state. Where the task is found decides whether it counts as an inbox
 * task, and that in turn decides which entries it gets. Setting the shared state back to null
 * closes the menu.
 */
import { mayAskAi } from '../../ai'
import { useAppContext, useFeatureContext } from '../../core'
import { isTaskDrawn, revealTask } from '../../editing'
import { plainTitle } from '../../lib/titleText'
import { canFollowUp, isEditable, type Task, type TaskId, taskEnergyOf } from '../../tasks'
import { PointerMenu } from '../../ui/PointerMenu'
import { useTranslation } from '../../ui/useTranslation'

export interface TaskMenu {
  /** Where the pointer was. */
  x: number
  y: number
  taskId: TaskId
  /** The date of the card. */
  dateStr: string
}

/** What can be done with a card of the timelines, at the pointer. */
export function TaskContextMenu() {
  const { taskContextMenu: menu, getTasksForDate, unscheduledTasks } = useAppContext()
  if (!menu) return null
  const isWanted = (task: Task) => task.id === menu.taskId
  const scheduled = getTasksForDate(menu.dateStr).find(isWanted)
  // The day comes first: a task found there is scheduled, and only one that the day lacks is
  // sought among the unscheduled ones. A task in neither list, such as one deleted meanwhile,
  // draws nothing.
  const task = scheduled ?? unscheduledTasks.find(isWanted)
  return task ? <Entries menu={menu} task={task} isInbox={!scheduled} /> : null
}

function Entries({ menu, task, isInbox }: { menu: TaskMenu; task: Task; isInbox: boolean }) {
  const { t } = useTranslation()
  const { setTaskContextMenu, openMobileEditTask, openFollowUp, setExpandedNotesTaskId, setTaskEnergy } =
    useAppContext()
  const { postponeTask, moveToInbox, toggleComplete, moveToRecycleBin, goToDate } = useAppContext()
  const { isMobile, tabletListView, tabletRuzaView, effectiveViewMode } = useAppContext()
  const { aiConfig, generateAISubtasks } = useFeatureContext()
  const close = () => setTaskContextMenu(null)
  const { id, energy, completed } = task
  const isOwn = !task.imported
  // Each choice moves one step round a ring: no energy reads as 'auto' and becomes 'restore', then
  // 'effort', then null, which is 'auto' again.
  const nextEnergy = { auto: 'restore', restore: 'effort', effort: null } as const

  const hasSheet = isMobile || tabletListView || tabletRuzaView || ['month', 'sched'].includes(effectiveViewMode)
  /** Else notes open on the card. The agenda has this menu, too, and stands beside other days as well. */
  const showCard = () => {
    // A card that is already drawn needs no change of date. Otherwise the view goes to the card's
    // date before the card is revealed.
    if (hasSheet || isTaskDrawn(id)) return
    goToDate(menu.dateStr)
    revealTask(id)
  }

  // Every label is worked out before the filter runs, also for entries that stay hidden, so a
  // label has to cope with any task.
  const entries = [
    { isShown: isEditable(task), label: t('common.edit'), act: () => openMobileEditTask(task, isInbox) },
    {
      isShown: isOwn || Boolean(task.notes?.trim()),
      label: t(isOwn ? 'task.contextNotesSubtasks' : 'task.notes'),
      act() {
        showCard()
        // Toggles: with id 7, null or 9 becomes 7, and 7 becomes null.
        setExpandedNotesTaskId(open => (open === id ? null : id))
      },
    },
    {
      isShown: isOwn,
      label: t(energy ? 'strip.energyLabel' : 'strip.energyAuto', {
        // Named as in the day's figures.
        value: t(`strip.${taskEnergyOf(task)}`),
      }),
      act: () => setTaskEnergy(id, nextEnergy[energy ?? 'auto']),
    },
    {
      isShown: isOwn && mayAskAi(aiConfig, 'aiSubtasks'),
      label: t('task.contextGenerateSubtasks'),
      act() {
        showCard()
        // Set outright, not toggled, so that notes which are already open stay open for the new
        // subtasks.
        setExpandedNotesTaskId(id)
        generateAISubtasks(id)
      },
    },
    {
      // A daily task is there tomorrow anyway.
      isShown: isOwn && !isInbox && task.recurrenceType !== 'daily',
      label: t('task.contextMoveTomorrow'),
      act: () => postponeTask(id),
    },
    {
      isShown: isOwn && !isInbox && !task.isRecurring && !task.isAllDay,
      label: t('task.contextMoveInbox'),
      act: () => moveToInbox(id),
    },
    {
      isShown: isOwn || task.isTaskCalendar,
      label: t(completed ? 'voice.actions.uncomplete' : 'focus.complete'),
      act: () => toggleComplete(id),
    },
    {
      isShown: completed && canFollowUp(task),
      label: t('followUp.action'),
      act: () => openFollowUp(task),
    },
    {
      isShown: isOwn,
      label: t('common.delete'),
      className: 'text-red',
      act: () => moveToRecycleBin(id),
    },
  ].filter(entry => entry.isShown)
  // An imported task can be left without a single entry; an empty panel is not drawn then.
  if (!entries.length) return null
  return (
    <PointerMenu label={plainTitle(task.title)} x={menu.x} y={menu.y} width={210} entries={entries} onClose={close} />
  )
}
