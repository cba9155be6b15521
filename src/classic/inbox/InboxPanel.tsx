/*
 * Shows the inbox as a panel: a button for a new task, the filters, an offer to schedule with AI,
 * and the cards or a notice in their place. The whole section is also a target for dragged tasks,
 * with handlers from the app context and a highlight from the shared drag state. One list feeds
 * both the cards and the decision whether the notice appears. The notice then finds out by itself
 * whether the inbox is empty or merely filtered.
 */
import { Check, Inbox, Plus, Sparkles } from 'lucide-react'
import type { DragEvent } from 'react'
import { useIsScheduleOffered } from '../../ai'
import { useAppContext, useFeatureContext } from '../../core'
import { isMainInboxTask, type Task } from '../../tasks'
import { Button } from '../../ui/Button'
import { useTranslation } from '../../ui/useTranslation'
import { setDragState, useDragState } from '../../views'
import { useClassic } from '../classicForm'
import { InboxCards } from './InboxCards'
import { InboxFilters } from './InboxFilters'
import { useIsInboxNarrowed } from './useInboxFilterActive'

/** What is to be done some day. On a desk, tasks are dragged from here to an hour and back. */
export function InboxPanel() {
  const { t } = useTranslation()
  const { openNewInboxTask, unscheduledTasks } = useAppContext()
  const { isVisibleForUser } = useFeatureContext()
  const { form, places } = useClassic()
  const isScheduleOffered = useIsScheduleOffered()
  // On a desk the button for a new task shows its text; elsewhere it is an icon alone and needs
  // the aria-label for its name.
  const isDesk = form === 'desktop'
  const tasks = useInboxList()
  // A filter that is on can always be turned off.
  const isFiltered = useIsInboxNarrowed()
  // Looks at the unfiltered tasks, since the filtered list may be empty because of the filter
  // itself. Tasks with a deadline don't count here.
  const isFilterable = (task: Task) => isMainInboxTask(task) && !task.deadline && isVisibleForUser(task)
  // On a desk that holds only tasks with a deadline, the filters are left out; once a priority is
  // chosen they stay, however few tasks there are. Other forms show them at all times.
  const hasFilters = !isDesk || isFiltered || unscheduledTasks.some(isFilterable)
  return (
    <section data-inbox aria-label={t('settings.inbox')} {...useInboxTarget()}>
      <div data-inbox-container className="flex flex-wrap items-center justify-between gap-1.5 pb-3">
        <Button
          look="primary"
          title={t('task.newInbox')}
          aria-label={isDesk ? undefined : t('task.newInbox')}
          onClick={() => openNewInboxTask()}
          className="min-w-touch gap-1! px-2.5! text-sm"
        >
          <Plus size={18} className="shrink-0" />
          {isDesk && <span className="truncate">{t('common.newTask')}</span>}
        </Button>
        {hasFilters && <InboxFilters />}
      </div>
      {isScheduleOffered && (
        <Button
          title={t('inbox.aiSmartSchedule')}
          aria-label={t('inbox.aiSmartSchedule')}
          onClick={places.openSmartSchedule}
          className="mb-3 w-full"
        >
          <Sparkles size={16} className="text-accent" />
          {t('common.schedule')}
        </Button>
      )}
      {tasks.length === 0 && <EmptyInbox />}
      <InboxCards tasks={tasks} />
    </section>
  )
}

/** The cards of the inbox. Examples are there for a mouse only. */
export function useInboxList() {
  const { filteredUnscheduledTasks } = useAppContext()
  const { form } = useClassic()
  // The list comes already filtered from the app context; off the desk, examples are taken out as
  // well. EmptyInbox repeats this rule in isFindable, so a change here belongs there too.
  return form === 'desktop' ? filteredUnscheduledTasks : filteredUnscheduledTasks.filter(task => !task.isExample)
}

/**
 * The result is spread onto the section, so it brings the section's className along with the
 * handlers; a className set before the spread would be overwritten.
 */
function useInboxTarget() {
  const { handleDragOverInbox, handleDropOnInbox } = useAppContext()
  const isOver = useDragState(state => state.dragOverInbox)
  return {
    className: `min-h-full p-3 ${isOver ? 'bg-green/10 ring-2 ring-green ring-inset' : ''}`,
    onDragOver: handleDragOverInbox,
    onDragLeave({ currentTarget, relatedTarget }: DragEvent) {
      // The browser also reports a leave when the pointer passes from the section onto a card
      // within it. The highlight goes only if the element entered lies outside. When the pointer
      // leaves the window, relatedTarget is null, contains gives false, and the highlight goes
      // too.
      if (!currentTarget.contains(relatedTarget as Node | null)) setDragState({ dragOverInbox: false })
    },
    onDrop: handleDropOnInbox,
  }
}

/**
 * Expects to be shown only when the list is empty, which it doesn't check.
 */
export function EmptyInbox() {
  const { t } = useTranslation()
  const { unscheduledTasks, openNewInboxTask } = useAppContext()
  const { isVisibleForUser } = useFeatureContext()
  const { form } = useClassic()
  const isDesk = form === 'desktop'
  const isNarrowed = useIsInboxNarrowed()
  // Counts what could appear if nothing were filtered. An inbox with only examples is therefore
  // empty on a phone, but not on a desk.
  const isFindable = (task: Task) => isMainInboxTask(task) && (isDesk || !task.isExample) && isVisibleForUser(task)
  // True when a filter is to blame. With three visible tasks and a priority that none of them
  // reaches, the notice speaks of no matches; with no filter on, it is false whatever the inbox
  // holds.
  const hasTasks = isNarrowed && unscheduledTasks.some(isFindable)
  if (isDesk) {
    return (
      <p className="grid justify-items-center gap-2 rounded-lg border border-dashed border-edge/60 px-8 py-10 text-center text-sm text-balance text-soft">
        <Inbox size={26} strokeWidth={1.5} />
        {t(hasTasks ? 'sched.noMatchingTasks' : 'inbox.dragToUnschedule')}
      </p>
    )
  }
  // The check mark and the button for a first task appear only when the inbox is really empty, not
  // when a filter hides its tasks.
  return (
    <div className="grid justify-items-center gap-1 py-10 text-center text-soft">
      <span className="relative mb-2 grid size-14 place-items-center rounded-lg bg-green/15 text-green">
        <Inbox size={26} />
        {!hasTasks && (
          <span className="absolute -top-1.5 -right-1.5 grid size-5 place-items-center rounded-full bg-green text-ground">
            <Check size={12} strokeWidth={3} />
          </span>
        )}
      </span>
      <h2 className="text-lg font-semibold text-ink">{t(hasTasks ? 'inbox.noMatches' : 'inbox.zero')}</h2>
      <p>{t(hasTasks ? 'sched.noMatchingTasks' : 'inbox.addTasksForLater')}</p>
      {!hasTasks && (
        <Button look="primary" className="mt-3" onClick={() => openNewInboxTask()}>
          <Plus size={18} />
          {t('task.addTask')}
        </Button>
      )}
    </div>
  )
}
