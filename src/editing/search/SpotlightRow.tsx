/*
 * Draws one option of the search list: a day, or an item with its colour dot, its text and a chip
 * that names its source. A heading stands before the option when the list passes one. The row
 * reports pointing and choosing by its index and result, and scrolls itself into sight when it
 * becomes selected.
 */
import { CalendarDays } from 'lucide-react'
import { memo, type SyntheticEvent, useEffect, useRef } from 'react'
import { dayAtNoon } from '../../lib/civilDate'
import { capitalizeForLocale, formatDateForLocale } from '../../lib/localeText'
import { taskColorHex } from '../../lib/taskColors'
import { displayTitle } from '../../lib/titleText'
import { HighlightedText } from '../../ui/HighlightedText'
import { TitleText } from '../../ui/TitleText'
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'
import type { SearchResult, SearchSource } from './searchEverything'
import type { FoundDay } from './typedDay'

interface SpotlightRowProps {
  id: string
  result: FoundDay | SearchResult
  /** Stands above the first result of a group. */
  heading?: string
  query: string
  /**
   * Counts from zero among all results; aria-posinset adds one, as it counts from one.
   */
  index: number
  /** Of all results, drawn or not. */
  count: number
  isSelected: boolean
  onPoint(index: number): void
  onChoose(result: FoundDay | SearchResult, event: SyntheticEvent): void
}

const chipColors: Record<SearchSource, string> = {
  scheduled: 'bg-blue-500/15',
  event: 'bg-amber-500/15',
  inbox: 'bg-green-500/15',
  recurring: 'bg-purple-500/15',
  deleted: 'bg-red-500/15',
  archived: 'bg-gray-500/15',
  dailynote: 'bg-indigo-500/15',
}

/**
 * Translation keys of the chip's words, one for each source. Item replaces the inbox one when the
 * task belongs to a project.
 */
const chipKeys = {
  scheduled: 'duzaruz.scheduled',
  event: 'goals.spaceCalendar',
  inbox: 'app.recycleBinInbox',
  recurring: 'sched.recurring',
  deleted: 'spotlight.groupDeleted',
  archived: 'common.completed',
  dailynote: 'common.dailyNote',
} as const

/**
 * No entry for the title: a hit there is shown in the title itself and needs no label.
 */
const fieldKeys = { notes: 'task.notes', subtask: 'task.subtasks', dailynote: 'common.dailyNote' } as const

/**
 * As long as the parent passes the same callbacks and result objects, moving the selection redraws
 * only the row that loses it and the row that gains it.
 */
export const SpotlightRow = memo(function SpotlightRow(props: SpotlightRowProps) {
  const { id, result, heading, query, index, count, isSelected, onPoint, onChoose } = props
  const row = useRef<HTMLDivElement>(null)
  useEffect(() => {
    // With 'nearest' the list moves only as far as it must, so a row already in full sight stays
    // put. It also runs for a row that is first drawn as selected.
    if (isSelected) row.current?.scrollIntoView({ block: 'nearest' })
  }, [isSelected])

  return (
    <>
      {heading && (
        <p role="presentation" className="px-3 pt-3 pb-1 text-sm font-semibold text-soft">
          {heading}
        </p>
      )}
      {/* biome-ignore lint/a11y/useKeyWithClickEvents: the field above has the keys */}
      <div
        ref={row}
        id={id}
        role="option"
        aria-selected={isSelected}
        aria-posinset={index + 1}
        aria-setsize={count}
        tabIndex={-1}
        onPointerMove={() => onPoint(index)}
        onClick={event => onChoose(result, event)}
        className="flex min-h-touch cursor-pointer items-center gap-3 rounded-md px-3 py-1.5 aria-selected:bg-accent-well"
      >
        {result.source === 'day' ? <Day date={result.date} /> : <Item result={result} query={query} />}
      </div>
    </>
  )
})

/**
 * Writes the day out in full in the user's language. The capital is set afterwards, as many
 * languages begin a weekday in lower case and the text stands alone here.
 */
function Day({ date }: { date: string }) {
  const language = useLanguage()
  const text = formatDateForLocale(dayAtNoon(date), { dateStyle: 'full' }, language)
  return (
    <>
      {/* As wide as the dots below it. */}
      <CalendarDays size={16} className="-mx-0.75 shrink-0 text-soft" />
      {capitalizeForLocale(text, language)}
    </>
  )
}

/**
 * A hit in the title marks the words there. Any other hit shows the plain title, and below it the
 * field's name and the text that matched, so the user sees why the item is listed.
 */
function Item({ result, query }: { result: SearchResult; query: string }) {
  const { t } = useTranslation()
  // An undated item has "" as its date, which draws no date at all.
  const { task, source, match, date } = result
  // Only the chip's words change for a project task; its colour stays that of the inbox.
  const isOfProject = source === 'inbox' && task.projectId
  const chip = t(isOfProject ? 'task.project' : chipKeys[source])
  return (
    <>
      <span
        className="size-2.5 shrink-0 rounded-full"
        style={{ backgroundColor: taskColorHex(task.color, task.color ? null : task.nativeCalendarColor) }}
      />
      <span className="min-w-0 grow items-center gap-3 desk:flex">
        <span className="block grow wrap-anywhere">
          {match.field === 'title' ? (
            <HighlightedText text={displayTitle(match.text)} query={query} />
          ) : (
            <>
              <TitleText title={task.title} />
              <span className="block text-sm text-soft">
                {t(fieldKeys[match.field])}
                {t('common.colon')}
                <HighlightedText text={match.text} query={query} />
              </span>
            </>
          )}
        </span>
        <span className="flex shrink-0 items-center gap-3 text-sm text-soft">
          {date && <span className="tabular-nums">{date}</span>}
          <span className={`rounded-full px-2 text-xs/5 text-ink ${chipColors[source]}`}>{chip}</span>
        </span>
      </span>
    </>
  )
}
