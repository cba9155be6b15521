/*
 * Runs the title input as a combobox that suggests tags for the text at the caret or, when no tag
 * fits, tasks to link. Typing sets the caret and thereby opens the list; blur, Escape and a choice
 * set it back to null. The title and the link belong to the caller, while the caret and the chosen
 * row live here. With a link the input turns read-only and shows the task's title, and the line
 * beneath names the link instead of the hint.
 */
import { Link2 } from 'lucide-react'
import { type KeyboardEvent, useId, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { useAppContext } from '../../core'
import { SuggestionDropdown, SuggestionList, suggestionId } from '../../editing'
import { isComposing } from '../../lib/composition'
import { taskColorHex } from '../../lib/taskColors'
import { displayTitle, plainTitle } from '../../lib/titleText'
import { applySuggestion, type Suggestion, suggestTags } from '../../tasks'
import { Button } from '../../ui/Button'
import { useEscape } from '../../ui/escapeStack'
import { TextField } from '../../ui/TextField'
import { useTranslation } from '../../ui/useTranslation'
import type { LinkCandidate } from '../doWriting'
import { describeLinkPlace, searchLinkCandidates } from './linkSearch'

/**
 * Limits tags only; searchLinkCandidates has its own limit for tasks.
 */
const mostTags = 8

interface DoTitleFieldProps {
  title: string
  isLocked: boolean
  /** The title of the linked task, and where that stands. */
  link: { title: string; place?: string } | null
  candidates: LinkCandidate[]
  onType(title: string): void
  onLink(candidate: LinkCandidate): void
  /** Absent where the link stays. */
  onUnlink?(): void
}

/** The title of a new Do. It completes tags, and finds the task that was worked on. */
export function DoTitleField(props: DoTitleFieldProps) {
  const { title, isLocked, link, candidates, onType, onLink, onUnlink } = props
  const { t } = useTranslation()
  const { allTags, formatTime } = useAppContext()
  const listId = useId()
  const field = useRef<HTMLInputElement>(null)
  /** While something is typed; else nothing is offered. */
  const [caret, setCaret] = useState<number | null>(null)
  // Null until an arrow key is pressed, so that the default row applies. It outlives close, but a
  // list can come back only by typing, which resets it.
  const [chosen, setChosen] = useState<number | null>(null)

  const isTyping = caret !== null && !link
  const tags = isTyping ? suggestTags(title, caret, allTags).slice(0, mostTags) : []
  // Tasks are searched only when no tag fits, so at most one of the two lists has entries. The
  // count, the selected index and the key handling all rely on that.
  const tasks = isTyping && tags.length === 0 ? searchLinkCandidates(candidates, title) : []
  // A tag is completed by the next key, a task only when it was chosen.
  const selectedIndex = chosen ?? (tags.length > 0 ? 0 : -1)
  const count = tags.length || tasks.length
  const close = () => setCaret(null)
  useEscape(count > 0, close)

  function complete(tag: Suggestion) {
    // This caret is the position in the completed title, not the state of the same name.
    const { title: completed, caret } = applySuggestion(title, tag, true)
    // The completed title has to be in the input before the caret is placed. Without the
    // synchronous flush, setSelectionRange would act on the old text, and the later change of
    // value could move the caret.
    flushSync(() => {
      onType(completed)
      close()
    })
    field.current?.setSelectionRange(caret, caret)
  }

  function choose(task: LinkCandidate) {
    onLink(task)
    close()
  }

  function onKeyDown(event: KeyboardEvent) {
    const { key, shiftKey, ctrlKey, altKey, metaKey } = event
    // Keys with a modifier keep their usual meaning, so Shift+Tab still leaves the field
    // backwards, and keys of a running composition stay with the input method.
    if (count === 0 || isComposing(event.nativeEvent) || shiftKey || ctrlKey || altKey || metaKey) return
    // At most one of these is defined, since one list is empty; at index -1 neither is.
    const [tag, task] = [tags[selectedIndex], tasks[selectedIndex]]
    // The selection stops at both ends instead of wrapping. Among three tasks it starts at -1,
    // Down goes to 0, and Up returns to -1, where Enter links nothing. Among tags it can't go
    // below 0, so Tab and Space have a tag to complete.
    if (key === 'ArrowDown') setChosen(Math.min(selectedIndex + 1, count - 1))
    else if (key === 'ArrowUp') setChosen(Math.max(selectedIndex - 1, tag ? 0 : -1))
    else if (tag && (key === 'Tab' || key === ' ')) complete(tag)
    else if (task && key === 'Enter') choose(task)
    else return
    // Reached only by a key that was used here: Tab then doesn't leave the field, Space isn't
    // typed, and the arrows don't move the caret.
    event.preventDefault()
  }

  const list = { id: listId, label: t('suggestions.detectedDetails'), selectedIndex }
  return (
    <div className="grid grid-cols-1 gap-1">
      <div className="relative">
        <TextField
          ref={field}
          label={t('task.title')}
          required
          autoComplete="off"
          role="combobox"
          aria-autocomplete="list"
          aria-expanded={count > 0}
          aria-controls={listId}
          aria-activedescendant={count > 0 && selectedIndex >= 0 ? suggestionId(listId, selectedIndex) : undefined}
          aria-describedby={`${listId}-about`}
          disabled={isLocked}
          readOnly={link !== null}
          value={link ? displayTitle(link.title) : title}
          onChange={({ target }) => {
            onType(target.value)
            // selectionStart can be null by its type; the end of the text stands in for it.
            setCaret(target.selectionStart ?? target.value.length)
            // New text brings a new list, in which the old index would point at another entry.
            setChosen(null)
          }}
          onKeyDown={onKeyDown}
          onBlur={close}
        />
        {tags.length > 0 && <SuggestionDropdown suggestions={tags} onSelect={complete} {...list} />}
        {tasks.length > 0 && (
          <SuggestionList
            suggestions={tasks}
            onSelect={choose}
            className="w-full"
            keyOf={({ task }) => String(task.id)}
            {...list}
          >
            {candidate => <TaskOffer candidate={candidate} place={describeLinkPlace(candidate, { t, formatTime })} />}
          </SuggestionList>
        )}
      </div>
      <div id={`${listId}-about`} className="flex items-start gap-2 text-sm text-soft">
        {link ? (
          <>
            <Link2 size={16} className="mt-0.5 shrink-0" />
            <span className="min-w-0 grow wrap-anywhere">
              {[t('ruza.view.linkedTo', { title: plainTitle(link.title) }), link.place].filter(Boolean).join(' · ')}
            </span>
            {onUnlink && (
              <Button
                look="text"
                disabled={isLocked}
                className="-my-3 -mr-4 shrink-0"
                onClick={() => {
                  onUnlink()
                  // The unlink button is shown only with a link, so the focus moves to the input
                  // rather than vanishing along with the button.
                  field.current?.focus()
                }}
              >
                {t('ruza.view.unlink')}
              </Button>
            )}
          </>
        ) : (
          t('ruza.view.linkHint')
        )}
      </div>
    </div>
  )
}

/**
 * One row of the task list. The place takes at most half the width and is cut off beyond it, so a
 * long project path leaves room for the title.
 */
function TaskOffer({ candidate: { task }, place }: { candidate: LinkCandidate; place: string }) {
  return (
    <>
      <span
        className="size-2.5 shrink-0 rounded-full"
        style={{ backgroundColor: taskColorHex(task.color, task.nativeCalendarColor) }}
      />
      <span className="min-w-0 grow truncate">{plainTitle(task.title)}</span>
      <span className="max-w-1/2 shrink-0 truncate text-sm text-soft">{place}</span>
    </>
  )
}
