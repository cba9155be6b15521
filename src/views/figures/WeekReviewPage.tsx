/*
 * Draws the page for the past week from one result of reviewWeek, which is handed down to the
 * sections. Totals come first, then habits, frames, unfinished tasks and, where the settings allow
 * it, the AI summary. Whether the habits and frames are folded is kept in the feature context, so
 * it outlasts the page. Pressing an unfinished task closes the review and leads to that task.
 */
import { Flame } from 'lucide-react'
import { mayAskAi } from '../../ai'
import { useAppContext, useFeatureContext } from '../../core'
import { dayAtNoon, weekdayOfDate } from '../../lib/civilDate'
import { monthAndDay, weekdayName } from '../../lib/dateLabels'
import { formatDuration } from '../../lib/durationText'
import { formatDateForLocale, formatPercent } from '../../lib/localeText'
import { taskColorHex } from '../../lib/taskColors'
import { plainTitle } from '../../lib/titleText'
import { habitColor } from '../../routines'
import { hasId, parseRecurringId, recurringOccurrence, seriesOn, type Task } from '../../tasks'
import { ProgressBar } from '../../ui/ProgressBar'
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'
import { Folded } from './Folded'
import { ReviewHeading, ReviewTile, ReviewTiles } from './ReviewTile'
import { useReviewFigures } from './useReviewFigures'
import { WeekInsights } from './WeekInsights'
import { type ReviewedWeek, reviewWeek } from './weekReview'

/** The last seven days. */
export function WeekReviewPage() {
  const { t } = useTranslation()
  const { aiConfig } = useFeatureContext()
  const week = useReviewFigures(reviewWeek)
  // Only the totals depend on something having been scheduled. Habits, frames and the rest decide
  // for themselves, so a week without tasks can still show its habits beneath the notice.
  return (
    <div className="grid grid-cols-1 gap-4 pb-4">
      <ReviewHeading title={t('weeklyReview.past7Days')} dates={week.dates} />
      {week.scheduled > 0 ? (
        <Figures week={week} />
      ) : (
        <p className="rounded-md bg-well px-4 py-6 text-center text-soft italic">
          {t('weeklyReview.noTasksPast7Days')}
        </p>
      )}
      <HabitRows week={week} />
      <FrameRows week={week} />
      {week.incomplete.length > 0 && <IncompleteList items={week.incomplete} />}
      {mayAskAi(aiConfig, 'weeklySummary') && <WeekInsights week={week} />}
    </div>
  )
}

/**
 * Shows the totals of a week that had something scheduled; the page puts a notice in its place
 * otherwise.
 */
function Figures({ week }: { week: ReviewedWeek }) {
  const { t } = useTranslation()
  const language = useLanguage()
  const { bestDay, streak } = week
  // Counts of zero are dropped here, and with all three at zero the second group of tiles
  // disappears. With 2 goals, 0 projects and 3 project tasks, two tiles remain.
  const plans = [
    { count: week.goalsCompleted, label: t('weeklyReview.goalsCompleted', { count: week.goalsCompleted }) },
    { count: week.projectsCompleted, label: t('weeklyReview.projectsCompleted', { count: week.projectsCompleted }) },
    { count: week.projectTasksDone, label: t('weeklyReview.projectQueueDone') },
  ].filter(({ count }) => count > 0)
  // The best day is optional and has its count in the label, with the weekday as the figure. A
  // streak is mentioned from two days on, since a single day isn't a row of days.
  return (
    <>
      <ReviewTiles>
        <ReviewTile label={t('weeklyReview.tasksDone')}>
          {week.completed}/{week.scheduled}
        </ReviewTile>
        <ReviewTile label={t('weeklyReview.completion')}>{formatPercent(week.percent, language)}</ReviewTile>
        <ReviewTile label={t('weeklyReview.timeSpent')}>{formatDuration(week.spentMinutes, t)}</ReviewTile>
        <ReviewTile label={t('weeklyReview.focusTime')}>{formatDuration(week.focusMinutes, t)}</ReviewTile>
        <ReviewTile label={t('weeklyReview.recurring')}>
          {week.recurringCompleted}/{week.recurringScheduled}
        </ReviewTile>
        {bestDay && (
          <ReviewTile label={t('weeklyReview.bestDay', { count: bestDay.count })}>
            {weekdayName(weekdayOfDate(bestDay.date) ?? 0, 'short', language)}
          </ReviewTile>
        )}
      </ReviewTiles>
      {plans.length > 0 && (
        <ReviewTiles>
          {plans.map(({ count, label }) => (
            <ReviewTile key={label} label={label}>
              {count}
            </ReviewTile>
          ))}
        </ReviewTiles>
      )}
      {streak >= 2 && (
        <p className="flex items-center gap-2 text-sm font-medium text-gold">
          <Flame size={18} className="shrink-0" />
          {t('weeklyReview.dayStreak', { count: streak })}
        </p>
      )}
    </>
  )
}

/**
 * Draws one dot per day for each habit, coloured where the habit was met, and the number of days
 * met out of seven.
 */
function HabitRows({ week: { habits, dates } }: { week: ReviewedWeek }) {
  const { t } = useTranslation()
  const language = useLanguage()
  const { reviewUnfolded, setReviewUnfolded } = useFeatureContext()
  // The hooks stand above this return because React needs them called in the same order in each
  // render, also when habits appear or vanish.
  if (habits.length === 0) return null
  // The default covers the type of an indexed lookup, which may be undefined. Each entry of hits
  // belongs to the date at the same index, so the two arrays have to keep the same order and
  // length.
  const dayName = (date = '') =>
    formatDateForLocale(dayAtNoon(date), { weekday: 'short', month: 'short', day: 'numeric' }, language)
  // The context stores what is unfolded while Folded speaks of what is folded, hence the negation
  // in both directions. The update spreads the former value, so that folding the habits leaves the
  // state of the frames alone.
  return (
    <Folded
      title={t('weeklyReview.habits')}
      isFolded={!reviewUnfolded.habits}
      setFolded={isFolded => setReviewUnfolded(unfolded => ({ ...unfolded, habits: !isFolded }))}
    >
      <ul className="grid grid-cols-1 gap-2 text-sm">
        {habits.map(({ habit, hits }) => (
          <li key={habit.id} className="flex items-center gap-3">
            <span className="min-w-0 grow truncate">{habit.name}</span>
            <span className="flex gap-1">
              {hits.map((isHit, day) => (
                <span
                  key={dates[day]}
                  title={dayName(dates[day])}
                  className="size-3 rounded-full bg-edge/40"
                  style={isHit ? { backgroundColor: habitColor(habit) } : undefined}
                />
              ))}
            </span>
            <span className="text-soft tabular-nums">{hits.filter(Boolean).length}/7</span>
          </li>
        ))}
      </ul>
    </Folded>
  )
}

/**
 * A frame filled to 70 percent or more is green, from 30 percent blue, and below that it has the
 * muted colour of the edges: 69 is still blue and 29 muted.
 */
const frameColor = (percent: number) => (percent >= 70 ? '#22c55e' : percent >= 30 ? '#3b82f6' : 'var(--color-edge)')

/**
 * Draws how full each frame was, with the scheduled time beside the percentage. It folds like the
 * habits but under its own key, so either section opens without the other.
 */
function FrameRows({ week: { frames } }: { week: ReviewedWeek }) {
  const { t } = useTranslation()
  const language = useLanguage()
  const { reviewUnfolded, setReviewUnfolded } = useFeatureContext()
  if (frames.length === 0) return null
  return (
    <Folded
      title={t('weeklyReview.frameUtilization')}
      isFolded={!reviewUnfolded.frames}
      setFolded={isFolded => setReviewUnfolded(unfolded => ({ ...unfolded, frames: !isFolded }))}
    >
      <ul className="grid grid-cols-1 gap-3 text-sm">
        {frames.map(({ id, label, percent, scheduled }) => (
          <li key={id}>
            <p className="mb-1 flex gap-3">
              <span className="min-w-0 grow truncate">{label}</span>
              <span className="shrink-0 text-soft">
                {formatPercent(percent, language)} · {formatDuration(scheduled, t)}
              </span>
            </p>
            <ProgressBar value={percent} color={frameColor(percent)} />
          </li>
        ))}
      </ul>
    </Folded>
  )
}

/** A press leads to the task. A missed day of a series opens in its form where no view shows it. */
function IncompleteList({ items }: { items: Task[] }) {
  // The panel closes on a press, so this list needs no state for a selected task.
  const { t } = useTranslation()
  const language = useLanguage()
  const { isMobile, formatTime, getTasksForDate, recurringTasks } = useAppContext()
  const { handleSpotlightSelect, openMobileEditTask } = useAppContext()
  const { setShowWeeklyReview } = useFeatureContext()
  function show(task: Task) {
    // A task without a date gives an empty string here, which keeps the lookups below and the
    // selection working with a string.
    const date = task.date ?? ''
    // The review is closed whichever way the task is then shown, so that it doesn't stay open over
    // the day or the form.
    setShowWeeklyReview(false)
    // Since the list was counted, the day may have been moved or called off.
    const series = seriesOn(date, recurringTasks).find(hasId(parseRecurringId(task.id)?.templateId))
    // Missed means that the series still falls on the date but the day's tasks don't include this
    // occurrence. Only then is the occurrence built from the series and opened in the form. A
    // plain task, whose id leads to no series, goes to its place in the schedule, and so does an
    // occurrence that the day still lists or whose series no longer has the date.
    const isMissed = series && !getTasksForDate(date, false).some(hasId(task.id))
    if (isMissed) openMobileEditTask(recurringOccurrence(series, date))
    else handleSpotlightSelect({ task, source: 'scheduled', date })
  }
  // The list scrolls within a limited height, so many unfinished tasks don't push the rest of the
  // page away. Parts that are missing are filtered out before joining, which avoids a stray dot: a
  // timed task on a wide screen shows date and time, an all-day task or a phone just the date.
  return (
    <section className="rounded-md border border-red/40 bg-red/5 py-2">
      <h4 className="px-3 text-sm font-semibold text-red">
        {t('weeklyReview.incompleteCount', { count: items.length })}
      </h4>
      <ul className="max-h-40 overflow-y-auto">
        {items.map(item => (
          <li key={item.id}>
            <button
              type="button"
              onClick={() => show(item)}
              className="flex min-h-9 w-full items-center gap-2 px-3 text-left text-sm -outline-offset-2 hover:bg-well pointer-coarse:min-h-touch"
            >
              <span
                className="size-2 shrink-0 rounded-full"
                style={{ backgroundColor: taskColorHex(item.color, item.nativeCalendarColor) }}
              />
              <span className="min-w-0 grow truncate">{plainTitle(item.title)}</span>
              <span className="shrink-0 text-soft">
                {[
                  item.date && monthAndDay(item.date, 'short', language),
                  !isMobile && !item.isAllDay && formatTime(item.startTime),
                ]
                  .filter(Boolean)
                  .join(' · ')}
              </span>
            </button>
          </li>
        ))}
      </ul>
    </section>
  )
}
