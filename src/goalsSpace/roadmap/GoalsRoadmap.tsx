/*
 * Draws goals as bars on a time axis, grouped by area, with month lines behind them. buildRoadmap
 * turns goals and range into groups, ticks and a count of hidden goals, with places as fractions
 * of the width, which become percentages here. The measured pixel width is needed only for texts:
 * it decides how month names wrap and, through placeLabel, whether a bar's label stands in it or
 * beside it. Selection and range belong to the parent and come back as props.
 */
import { useAppContext, useFeatureContext } from '../../core'
import { type Goal, goalProgress, type Project } from '../../goals'
import { dayAtNoon } from '../../lib/civilDate'
import { formatDateForLocale, formatPercent } from '../../lib/localeText'
import { defaultTaskColor, taskColorHex } from '../../lib/taskColors'
import { useElementSize } from '../../ui/useElementSize'
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'
import { useDue } from '../cards/useDue'
import { shownProjectsOf, useProjectTasks } from '../useProjectTasks'
import { RoadmapRangePicker } from './RoadmapRangePicker'
import { buildRoadmap, placeLabel, type RoadmapBar, type RoadmapRange } from './roadmapModel'

interface GoalsRoadmapProps {
  goals: Goal[]
  projects: Project[]
  /**
   * With null no goal is selected and nothing is faded.
   */
  selectedGoalId: string | null
  onSelectGoal(id: string): void
  range: RoadmapRange
  onRangeChange(range: RoadmapRange): void
  showRange?: boolean
}

/** The goals over the coming months, by area. */
export function GoalsRoadmap(props: GoalsRoadmapProps) {
  const { goals, projects, selectedGoalId, onSelectGoal, range, onRangeChange, showRange = true } = props
  const { t } = useTranslation()
  const language = useLanguage()
  const { isMobile, today } = useAppContext()
  const { areas } = useFeatureContext()
  // The width is 0 until the chart has been measured, and the chart is only there when a group is
  // shown.
  const [chart, { width }] = useElementSize<HTMLDivElement>()
  // Noon keeps the Date well inside the day. The model takes only its year and month, to begin the
  // span on the first of that month.
  const now = dayAtNoon(today)
  const { groups, ticks, hiddenCount } = buildRoadmap({ goals, projects, areas, range, isMobile, now })
  // Used for a whole area and for one bar: a heading fades only if none of its bars is the
  // selected goal.
  const isFaded = (bars: RoadmapBar[]) =>
    selectedGoalId !== null && !bars.some(({ goal }) => goal.id === selectedGoalId)

  // An average, as months differ in length. Even the shortest range has two ticks, so this never
  // divides by 0. With 800 pixels and seven ticks a gap is about 133.
  const tickGap = width / (ticks.length - 1)
  // Only January carries its year, which marks the turn of the year without repeating it at each
  // month.
  const monthName = (date: string) =>
    formatDateForLocale(
      dayAtNoon(date),
      { month: 'short', ...(date.slice(5, 7) === '01' && { year: 'numeric' }) },
      language,
    )
  // The range picker stays above the message for an empty chart, so that another range can still
  // be chosen from there.
  return (
    <section aria-label={t('goals.roadmap')} className="grid grid-cols-1 gap-3">
      {showRange && <RoadmapRangePicker value={range} onChange={onRangeChange} />}
      {groups.length === 0 ? (
        <p className="py-10 text-center text-soft">{t('goals.noGoalsInRange')}</p>
      ) : (
        <div ref={chart} className="relative isolate overflow-clip pt-3 pb-8 [overflow-clip-margin:5px]">
          {ticks.map(({ date, left }) => {
            // Only the last tick, at exactly 1, gets past this. Its name stands left of its line,
            // as it would be cut off on the right, and so needs room in the gap that the month
            // before already uses.
            const isAtEnd = left > 0.99
            return (
              <div
                key={date}
                aria-hidden
                className="absolute top-3 bottom-7 -z-10 border-l border-ink/8"
                style={{ left: `${left * 100}%` }}
              >
                {/* The year goes below its month where both are too long. At the end, two months share one gap. */}
                {(!isAtEnd || tickGap > 80) && (
                  <span
                    className={`absolute top-full text-xs/4 text-balance text-soft ${isAtEnd ? 'right-1 whitespace-nowrap' : 'left-1'}`}
                    style={isAtEnd ? undefined : { width: tickGap - 4 }}
                  >
                    {monthName(date)}
                  </span>
                )}
              </div>
            )
          })}
          {groups.map(({ area, bars }) => (
            <div key={area?.id ?? 'none'}>
              <h2
                className={`flex h-7.5 items-center gap-2 text-sm font-semibold text-soft ${isFaded(bars) ? 'opacity-32' : ''}`}
              >
                <span
                  className={`size-2.5 shrink-0 rounded-full ${area ? area.color || defaultTaskColor : 'bg-edge'}`}
                />
                <span className="truncate">
                  {area ? area.name || t('goals.untitledArea') : t('goals.noDefinedArea')}
                </span>
              </h2>
              {bars.map(bar => (
                <RoadmapGoalBar
                  key={bar.goal.id}
                  bar={bar}
                  projects={projects}
                  chartWidth={width}
                  isSelected={bar.goal.id === selectedGoalId}
                  isFaded={isFaded([bar])}
                  onSelect={() => onSelectGoal(bar.goal.id)}
                />
              ))}
            </div>
          ))}
        </div>
      )}
      {hiddenCount > 0 && <p className="text-sm text-soft">{t('goals.goalsOutsideRange', { count: hiddenCount })}</p>}
    </section>
  )
}

interface RoadmapGoalBarProps {
  bar: RoadmapBar
  projects: Project[]
  /**
   * In pixels, and 0 before the first measurement; placeLabel then puts the label inside.
   */
  chartWidth: number
  isSelected: boolean
  isFaded: boolean
  onSelect(): void
}

/**
 * One row of the chart: a button as the bar, and its label in it or next to it. Both call
 * onSelect, so a click on a label outside the bar selects as well.
 */
function RoadmapGoalBar({ bar, projects, chartWidth, isSelected, isFaded, onSelect }: RoadmapGoalBarProps) {
  const { t } = useTranslation()
  const language = useLanguage()
  const { today } = useAppContext()
  const { goal, isOpenEnded, projectCount } = bar
  const due = useDue(goal)
  const ofGoal = shownProjectsOf(goal, projects)
  // Progress is worked out from the tasks of the goal's shown projects only.
  const progress = goalProgress(goal.id, ofGoal, useProjectTasks(...ofGoal).tasks)
  const pct = Math.round(progress * 100)
  const color = taskColorHex(goal.color)

  // The year is added only if it is not the present one: in 2026, a date in 2027 gets its year and
  // one in May 2026 does not. Without a date the result is empty, and join and the hint drop it.
  const nameOf = (date: string | undefined) =>
    date
      ? formatDateForLocale(
          dayAtNoon(date),
          { month: 'short', day: 'numeric', ...(date.slice(0, 4) !== today.slice(0, 4) && { year: 'numeric' }) },
          language,
        )
      : ''
  // Leaves out empty parts, so no separator stands at an end or twice in a row.
  const join = (...parts: (string | false | undefined)[]) => parts.filter(Boolean).join('  ·  ')
  const count = t('goals.projectCount', { count: projectCount })
  const begin = nameOf(goal.startDate)
  const target = nameOf(goal.targetDate)
  const start = join(goal.title, due.text, count)
  const percent = formatPercent(pct, language)
  const end = join(target, percent)
  // An open-ended goal has no target to name, so its percentage follows the project count
  // directly.
  const single = isOpenEnded ? join(goal.title, count, percent) : join(start, end)
  const label = placeLabel({ bar, chartWidth, start, end, single })
  // Dates that may be cut or absent in the label can be read here. Empty entries are filtered out
  // before the lines are joined.
  const hint = [
    goal.title,
    begin && `${t('goals.start')}${t('common.colon')}${begin}`,
    target ? `${t('goals.target')}${t('common.colon')}${target}` : t('goals.noTarget'),
    due.text,
    count,
    t('goals.completePct', { pct }),
  ]
  // Dark enough for white letters.
  const chip = { backgroundColor: `color-mix(in srgb, ${color} 55%, black)` }
  // A side is rounded only where the goal really begins or ends. Where it goes on beyond the
  // chart, or has no end, the side stays straight.
  const shape = `${bar.isClippedLeft ? '' : 'rounded-l-md'} ${bar.isClippedRight || isOpenEnded ? '' : 'rounded-r-md'}`
  const chipLook = 'max-w-full truncate rounded-full px-2 text-xs/5 whitespace-pre text-white'
  // The bar is placed in percent, a label outside it in pixels, both from the left edge of this
  // row. With its label outside, the button has no text of its own and gets it as its aria-label.
  // Both colours of the gradient meet at the same percentage, which makes a sharp edge at the
  // progress. The fading of an open end is a mask on the background span alone, so the label over
  // it stays readable.
  return (
    <div className={`relative flex h-11 items-center ${isFaded ? 'opacity-32' : ''}`}>
      <button
        type="button"
        aria-pressed={isSelected}
        aria-label={label.place === 'outside' ? single : undefined}
        title={hint.filter(Boolean).join('\n')}
        onClick={onSelect}
        className={`absolute isolate flex h-7 items-center justify-between gap-1 px-1.5 ${shape} ${isSelected ? 'outline-2 outline-offset-2' : ''}`}
        style={{ left: `${bar.left * 100}%`, width: `${bar.width * 100}%`, outlineColor: color }}
      >
        <span
          className={`absolute inset-0 -z-10 ${shape} ${bar.isClippedLeft ? 'border-l-2 border-dotted' : ''}`}
          style={{
            borderColor: color,
            backgroundImage: `linear-gradient(to right, ${color} ${pct}%, color-mix(in srgb, ${color} 50%, white) ${pct}%)`,
            maskImage: isOpenEnded ? 'linear-gradient(to right, black 55%, transparent)' : undefined,
          }}
        />
        {label.place === 'split' && (
          <>
            <span className={chipLook} style={chip}>
              {start}
            </span>
            <span className={`shrink-0 ${chipLook}`} style={chip}>
              {end}
            </span>
          </>
        )}
        {label.place === 'inside' && (
          <span className={chipLook} style={chip}>
            {single}
          </span>
        )}
      </button>
      {label.place === 'outside' && (
        // biome-ignore lint/a11y/noStaticElementInteractions: the bar does the same for the keyboard
        // biome-ignore lint/a11y/useKeyWithClickEvents: the same
        <span
          className={`absolute cursor-pointer ${chipLook}`}
          style={{ ...chip, left: label.left, maxWidth: label.width }}
          onClick={onSelect}
        >
          {single}
        </span>
      )}
    </div>
  )
}
