/*
 * Renders the title part of the task form: the input itself, then the details detected in it, then
 * the estimate. Both inputs take the title from the shared draft and report typing to the same
 * change handler and ref, so they differ in what surrounds the text, not in where it lives. The
 * sheet gets a plain input with a short list of notes, other layouts one with completions. Details
 * and estimate appear only while no existing task is being edited.
 */
import { memo, useDeferredValue, useId } from 'react'
import { flushSync } from 'react-dom'
import { mayAskAi } from '../../ai'
import { useAppContext, useFeatureContext, useWatched, useWatchedPart } from '../../core'
import { stripTagWords } from '../../lib/titleText'
import { useEscape } from '../../ui/escapeStack'
import { fieldsOf } from '../../ui/lostField'
import { useTranslation } from '../../ui/useTranslation'
import { DetectedDetailsChips } from '../DetectedDetailsChips'
import { toggledAllDay } from '../editorModel'
import { useNewTask } from '../newTaskContext'
import { SuggestionDropdown } from '../SuggestionDropdown'
import { TitleInput } from '../TitleInput'
import { useCaretSign } from '../useCaretSign'
import { EstimateRow } from './EstimateRow'

const look = 'block min-h-12 w-full field-frame px-3 text-lg'

/** What is to be done. For a new task, what was understood of it stands below. */
export const TitleField = memo(function TitleField({ isInSheet }: { isInSheet: boolean }) {
  return (
    <div className="grid gap-2" {...fieldsOf('form')}>
      {isInSheet ? <PlainTitle /> : <CompletingTitle />}
      <Understood />
      <Estimate />
    </div>
  )
})

function Understood() {
  const { mobileEditingTask, dismissNlChip } = useAppContext()
  // In a frame of their own: a chip moves the whole form.
  const chips = useDeferredValue(useNewTask().nlChips)
  // Missing chips make this expression a value for which React draws nothing, so no empty frame is
  // left under the title.
  return !mobileEditingTask && chips && <DetectedDetailsChips chips={chips} onDismiss={dismissNlChip} />
}

function Estimate() {
  const { mobileEditingTask } = useAppContext()
  const { aiConfig } = useFeatureContext()
  return !mobileEditingTask && mayAskAi(aiConfig, 'durationEstimate') && <EstimateRow />
}

/**
 * Counted after the filter by type: with three tags ahead of eight notes, the first six notes are
 * still offered.
 */
const offeredNotes = 6

/** On a phone there is no room for completions, but the notations work. Only names of notes are long to type. */
function NotesToLink() {
  const { t } = useTranslation()
  const listId = useId()
  const { suggestionList, closeSuggestions, applySuggestionForNewTask } = useAppContext()
  const { suggestions } = useWatched(suggestionList)
  const notes = suggestions.filter(({ type }) => type === 'note').slice(0, offeredNotes)
  // Asks for Escape only while notes are listed; suggestions of other types may exist without
  // being shown here.
  useEscape(notes.length > 0, closeSuggestions)
  return (
    notes.length > 0 && (
      <SuggestionDropdown
        id={listId}
        label={t('suggestions.detectedDetails')}
        suggestions={notes}
        selectedIndex={-1}
        onSelect={applySuggestionForNewTask}
      />
    )
  )
}

/**
 * React heeds autoFocus only when the input mounts, so words typed later do not move the focus.
 */
function PlainTitle() {
  const { t } = useTranslation()
  const { taskDraft, mobileEditingTask, newTaskInputRef, handleNewTaskInputChange } = useAppContext()
  const title = useWatchedPart(taskDraft, draft => draft.newTask.title)
  return (
    <div data-suggestion-area className="relative">
      <input
        ref={newTaskInputRef}
        // biome-ignore lint/a11y/noAutofocus: a new task begins with its words, whose tags may stand there already
        autoFocus={!mobileEditingTask && !stripTagWords(title).trim()}
        autoComplete="off"
        enterKeyHint="done"
        aria-label={t('task.title')}
        placeholder={t('task.titlePlaceholder')}
        value={title}
        onChange={handleNewTaskInputChange}
        className={`${look} placeholder:text-base`}
      />
      <NotesToLink />
    </div>
  )
}

/**
 * Takes the focus at once, except when an existing task is opened on a tablet. For the inbox, the
 * placeholder differs and the caret sign is turned off.
 */
function CompletingTitle() {
  const { t } = useTranslation()
  const { openInInbox: isOfInbox } = useNewTask()
  const { taskDraft, setNewTask, mobileEditingTask, isTablet, newTaskInputRef } = useAppContext()
  const { handleNewTaskInputChange, handleNewTaskInputKeyDown, applySuggestionForNewTask } = useAppContext()
  const title = useWatchedPart(taskDraft, draft => draft.newTask.title)

  useCaretSign(newTaskInputRef, !isOfInbox, without => {
    // The new title must be in the DOM before the caret is set; a later write of the value could
    // move the caret away. With text 'Call Ann' and caret 4, the input first gets the text, then
    // the caret goes behind 'Call'. Without a replaced text, only all-day is toggled and the caret
    // stays.
    flushSync(() => setNewTask(task => toggledAllDay(without ? { ...task, title: without.text } : task)))
    if (without) newTaskInputRef.current?.setSelectionRange(without.caret, without.caret)
  })
  return (
    <TitleInput
      context="newTask"
      onComplete={applySuggestionForNewTask}
      ref={newTaskInputRef}
      autoFocus={!(isTablet && mobileEditingTask)}
      placeholder={t(isOfInbox ? 'task.titlePlaceholderInbox' : 'task.titlePlaceholderScheduled')}
      value={title}
      onChange={handleNewTaskInputChange}
      onKeyDown={handleNewTaskInputKeyDown}
      // In most languages, all notations need the room.
      className={`${look} placeholder:text-sm`}
    />
  )
}
