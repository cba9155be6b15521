import { Search, X } from 'lucide-react'
import {
  type KeyboardEvent,
  type SyntheticEvent,
  useCallback,
  useDeferredValue,
  useId,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from 'react'
import { useDeviceEventsToSearch } from '../../calendars'
import { useAppContext, useFeatureContext, useWatched } from '../../core'
import { isComposing } from '../../lib/composition'
import { openTaskPeek } from '../../lib/taskLinks'
import { IconButton } from '../../ui/IconButton'
import { KeyCap } from '../../ui/KeyCap'
import { Layer } from '../../ui/Layer'
import { useTranslation } from '../../ui/useTranslation'
import { useBackOnPhone } from '../useBackOnPhone'
import { SpotlightResults } from './SpotlightResults'
import { type SearchResult, searchEverything } from './searchEverything'
import { type FoundDay, typedDay } from './typedDay'
import { useNotesToSearch } from './useNotesToSearch'
import { occurrenceToShow } from './useSearchJump'

/** The one search of the planner, over whatever is open. */
export function SpotlightModal() {
  const { t } = useTranslation()
  const { isMobile, spotlightQuery, setSpotlightQuery, setShowSpotlight } = useAppContext()
  const query = useWatched(spotlightQuery)
  const find = useSearch()
  // The letter is shown first, its results follow; who types on doesn't wait for those in between.
  const shownQuery = useDeferredValue(query)
  const results = useMemo(() => find(shownQuery), [find, shownQuery])
  const choose = useChoice()
  const [selected, setSelected] = useState(0)
  const [wholeQuery, setWholeQuery] = useState('')
  const field = useRef<HTMLInputElement>(null)
  const listId = useId()
  const close = () => setShowSpotlight(false)
  useBackOnPhone('tlSpotlight', close)
  // The next search takes the place of the last one, before its first letter comes. Whoever comes back from another window
  // types on.
  useLayoutEffect(() => field.current?.select(), [])

  const search = (text: string) => {
    setSpotlightQuery(text)
    setSelected(0)
  }
  const onKeyDown = (event: KeyboardEvent) => {
    if (isComposing(event.nativeEvent)) return
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key]
    if (!step && event.key !== 'Enter') return
    // Else the rest of the press goes to whatever has the focus next.
    event.preventDefault()
    // A quick key means what was typed, though the list may not show it yet.
    const found = shownQuery === query ? results : find(query)
    if (step) setSelected(Math.max(0, Math.min(selected + step, found.length - 1)))
    else if (found[selected]) choose(found[selected], event)
  }

  return (
    <Layer
      level={95}
      onClose={close}
      aria-label={t('common.search')}
      backdrop={{
        className: `flex items-start justify-center bg-backdrop px-3 pb-3 ${isMobile ? 'pt-8' : 'pt-[15vh]'}`,
      }}
      className="flex max-h-full w-full max-w-2xl animate-appear flex-col overflow-hidden rounded-xl bg-surface shadow-float"
    >
      <div className="flex items-center gap-3 border-b pr-3 pl-4">
        <Search size={20} className="shrink-0 text-soft" />
        <input
          ref={field}
          role="combobox"
          aria-label={t('spotlight.placeholder')}
          aria-expanded={results.length > 0}
          aria-controls={listId}
          aria-activedescendant={results[selected] && `${listId}-${selected}`}
          aria-autocomplete="list"
          autoComplete="off"
          // biome-ignore lint/a11y/noAutofocus: whoever opens the search wants to type
          autoFocus
          placeholder={t('spotlight.placeholder')}
          value={query}
          onChange={event => search(event.target.value)}
          onKeyDown={onKeyDown}
          // The browser's own search takes the focus, too.
          onBlur={() => setWholeQuery(query)}
          className="min-h-14 min-w-0 grow bg-transparent text-lg outline-none"
        />
        {query && (
          <IconButton
            label={t('common.clear')}
            onClick={() => {
              search('')
              field.current?.focus()
            }}
          >
            <X size={18} />
          </IconButton>
        )}
        {!isMobile && <KeyCap>Esc</KeyCap>}
      </div>

      <SpotlightResults
        id={listId}
        results={results}
        query={shownQuery}
        selected={selected}
        isWhole={wholeQuery === shownQuery}
        onWantMore={setWholeQuery}
        onPoint={setSelected}
        onChoose={choose}
      />
    </Layer>
  )
}

function useSearch() {
  const { tasks, unscheduledTasks, recurringTasks, recycleBin } = useAppContext()
  const dailyNotes = useNotesToSearch()
  const { isVisibleForUser } = useFeatureContext()
  const nativeTasks = useDeviceEventsToSearch()
  return useCallback(
    (query: string) => {
      const lists = { tasks, nativeTasks, unscheduledTasks, recurringTasks, recycleBin, dailyNotes }
      const now = new Date()
      const date = typedDay(query, now)
      const day: FoundDay[] = date ? [{ source: 'day', date }] : []
      return [...day, ...searchEverything({ ...lists, query, isVisibleForUser, now })]
    },
    [tasks, nativeTasks, unscheduledTasks, recurringTasks, recycleBin, dailyNotes, isVisibleForUser],
  )
}

/** Closes the search and shows a result. */
function useChoice() {
  const { showAddTask, recurringTasks, setShowSpotlight, handleSpotlightSelect, goToDate } = useAppContext()
  const { setShowDayDial } = useFeatureContext()
  return useCallback(
    (result: FoundDay | SearchResult, event: SyntheticEvent) => {
      const { source, date } = result
      setShowSpotlight(false)
      if (!showAddTask || source === 'dailynote') {
        setShowDayDial(false)
        return handleSpotlightSelect(result)
      }
      // The views lie beneath the open editor. Of the device's calendars, the planner holds what they show.
      if (source === 'event' || source === 'day') goToDate(date)
      if (source === 'day') return
      const { task } = result
      const series = source === 'recurring' && recurringTasks.find(({ id }) => id === task.id)
      openTaskPeek(event, series ? occurrenceToShow(series, new Date()).id : task.id)
    },
    [showAddTask, recurringTasks, setShowSpotlight, setShowDayDial, handleSpotlightSelect, goToDate],
  )
}
