/*
 * Works out from the user's progress and lists which first steps are done, and whether the welcome
 * and the getting-started card are due. Nothing here is stored: the results are derived on each
 * render, and the commands write through the setters and changeLists of the input. The welcome
 * depends on there being no tasks of one's own, the card on its steps and on having been
 * dismissed, so both can be due at once.
 */
import type { TFunction } from 'i18next'
import { useMemo } from 'react'
import { type OnboardingProgress, useCommands } from '../../core'
import type { ListAccess, Task, TaskLists, VisibilityTest } from '../../tasks'

export interface GettingStartedInput extends ListAccess, TaskLists {
  t: TFunction
  isMobile: boolean
  dataLoaded: boolean
  isVisibleForUser: VisibilityTest
  onboardingProgress: OnboardingProgress
  /**
   * Holds back the welcome, but not the card, which has its own flag below.
   */
  onboardingComplete: boolean
  setOnboardingComplete(isComplete: boolean): void
  gettingStartedDismissed: boolean
  setGettingStartedDismissed(isDismissed: boolean): void
}

/** A list without its example items; the same one when it has none. */
const withoutExamples = <Item extends { isExample?: boolean }>(items: Item[]) =>
  items.some(item => item.isExample) ? items.filter(item => !item.isExample) : items

/**
 * The first steps that the getting-started card offers, and whether the welcome or the card is shown. A feature adds its
 * step when it can be used.
 */
export function useGettingStarted(input: GettingStartedInput) {
  const { t, isMobile, dataLoaded, onboardingProgress: done } = input
  // Rebuilt when `t` changes, so that the labels follow the language. The priority step counts as
  // done with either a priority or a deadline.
  const gettingStartedItems = useMemo(
    () => [
      { id: 'inbox', label: t('gettingStarted.items.inbox'), completed: done.hasAddedInboxTask },
      { id: 'scheduled', label: t('gettingStarted.items.scheduled'), completed: done.hasAddedScheduledTask },
      {
        id: 'drag',
        label: t(isMobile ? 'gettingStarted.items.dragMobile' : 'gettingStarted.items.dragDesktop'),
        completed: done.hasDraggedToTimeline,
      },
      {
        id: 'priority',
        label: t('gettingStarted.items.priority'),
        completed: done.hasSetPriority || done.hasAddedDeadline,
      },
      { id: 'notes', label: t('gettingStarted.items.notes'), completed: done.hasAddedNotes },
      { id: 'tags', label: t('gettingStarted.items.tags'), completed: done.hasUsedTags },
      { id: 'recurring', label: t('gettingStarted.items.recurring'), completed: done.hasCreatedRecurring },
      { id: 'focus', label: t('gettingStarted.items.focus'), completed: done.hasUsedFocusMode },
      { id: 'sync', label: t('gettingStarted.items.sync'), completed: done.hasSetupSync },
      { id: 'optional', label: t('gettingStarted.items.optional'), completed: done.hasEnabledOptionalFeature },
    ],
    [t, isMobile, done],
  )
  const gettingStartedCompleteCount = gettingStartedItems.filter(item => item.completed).length
  const allGettingStartedComplete = gettingStartedCompleteCount === gettingStartedItems.length

  // Imported tasks do not count as one's own, nor do examples or tasks that the visibility test
  // turns down.
  const isOwn = (task: Task) => !task.isExample && !task.imported && input.isVisibleForUser(task)
  // Two examples and an imported event still give true; one inbox task of the user's own gives
  // false. Recurring templates are judged by their example mark alone, and an empty list of them
  // passes. The recycle bin is not looked at.
  const hasZeroRealTasks =
    !input.tasks.some(isOwn) &&
    !input.unscheduledTasks.some(isOwn) &&
    input.recurringTasks.every(template => template.isExample)

  // Dismissing hides the card and leaves the examples where they are; finishing also removes them
  // and marks the onboarding as complete.
  const commands = useCommands({
    dismissGettingStarted: () => input.setGettingStartedDismissed(true),
    /** The examples have served, too. */
    finishGettingStarted() {
      // Asked for when the command runs, not taken from the lists of a render.
      const { tasks, unscheduledTasks, recycleBin, recurringTasks } = input.listsNow()
      // All four lists go in one change. A list that has no examples is passed on as the same
      // array.
      input.changeLists({
        tasks: withoutExamples(tasks),
        unscheduledTasks: withoutExamples(unscheduledTasks),
        recycleBin: withoutExamples(recycleBin),
        recurringTasks: withoutExamples(recurringTasks),
      })
      input.setOnboardingComplete(true)
      input.setGettingStartedDismissed(true)
    },
  })

  // Both flags wait for dataLoaded, because lists that are still empty before loading would look
  // like those of somebody new.
  return {
    ...commands,
    gettingStartedItems,
    gettingStartedCompleteCount,
    allGettingStartedComplete,
    hasZeroRealTasks,
    showOnboarding: dataLoaded && !input.onboardingComplete && hasZeroRealTasks,
    showGettingStarted: dataLoaded && !input.gettingStartedDismissed && !allGettingStartedComplete,
  }
}
