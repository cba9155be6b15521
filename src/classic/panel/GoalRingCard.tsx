/*
 * Turns one prepared goal row into a list item that is a single button: a ring with the
 * percentage, the title, the days left and a line of bars. The figures arrive ready made in the
 * row, and a press hands the goal's id to the navigation. The bar is exported, as the list of
 * goals due today draws it too.
 */
import { formatPercent } from '../../lib/localeText'
import { taskColorHex } from '../../lib/taskColors'
import { ProgressRing } from '../../ui/ProgressRing'
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'
import { useClassic } from '../classicForm'
import type { GoalRow } from './goalRows'

/** How far a goal has come, and how long there still is. It leads to the goal. */
export function GoalRingCard({ row: { goal, progressPct, daysLeft, projectBars } }: { row: GoalRow }) {
  const language = useLanguage()
  // A colour that starts with # is used as it stands; a named one, or none at all, goes through
  // the lookup of task colours. The ring and the bars share the result.
  const color = goal.color?.startsWith('#') ? goal.color : taskColorHex(goal.color)
  // Without project bars, a single bar shows the goal's own progress, so the line under the title
  // is never empty. The ring stops at full while its text doesn't: 130 percent draws a closed ring
  // that still says 130.
  const bars = projectBars.length > 0 ? projectBars : [{ id: goal.id, progress: progressPct }]
  const { places } = useClassic()
  return (
    <li>
      <button
        type="button"
        onClick={() => places.goToGoal(goal.id)}
        className="-mx-1 flex w-[calc(100%+0.5rem)] items-center gap-3 rounded-md p-1 text-left hover:bg-well"
      >
        <span className="relative grid size-11 shrink-0 place-items-center">
          <ProgressRing
            size={44}
            radius={16.7}
            strokeWidth={3.5}
            progress={Math.min(1, progressPct / 100)}
            color={color}
            className="absolute inset-0 size-full"
          />
          <span className="text-[0.625rem] font-semibold">{formatPercent(progressPct, language)}</span>
        </span>
        <span className="min-w-0 grow">
          {/* With large text, the days stand below. */}
          <span className="flex flex-wrap items-baseline gap-x-2">
            <span title={goal.title} className="min-w-[min(100%,4rem)] grow basis-0 truncate text-sm font-medium">
              {goal.title}
            </span>
            {daysLeft !== null && <DaysLeft days={daysLeft} />}
          </span>
          <span className="flex gap-1 pt-1">
            {bars.map(bar => (
              <Bar key={bar.id} percent={bar.progress} color={color} />
            ))}
          </span>
        </span>
      </button>
    </li>
  )
}

/**
 * A goal without an end date has null here, and its card leaves this out. Zero is a real value and
 * means today.
 */
function DaysLeft({ days }: { days: number }) {
  const { t } = useTranslation()
  // The order of the tests matters, as a negative number is below 3 too: -2 is red, 0 and 3 are
  // gold, 4 is soft.
  const look = days < 0 ? 'text-red' : days <= 3 ? 'text-gold' : 'text-soft'
  // Used for zero and below; from 1 on, the text with the number of days takes its place.
  const nearText = t(days < 0 ? 'goals.overdueShort' : 'goals.dueTodayShort')
  return (
    <span className={`shrink-0 text-xs ${look}`}>{days > 0 ? t('goals.daysLeft', { count: days }) : nearText}</span>
  )
}

/** The figure itself stands beside it. */
export const Bar = ({ percent, color }: { percent: number; color: string }) => (
  <span aria-hidden className="block h-1.5 grow overflow-hidden rounded-full bg-line">
    <span
      className="block h-full rounded-full transition-[width] duration-calm"
      style={{ width: `${percent}%`, backgroundColor: color }}
    />
  </span>
)
