/*
 * Decides when the weekly review is offered and remembers, by week key, whether that week was
 * already alerted or dismissed. A new `currentTime` recomputes `isDue`; once it holds, an effect
 * alerts the user, and the card shows until it is dismissed or the due time ends. The two memories
 * are separate, so an alert leaves the card standing.
 */
import type { TFunction } from 'i18next'
import { useEffect, useMemo } from 'react'
import { type PlayUISound, pageParameters, textSlice, useCommands, useSharedState } from '../core'
import { dayAtNoon } from '../lib/civilDate'
import { isTrayWindow } from '../platform/trayWindow'
import { alertUser } from './alertUser'
import type { ReminderSettings } from './reminderSettings'
import { isWeeklyReviewDue, weekKey } from './weeklyReviewDue'

interface WeeklyReviewInput {
  dataLoaded: boolean
  currentTime: Date
  today: string
  reminderSettings: ReminderSettings
  playUISound: PlayUISound
  t: TFunction
}

const dayMs = 86_400_000

/** Whether the weekly review is open, and the card that offers it once a week. */
export function useWeeklyReview(input: WeeklyReviewInput) {
  const { dataLoaded, currentTime, today, reminderSettings } = input
  const [showWeeklyReview, setShowWeeklyReview] = useSharedState(false)
  const [reviewUnfolded, setReviewUnfolded] = useSharedState({ habits: false, frames: false })
  const [, setAlertedWeek] = useSharedState<string | null>(null)
  const [dismissedWeek, setDismissedWeek] = useSharedState<string | null>(null)

  const week = useMemo(() => weekKey(dayAtNoon(today)), [today])
  // The calm layout has neither card nor review.
  const isDue =
    dataLoaded &&
    pageParameters.layout === 'classic' &&
    !isTrayWindow() &&
    isWeeklyReviewDue(reminderSettings, currentTime)
  // A key is compared instead of a flag: in the next week the keys differ, and the card can return
  // without a reset.
  const showWeeklyReviewReminder = isDue && dismissedWeek !== week

  const { alertOfReview, ...commands } = useCommands({
    alertOfReview() {
      // The effect runs again when `isDue` comes back within the same week; the remembered key
      // keeps that from alerting twice.
      if (setAlertedWeek.now() === week) return
      setAlertedWeek(week)
      const id = `weekly-review-${week}`
      const body = input.t('reminders.weeklyReview')
      alertUser([{ id, until: Date.now() + dayMs, title: 'Tolvane', body, tag: 'weekly-review' }], input)
    },
    dismissWeeklyReview: () => setDismissedWeek(week),
    openWeeklyReview() {
      // Opening the review while it is due takes the card away. Opened earlier in the week, it
      // leaves the later offer alone.
      if (isDue) setDismissedWeek(week)
      setShowWeeklyReview(true)
    },
  })

  useEffect(() => {
    if (isDue) alertOfReview()
  }, [isDue, week, alertOfReview])

  return {
    showWeeklyReview,
    setShowWeeklyReview,
    reviewUnfolded,
    setReviewUnfolded,
    showWeeklyReviewReminder,
    ...commands,
    slices: [
      { ...textSlice('dar-adarave-weekly-review-fired', setAlertedWeek), deviceOnly: true },
      { ...textSlice('dar-adarave-weekly-review-dismissed', setDismissedWeek), deviceOnly: true },
    ],
  }
}
