/*
 * Draws the page for the coming week from one result of lookAhead, obtained through
 * useReviewFigures. Tiles give the totals, and below them come the goals that fall due, the
 * projects and the days that are still open. Sections and optional tiles without content are left
 * out, so a quiet week shrinks to its heading and two tiles. The components here only format and
 * colour; the counting happens in lookAhead.
 */
import { weekdayOfDate } from '../../lib/civilDate'
import { weekdayName } from '../../lib/dateLabels'
import { formatDuration } from '../../lib/durationText'
import { formatPercent, withOneStop } from '../../lib/localeText'
import { ProgressBar } from '../../ui/ProgressBar'
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'
import { ReviewHeading, ReviewTile, ReviewTiles } from './ReviewTile'
import { useReviewFigures } from './useReviewFigures'
import { lookAhead } from './weekAhead'

/**
 * Hex values rather than class names, because they are passed on as the colour of a progress bar
 * or set as an inline style.
 */
const [green, blue, amber, red] = ['#22c55e', '#3b82f6', '#f59e0b', '#ef4444']

/**
 * Taken from what lookAhead returns, so the props of the sections below follow any change to its
 * result and the compiler points out what no longer fits.
 */
type Week = ReturnType<typeof lookAhead>

/** The next seven days. */
export function WeekAheadPage() {
  const { t } = useTranslation()
  const language = useLanguage()
  const week = useReviewFigures(lookAhead)
  // Should no weekday come back for a date, day 0 stands in, so that weekdayName still gets a
  // number.
  const dayName = (date: string) => weekdayName(weekdayOfDate(date) ?? 0, 'short', language)
  // The two optional figures are tested differently. No busiest date means no tile, while free
  // frame minutes are compared with null, because 0 is a real answer: every minute is taken, and
  // the tile should say so.
  const { busiestDate, freeFrameMinutes, openDates } = week
  return (
    <div className="grid grid-cols-1 gap-4 pb-4">
      <ReviewHeading title={t('weeklyReview.next7Days')} dates={week.dates} />
      <ReviewTiles>
        <ReviewTile label={t('weeklyReview.scheduled')}>{week.scheduled}</ReviewTile>
        <ReviewTile label={t('weeklyReview.planned')}>{formatDuration(week.plannedMinutes, t)}</ReviewTile>
        {busiestDate && <ReviewTile label={t('weeklyReview.busiest')}>{dayName(busiestDate)}</ReviewTile>}
        {week.recurring > 0 && <ReviewTile label={t('weeklyReview.recurring')}>{week.recurring}</ReviewTile>}
        {freeFrameMinutes !== null && (
          <ReviewTile label={t('weeklyReview.frameAvailability')}>{formatDuration(freeFrameMinutes, t)}</ReviewTile>
        )}
      </ReviewTiles>
      {week.goals.length > 0 && <GoalsDue goals={week.goals} />}
      {week.projects.length > 0 && <StandaloneProjects projects={week.projects} />}
      {openDates.length > 0 && (
        <p className="rounded-md bg-green/10 px-3 py-2 text-sm text-green">
          {withOneStop(
            t('weeklyReview.openForDeepWork', {
              count: openDates.length,
              days: openDates.map(dayName).join(t('common.comma')),
            }),
          )}
        </p>
      )}
    </div>
  )
}

/**
 * Lists the goals with their due date as a badge and their progress as a bar. The caller leaves it
 * out when there are no goals, so it has no text for an empty list.
 */
function GoalsDue({ goals }: Pick<Week, 'goals'>) {
  const { t } = useTranslation()
  const language = useLanguage()
  // Today and tomorrow have wordings of their own; from two days on the number is handed to the
  // translation, so 3 gives its text for three days left.
  const whenDue = (days: number) => {
    if (days === 0) return t('goals.dueToday')
    return days === 1 ? t('weeklyReview.dueTomorrow') : t('goals.daysLeft', { count: days })
  }
  // The badge knows two colours and the bar three: at 85 percent both are green, at 60 the badge
  // is gold and the bar amber, at 20 the badge is still gold but the bar red. The count of
  // completed items is added only when there is a total, which avoids showing 0/0.
  return (
    <section>
      <h4 className="mb-2 text-sm font-semibold">{t('weeklyReview.goalsDueThisWeek')}</h4>
      <ul className="grid grid-cols-1 gap-3 text-sm">
        {goals.map(({ goal, daysLeft, percent, completed, total }) => (
          <li key={goal.id}>
            <p className="mb-1 flex items-baseline gap-2">
              <span className="min-w-0 grow truncate">{goal.title}</span>
              <span
                className={`shrink-0 rounded-sm px-1.5 text-xs/5 ${percent >= 80 ? 'bg-green/10 text-green' : 'bg-gold/10 text-gold'}`}
              >
                {whenDue(daysLeft)}
              </span>
            </p>
            <p className="flex items-center gap-2 text-soft">
              <ProgressBar
                value={percent}
                color={percent >= 80 ? green : percent >= 40 ? amber : red}
                className="grow"
              />
              {formatPercent(percent, language)}
              {total > 0 && ` · ${completed}/${total}`}
            </p>
          </li>
        ))}
      </ul>
    </section>
  )
}

function StandaloneProjects({ projects }: Pick<Week, 'projects'>) {
  const { t } = useTranslation()
  // Built inside the component because the labels need the current language. The keys have to
  // match the values of momentum, which picks its entry directly and without a fallback.
  const signs = {
    green: { color: green, label: t('common.active') },
    amber: { color: amber, label: t('weeklyReview.slowing') },
    red: { color: red, label: t('goals.stalled') },
  }
  // Dot and bar tell different things and may differ in colour: a project at 60 percent with red
  // momentum has a red dot beside a blue bar. The bar changes at 20, 50 and 100 percent. As the
  // dot speaks through colour alone, its label is also given to screen readers and as a tooltip.
  return (
    <section>
      <h4 className="mb-2 text-sm font-semibold">{t('goals.standaloneProjects')}</h4>
      <ul className="grid grid-cols-1 gap-2 text-sm">
        {projects.map(({ project, momentum, percent, completed, total }) => (
          <li key={project.id} className="flex items-center gap-2">
            <span
              role="img"
              aria-label={signs[momentum].label}
              title={signs[momentum].label}
              className="size-2.5 shrink-0 rounded-full"
              style={{ backgroundColor: signs[momentum].color }}
            />
            <span className="min-w-0 grow truncate">{project.title}</span>
            <ProgressBar
              value={percent}
              color={percent >= 100 ? green : percent >= 50 ? blue : percent >= 20 ? amber : red}
              className="w-12 shrink-0"
            />
            <span className="shrink-0 text-soft tabular-nums">
              {completed}/{total}
            </span>
          </li>
        ))}
      </ul>
    </section>
  )
}
