/*
 * Shows what can still be carried out of a model's proposal, lets the user untick single tasks and
 * moves the ticked ones in one step. The proposal is checked anew at each draw against the present
 * tasks and free time, so a row may change from placed to refused while the user reads. Only what
 * was declined is kept, in the feature's shared schedule; the chosen rows are derived from it.
 * Applying changes the lists, forgets the proposal, tells the caller and then sets the
 * notification.
 */
import { useEffect } from 'react'
import { holdReload, translateOr, useAppContext, useFeatureContext, useSyncContext } from '../../core'
import { formatRelativeDayLabel } from '../../lib/dateLabels'
import { firstId, locateTask } from '../../tasks'
import { Button } from '../../ui/Button'
import { TitleText } from '../../ui/TitleText'
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'
import type { ScheduleProposal } from '../prompts/scheduling'
import { checkProposal, type PlacedTask, withPlacedTasks } from './proposal'
import { inboxToSchedule, type SchedulingFeature, unfinishedTasks } from './schedulableTasks'
import { usableSlots } from './scheduleSlots'

/**
 * Keys of title and message, in that order. `as const` keeps them as exact keys instead of plain
 * strings, so that `t` still accepts them after destructuring.
 */
const notices = {
  smartScheduling: ['app.tasksScheduledTitle', 'app.tasksPlacedCount'],
  aiReschedule: ['app.tasksRescheduledTitle', 'app.tasksMovedCount'],
} as const

interface ProposedTimesProps {
  feature: SchedulingFeature
  proposal: ScheduleProposal
  /**
   * Called when the lists have changed and the proposal is forgotten, but before the notification
   * is set.
   */
  onApplied(): void
  /**
   * The proposal isn't forgotten here on cancelling; the caller has to see to that.
   */
  onCancel(): void
}

/**
 * Draws on the same tasks as the request, but without its cut to 40 or 100, so that a task isn't
 * refused merely because others have become more urgent. The free time reaches 15 minutes back: at
 * 10:05, a task proposed for 09:50 can still be taken if its frame is free.
 */
function useCheckedProposal(feature: SchedulingFeature, proposal: ScheduleProposal) {
  const { tasks, unscheduledTasks, today, currentTimeMinutes, listsNow } = useAppContext()
  const { getFrameInstancesForDate, computeAvailableSlots } = useAppContext()
  const { isVisibleForUser, goalsProjectsEnabled, projects } = useFeatureContext()
  const lists = { tasks, unscheduledTasks, today, isVisibleForUser, goalsProjectsEnabled, projects }
  const open = feature === 'aiReschedule' ? unfinishedTasks(lists) : inboxToSchedule(lists)
  const free = usableSlots({ today, currentTimeMinutes, getFrameInstancesForDate, computeAvailableSlots })
  const { placed, unplaced } = checkProposal(proposal, open, free)
  // Looked up in the lists of this moment and not in `open`, because a refused task is often one
  // that has left `open`, for instance by being completed. If it isn't found, the entry stays
  // without a task and is shown as unknown.
  const named = unplaced.map(entry => ({ ...entry, task: locateTask(entry.taskId, listsNow())?.task }))
  // Somebody else of the household may have asked.
  return { placed, unplaced: named.filter(({ task }) => !task || isVisibleForUser(task)) }
}

/** What still holds of a proposal, to be ticked and taken in one step. */
export function ProposedTimes({ feature, proposal, onApplied, onCancel }: ProposedTimesProps) {
  const { t } = useTranslation()
  const { listsNow, changeLists, pushUndo, newestUndoStep, playUISound } = useAppContext()
  const { setSyncNotification } = useSyncContext()
  const { declined, toggle, cancel } = useFeatureContext().schedules[feature]
  const { placed, unplaced } = useCheckedProposal(feature, proposal)
  // Runs once when the proposal appears, not at each draw. Whatever holdReload returns serves
  // React as the cleanup at unmounting.
  useEffect(holdReload, [])
  // Whatever is placed counts as chosen until it is declined, so a task that fits only later
  // starts out ticked. `toggle` below must be given the same firstId, or a declined task wouldn't
  // be recognised here.
  const chosen = placed.filter(({ task }) => !declined.includes(firstId(task)))

  function apply() {
    // Made outside the callback below, so that each task keeps one id however often that callback
    // runs.
    const moves = chosen.map(move => ({ ...move, transitionId: crypto.randomUUID() }))
    // The lists are read inside the callback, so the change builds on their state at that moment
    // and not on that of the last draw. All moves go into one change, and so into one undo step.
    pushUndo(() => changeLists(withPlacedTasks(feature, listsNow(), moves, new Date())))
    cancel()
    onApplied()
    playUISound('pop')
    const [title, message] = notices[feature]
    // `step` is read after pushUndo has run, so that the message goes with this change and not
    // with an earlier one.
    setSyncNotification({
      type: 'success',
      title: t(title),
      message: t(message, { count: moves.length }),
      step: newestUndoStep.now(),
    })
  }
  return (
    <div className="grid grid-cols-1 gap-4">
      <h3 className="font-semibold">{t('app.proposedSchedule')}</h3>
      {placed.length > 0 && (
        <ul className="grid grid-cols-1 gap-2">
          {placed.map(planned => (
            <PlacedRow
              key={planned.task.id}
              planned={planned}
              isChosen={chosen.includes(planned)}
              onToggle={() => toggle(firstId(planned.task))}
            />
          ))}
        </ul>
      )}
      {unplaced.length > 0 && (
        <section className="grid gap-1">
          <h4 className="text-sm font-semibold text-gold">{t('app.couldNotBePlaced')}</h4>
          <ul className="grid gap-1 text-sm text-soft">
            {unplaced.map(({ task, reason }, index) => (
              <li key={index} className="wrap-anywhere">
                <TitleText title={task?.title ?? t('ai.unknownTask')} tags="hidden" />
                {reason && ` — ${translateOr(`ai.unplaced.${reason}`, reason)}`}
              </li>
            ))}
          </ul>
        </section>
      )}
      <div className="flex flex-wrap justify-end gap-2">
        <Button onClick={onCancel}>{t('common.cancel')}</Button>
        <Button look="primary" disabled={chosen.length === 0} onClick={apply}>
          {t('ai.applyTasks', { count: chosen.length })}
        </Button>
      </div>
    </div>
  )
}

interface PlacedRowProps {
  planned: PlacedTask
  isChosen: boolean
  onToggle(): void
}

/**
 * The whole row is a label, so a click on the title or the time ticks the box too. The box keeps
 * no state of its own: `isChosen` comes back from the parent after onToggle.
 */
function PlacedRow({ planned, isChosen, onToggle }: PlacedRowProps) {
  const { t } = useTranslation()
  const { formatTime, thisMinute } = useAppContext()
  const language = useLanguage()
  // `startTime` has been through checkProposal, so a model's "9:00" arrives here as "09:00".
  const { task, date, startTime, frameLabel, reasoning } = planned
  return (
    <li>
      <label
        className={`flex min-h-touch items-start gap-3 rounded-md border px-3 py-2 ${isChosen ? 'border-accent bg-accent-well' : 'bg-surface hover:bg-well'}`}
      >
        <input
          type="checkbox"
          checked={isChosen}
          onChange={onToggle}
          className="mt-1.5 size-4 shrink-0 accent-accent"
        />
        <span className="min-w-0 grow wrap-anywhere">
          <span className="block font-medium">
            <TitleText title={task.title} />
          </span>
          <span className="block text-sm text-soft">
            {t('ai.placedAt', {
              day: formatRelativeDayLabel(date, language, thisMinute),
              time: formatTime(startTime),
            })}
            {frameLabel && ` · ${frameLabel}`}
          </span>
          {reasoning && <em className="block text-sm text-soft">{reasoning}</em>}
        </span>
      </label>
    </li>
  )
}
