/*
 * Searches the planner's lists, device events and daily notes as the user types, and opens the
 * chosen hit in the main window. The query and the lists give `results`, and `selected` is an
 * index into them that the keys and the pointer share. Focus stays in the field, whose ARIA
 * attributes name the selected row by an id made of `listId` and that index. Nothing is changed
 * here: choosing a row only sends a request to navigate.
 */
import { X } from 'lucide-react'
import { type KeyboardEvent, useId, useMemo, useState } from 'react'
import { useDeviceEventsToSearch } from '../../calendars'
import { useAppContext, useFeatureContext } from '../../core'
import { occurrenceToShow, type SearchResult, searchEverything, useNotesToSearch } from '../../editing'
import { isComposing } from '../../lib/composition'
import { formatRelativeDayLabel } from '../../lib/dateLabels'
import { taskColorHex } from '../../lib/taskColors'
import { plainTitle } from '../../lib/titleText'
import { IconButton } from '../../ui/IconButton'
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'
import { openMainAt } from '../desktop/trayNavigation'

/**
 * Looked up by the `source` of a result, so a new kind of source needs an entry here.
 */
const sourceKeys = {
  scheduled: 'duzaruz.scheduled',
  event: 'goals.spaceCalendar',
  inbox: 'settings.inbox',
  archived: 'common.completed',
  recurring: 'sched.recurring',
  deleted: 'spotlight.groupDeleted',
  dailynote: 'common.dailyNote',
} as const

/**
 * Has no entry for `title`: `ResultText` rules that field out before it looks here.
 */
const fieldKeys = { notes: 'task.notes', subtask: 'task.subtasks', dailynote: 'common.dailyNote' } as const

/** Finds what the main window then shows. */
export function TraySearch({ onClose }: { onClose(): void }) {
  const { t } = useTranslation()
  const { tasks, unscheduledTasks, recurringTasks, recycleBin } = useAppContext()
  const dailyNotes = useNotesToSearch()
  const { isVisibleForUser } = useFeatureContext()
  const nativeTasks = useDeviceEventsToSearch()
  const [query, setQuery] = useState('')
  // An index, not an id. If the lists shrink below it, `results[selected]` is undefined: Enter
  // then opens nothing and no row is named as active.
  const [selected, setSelected] = useState(0)
  const listId = useId()
  // `now` is taken when the search runs and is no dependency, so time passing alone does not
  // search again.
  const results = useMemo(() => {
    const lists = { tasks, nativeTasks, unscheduledTasks, recurringTasks, recycleBin, dailyNotes }
    return searchEverything({ ...lists, query, isVisibleForUser, now: new Date() })
  }, [query, tasks, nativeTasks, unscheduledTasks, recurringTasks, recycleBin, dailyNotes, isVisibleForUser])

  // The id of a series stands for many days, so `occurrenceToShow` picks the one to open. A hit
  // found in neither list, such as an inbox task, is opened by its own id and without a start
  // time. The date of the hit goes before that of the item.
  function open({ task: { id }, date }: SearchResult) {
    const series = recurringTasks.find(other => other.id === id)
    const item = series ? occurrenceToShow(series, new Date()) : tasks.find(other => other.id === id)
    openMainAt({ action: 'goto-task', taskId: item?.id ?? id, date: date || item?.date, startTime: item?.startTime })
  }
  function onKeyDown(event: KeyboardEvent) {
    // While an input method is composing, Enter and the arrows belong to it and must not move the
    // selection or open a result.
    if (isComposing(event.nativeEvent)) return
    const result = results[selected]
    // Other keys give undefined, so the one test of `step` tells the arrows from the rest.
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key]
    if (step) {
      event.preventDefault()
      // Stops at both ends instead of wrapping. With three results and the last selected, down
      // gives min(3, 2) = 2. With none, min(1, -1) = -1 is raised to 0.
      const next = Math.max(0, Math.min(selected + step, results.length - 1))
      setSelected(next)
      // The row is in the document already, only not yet marked as selected, so it can be scrolled
      // to before the next render.
      document.getElementById(`${listId}-${next}`)?.scrollIntoView({ block: 'nearest' })
    }
    if (event.key === 'Enter' && result) open(result)
    if (event.key === 'Escape') onClose()
  }

  return (
    <section className="px-2 pb-2">
      <div className="sticky top-0 flex items-center gap-1 bg-ground py-2">
        <input
          role="combobox"
          aria-label={t('spotlight.placeholder')}
          aria-expanded={results.length > 0}
          aria-controls={listId}
          aria-activedescendant={results[selected] && `${listId}-${selected}`}
          // biome-ignore lint/a11y/noAutofocus: whoever opens the search wants to type
          autoFocus
          autoComplete="off"
          placeholder={t('spotlight.placeholder')}
          value={query}
          onChange={event => {
            // The old index would point to an unrelated row of the new results, so the selection
            // starts again at the top.
            setQuery(event.target.value)
            setSelected(0)
          }}
          onKeyDown={onKeyDown}
          className="h-touch min-w-0 grow rounded-md border border-edge bg-surface px-3"
        />
        <IconButton label={t('common.close')} onClick={onClose}>
          <X size={20} />
        </IconButton>
      </div>
      <div id={listId} role="listbox" aria-label={t('spotlight.placeholder')}>
        {results.map((result, index) => (
          // biome-ignore lint/a11y/useKeyWithClickEvents: the field above has the keys
          <div
            key={`${result.source} ${result.task.id}`}
            id={`${listId}-${index}`}
            role="option"
            aria-selected={index === selected}
            tabIndex={-1}
            onPointerMove={() => setSelected(index)}
            onClick={() => open(result)}
            className="flex min-h-touch scroll-mt-16 cursor-pointer items-baseline gap-3 rounded-md px-3 py-1.5 aria-selected:bg-accent-well"
          >
            <ResultText result={result} />
          </div>
        ))}
      </div>
      {results.length === 0 && (
        <p role="status" className="px-6 py-6 text-center text-sm text-soft">
          {t(query.trim() ? 'spotlight.noResults' : 'spotlight.typeToSearch')}
        </p>
      )}
    </section>
  )
}

/**
 * The second line joins the facts that apply. A hit in the title of an undated task leaves just
 * the source, as the other two are falsy and get filtered out.
 */
function ResultText({ result: { task, source, match, date } }: { result: SearchResult }) {
  const { t } = useTranslation()
  const { currentTime } = useAppContext()
  const language = useLanguage()
  const facts = [
    date && formatRelativeDayLabel(date, language, currentTime),
    t(sourceKeys[source]),
    match.field !== 'title' && t('spotlight.matchIn', { field: t(fieldKeys[match.field]) }),
  ]
  return (
    <>
      <span
        className="size-2.5 shrink-0 rounded-full bg-edge"
        style={task.color ? { backgroundColor: taskColorHex(task.color) } : undefined}
      />
      <span className="min-w-0">
        <span className="line-clamp-2 text-sm/5 font-medium wrap-anywhere">{plainTitle(task.title)}</span>
        <span className="block text-xs/5 text-soft">{facts.filter(Boolean).join(' · ')}</span>
      </span>
    </>
  )
}
