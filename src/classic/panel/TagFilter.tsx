/*
 * Lets the user choose by tag which tasks are shown. The selection lives in the app context:
 * switch and list both read it there and change it through the context's functions, so a tick in
 * the list can turn the switch from one button into the other. The numbers beside the tags are
 * worked out here from the tasks on the dates in view.
 */
import { Check } from 'lucide-react'
import { useMemo } from 'react'
import { useAppContext, useFeatureContext } from '../../core'
import { Button } from '../../ui/Button'
import { useTranslation } from '../../ui/useTranslation'
import { countTags } from './panelRules'

/** Whether the filter hides anything. */
export function useHiddenTags(): boolean {
  const { filterableTags, selectedTags } = useAppContext()
  // Looks at the filterable tags alone, so with none of them the answer is false. If `home` and
  // `work` are filterable and only `work` is selected, it is true.
  return filterableTags.some(tag => !selectedTags.includes(tag))
}

/** Shows all tags, or none of them. */
export function TagFilterSwitch() {
  const { t } = useTranslation()
  const { allTags, setSelectedTags, clearTagFilter } = useAppContext()
  return useHiddenTags() ? (
    // Also those of the bucket list alone: else its ideas would be hidden on the day on which they are planned.
    <Button look="text" onClick={() => setSelectedTags(tags => [...new Set([...tags, ...allTags])])}>
      {t('common.selectAll')}
    </Button>
  ) : (
    <Button look="text" onClick={clearTagFilter}>
      {t('common.clear')}
    </Button>
  )
}

/** The tags whose tasks can be shown or hidden, with their numbers in the present view. */
export function TagFilterList() {
  const { filterableTags, selectedTags, toggleTag } = useAppContext()
  const counts = useTagCounts()
  return (
    <ul>
      {filterableTags.map(tag => {
        const isShown = selectedTags.includes(tag)
        // A tag without items on these dates is missing from the map. The 0 dims its row and drops
        // the number, but the box can still be ticked.
        const count = counts.get(tag) ?? 0
        return (
          <li key={tag}>
            <label
              className={`flex min-h-touch cursor-pointer items-center gap-3 rounded-md px-3 hover:bg-well ${count === 0 ? 'opacity-40' : ''}`}
            >
              <input type="checkbox" checked={isShown} onChange={() => toggleTag(tag)} className="peer sr-only" />
              <span className="grid size-5 shrink-0 place-items-center rounded-sm border border-edge peer-checked:border-accent peer-checked:bg-accent peer-focus-visible:outline-2 peer-focus-visible:outline-accent">
                {isShown && <Check size={14} strokeWidth={3} className="text-on-accent" />}
              </span>
              <span className="grow truncate">#{tag}</span>
              {count > 0 && <span className="text-soft tabular-nums">{count}</span>}
            </label>
          </li>
        )
      })}
    </ul>
  )
}

function useTagCounts() {
  const { tasks, expandedRecurringTasks, visibleDates, weekViewDates, effectiveViewMode } = useAppContext()
  const { isVisibleForUser } = useFeatureContext()
  // In `sched` mode the dates of the week count, unless that list is empty; then `visibleDates`
  // serves as in the other modes.
  const dates = effectiveViewMode === 'sched' && weekViewDates.length > 0 ? weekViewDates : visibleDates
  // What the user may not see is dropped before the count, so that the numbers do not include it.
  return useMemo(
    () => countTags([...tasks, ...expandedRecurringTasks].filter(isVisibleForUser), dates),
    [tasks, expandedRecurringTasks, dates, isVisibleForUser],
  )
}
