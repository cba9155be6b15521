/*
 * Lets the user pick an inbox task for the free time of a frame on its date. The dialog stands
 * while frameScheduleModal holds a frame. It takes the frame's open slots from
 * computeAvailableSlots and the tasks from frameScheduleCandidates, which is given the frame's
 * tags and the filters of the inbox. Two local switches widen or narrow that choice without
 * touching the inbox's own filters. Each row then compares its task with the longest slot and can
 * be pressed when the task fits.
 */
import { CalendarClock, X } from 'lucide-react'
import { useState } from 'react'
import { useAppContext, useFeatureContext } from '../../core'
import type { FrameInstance } from '../../lib/busyTime'
import { displayTitle } from '../../lib/titleText'
import { usualMinutes } from '../../lib/usualMinutes'
import type { Task } from '../../tasks'
import { Button } from '../../ui/Button'
import { ChoiceBar } from '../../ui/ChoiceBar'
import { Dialog } from '../../ui/Dialog'
import { useTranslation } from '../../ui/useTranslation'
import { frameScheduleCandidates } from './frameRules'

/** Puts a task of the inbox into what is free of a frame. */
export function FrameScheduleModal() {
  const { frameScheduleModal } = useAppContext()
  return frameScheduleModal && <ScheduleDialog frame={frameScheduleModal} />
}

function ScheduleDialog({ frame }: { frame: FrameInstance }) {
  const { t } = useTranslation()
  const { unscheduledTasks, inboxTagFilter, inboxProjectFilter: chosenProjects } = useAppContext()
  // manuallyScheduleTask is called with no more than the task's id; the frame is not passed along.
  const { computeAvailableSlots, manuallyScheduleTask, setFrameScheduleModal } = useAppContext()
  const { isVisibleForUser, goalsProjectsEnabled } = useFeatureContext()
  // While goals and projects are switched off, a project filter chosen earlier must not hide tasks
  // here.
  const inboxProjectFilter = goalsProjectsEnabled ? chosenProjects : []
  const { label, date, tagAffinity } = frame
  // Starts with matching tasks if the frame has tags. Without tags it starts as false, and the bar
  // that could change it is not drawn.
  const [affinityOnly, setAffinityOnly] = useState(tagAffinity.length > 0)
  // On at first if the inbox is filtered by at least one tag or project. Its button can just turn
  // it off; the filters apply again when the dialog is opened anew.
  const [applyInboxFilters, setApplyInboxFilters] = useState(inboxTagFilter.length + inboxProjectFilter.length > 0)
  // The sum goes into the heading, but the longest slot decides what fits. With slots of 30 and 45
  // minutes the heading says 75, yet a task of 60 is disabled because no single slot can take it.
  // Without slots both figures are 0.
  const slots = computeAvailableSlots(frame).map(({ minutes }) => minutes)
  // Worked out at each render, so both switches act at once.
  const candidates = frameScheduleCandidates(unscheduledTasks, {
    dateStr: date,
    isVisibleForUser,
    inboxTagFilter,
    inboxProjectFilter,
    applyInboxFilters,
    tagAffinity,
    affinityOnly,
  })
  const close = () => setFrameScheduleModal(null)
  return (
    <Dialog title={t('frames.manualSchedule')} closeLabel={t('common.close')} onClose={close}>
      <div className="grid grid-cols-1 gap-3">
        <p className="flex flex-wrap items-center gap-2">
          <span className="text-soft wrap-anywhere">
            {label} · {date}
          </span>
          <span className="rounded-full bg-accent-well px-2.5 text-sm text-accent">
            {t('frames.minAvailable', { minutes: slots.reduce((sum, minutes) => sum + minutes, 0) })}
          </span>
        </p>
        {tagAffinity.length > 0 && (
          <ChoiceBar
            look="segments"
            label={t('frames.tagAffinity')}
            choices={[
              { value: 'matching', label: t('frames.matchingTags') },
              { value: 'all', label: t('frames.allTasks') },
            ]}
            value={affinityOnly ? 'matching' : 'all'}
            onChange={choice => setAffinityOnly(choice === 'matching')}
          />
        )}
        {applyInboxFilters && (
          <p className="flex w-fit items-center rounded-full bg-well pl-3 text-sm">
            {t('frames.inboxFiltersApplied')}
            <button
              type="button"
              title={t('frames.showAllInboxTasks')}
              aria-label={t('frames.showAllInboxTasks')}
              onClick={() => setApplyInboxFilters(false)}
              className="grid size-8 place-items-center rounded-full hover:bg-line pointer-coarse:size-touch"
            >
              <X size={16} />
            </button>
          </p>
        )}
        {candidates.length > 0 ? (
          <ul className="-mx-2 grid max-h-[50dvh] grid-cols-1 overflow-y-auto overscroll-contain">
            {candidates.map(task => (
              <li key={task.id}>
                <CandidateRow
                  task={task}
                  frameLabel={label}
                  longestSlot={Math.max(0, ...slots)}
                  onChoose={() => manuallyScheduleTask(task.id)}
                />
              </li>
            ))}
          </ul>
        ) : (
          <p className="py-8 text-center text-soft">
            {t(affinityOnly || applyInboxFilters ? 'sched.noMatchingTasks' : 'frames.noInboxTasks')}
          </p>
        )}
        <Button className="justify-self-end" onClick={close}>
          {t('common.cancel')}
        </Button>
      </div>
    </Dialog>
  )
}

interface CandidateRowProps {
  task: Task
  frameLabel: string
  /** In minutes. */
  longestSlot: number
  onChoose(): void
}

/**
 * A task that does not fit stays in the list, disabled, and its title tells how many minutes it
 * would need.
 */
function CandidateRow({ task, frameLabel, longestSlot, onChoose }: CandidateRowProps) {
  const { t } = useTranslation()
  // Priority 0 or none shows no mark, 1 is gold and anything higher is red.
  const { title, color, duration, priority = 0, deadline } = task
  // A duration of 0 counts as none and gets the usual length too, which ?? would not do.
  const minutes = duration || usualMinutes
  // An exact fit is enough: 45 minutes go into a slot of 45.
  const fits = minutes <= longestSlot
  return (
    <button
      type="button"
      disabled={!fits}
      title={fits ? t('frames.scheduleInFrame', { frame: frameLabel }) : t('frames.noSlotLargeEnough', { minutes })}
      onClick={onChoose}
      className="flex min-h-touch w-full items-center gap-3 rounded-md px-2 py-1.5 text-left -outline-offset-2 hover:bg-well disabled:opacity-50 disabled:hover:bg-transparent"
    >
      <span className={`size-2.5 shrink-0 rounded-full ${color || 'bg-blue-500'}`} />
      <span className="min-w-0 grow wrap-anywhere">{displayTitle(title)}</span>
      <span className="flex shrink-0 items-center gap-2 text-sm text-soft">
        {deadline && (
          <span className="flex items-center gap-1">
            <CalendarClock size={14} />
            {deadline}
          </span>
        )}
        {priority > 0 && (
          <span className={`font-medium ${priority > 1 ? 'text-red' : 'text-gold'}`}>
            {t('task.priorityShort', { priority })}
          </span>
        )}
        {t('frames.taskMinutes', { minutes })}
      </span>
    </button>
  )
}
