/*
 * Draws what a search found as a listbox, with a message beneath it when there is nothing and a
 * footer with key hints and the count otherwise. It keeps no state of its own: pointing, choosing
 * and scrolling go back to the parent through callbacks. At first only the top rows are drawn. A
 * scroll reports the current query through onWantMore, and the full list follows once isWhole is
 * set or the selection moves past the drawn rows.
 */
import { memo, type SyntheticEvent } from 'react'
import { useAppContext } from '../../core'
import { KeyCap } from '../../ui/KeyCap'
import { useTranslation } from '../../ui/useTranslation'
import { SpotlightRow } from './SpotlightRow'
import type { SearchGroup, SearchResult } from './searchEverything'
import type { FoundDay } from './typedDay'

const groupKeys = {
  today: 'spotlight.groupToday',
  thisweek: 'spotlight.groupThisWeek',
  future: 'spotlight.groupFuture',
  nodate: 'spotlight.groupNoDate',
  past: 'spotlight.groupPast',
  deleted: 'spotlight.groupDeleted',
  archived: 'spotlight.groupArchived',
} as const satisfies Record<SearchGroup, string>

/**
 * A day has no group, and the index before the first row holds nothing: both yield undefined. So a
 * day gets no heading, and the first grouped result after it does.
 */
const groupOf = (result?: FoundDay | SearchResult) => (result && 'group' in result ? result.group : undefined)

interface SpotlightResultsProps {
  id: string
  results: (FoundDay | SearchResult)[]
  query: string
  selected: number
  /** Until then only what is in sight is drawn: the next letter would throw the rest away unseen. */
  isWhole: boolean
  onWantMore(query: string): void
  onPoint(index: number): void
  onChoose(result: FoundDay | SearchResult, event: SyntheticEvent): void
}

/**
 * In CSS pixels. A taller row only fills the list sooner; a figure above the real height could
 * draw too few rows to scroll.
 */
const leastRowHeight = 44

export const SpotlightResults = memo(function SpotlightResults(props: SpotlightResultsProps) {
  const { id, results, query, selected, isWhole, onWantMore, onPoint, onChoose } = props
  const { t } = useTranslation()
  const { isMobile } = useAppContext()
  // More than the list holds, also when a keyboard gives its room back: so it can be scrolled.
  const inSight = Math.ceil(Math.max(window.innerHeight, screen.height) / 2 / leastRowHeight)
  // With a height of 900, 900 / 2 / 44 rounds up to 11 rows, indexes 0 to 10. Selecting index 11
  // draws them all, as the selected row must exist to be marked and scrolled to.
  const shown = isWhole || selected >= inSight ? results : results.slice(0, inSight)
  return (
    <>
      <div
        id={id}
        role="listbox"
        aria-label={t('spotlight.placeholder')}
        onScroll={() => onWantMore(query)}
        className="max-h-[50vh] scroll-pt-12 scroll-pb-2 overflow-y-auto overscroll-contain p-2"
      >
        {shown.map((result, index) => {
          // The drawn rows are the beginning of the results, so an index means the same in both.
          const group = groupOf(result)
          return (
            <SpotlightRow
              key={result.source === 'day' ? 'day' : `${result.source} ${result.task.id}`}
              id={`${id}-${index}`}
              result={result}
              heading={group && group !== groupOf(results[index - 1]) ? t(groupKeys[group]) : undefined}
              query={query}
              index={index}
              count={results.length}
              isSelected={index === selected}
              onPoint={onPoint}
              onChoose={onChoose}
            />
          )
        })}
      </div>
      {results.length === 0 ? (
        <p role="status" className="px-4 pb-6 text-center text-soft">
          {t(query.trim() ? 'spotlight.noResults' : 'spotlight.typeToSearch')}
        </p>
      ) : (
        <div className="flex items-center gap-4 border-t px-4 py-2 text-sm text-soft">
          {!isMobile && (
            <>
              <span>
                <KeyCap>↑↓</KeyCap> {t('spotlight.navigate')}
              </span>
              <span>
                <KeyCap>↵</KeyCap> {t('spotlight.open')}
              </span>
            </>
          )}
          <span role="status" className="ml-auto">
            {t('spotlight.resultsCount', { count: results.length })}
          </span>
        </div>
      )}
    </>
  )
})
