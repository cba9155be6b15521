import { type ComponentProps, useDeferredValue, useId } from 'react'
import { useAppContext, useWatched } from '../core'
import type { Suggestion } from '../tasks'
import { useEscape } from '../ui/escapeStack'
import { useTranslation } from '../ui/useTranslation'
import { SuggestionDropdown, suggestionId } from './SuggestionDropdown'

interface TitleInputProps extends ComponentProps<'input'> {
  /** Whose completions these are: all title fields share one list. */
  context: 'newTask' | 'editing'
  onComplete(suggestion: Suggestion): void
}

/**
 * A title field that completes tags, dates and whatever else can be written in a title. Its `value` has to be watched,
 * as its completions are: a context's member comes one pass later, and the old text in between would move the caret.
 */
export function TitleInput({ context, onComplete, ...input }: TitleInputProps) {
  const { t } = useTranslation()
  const listId = useId()
  const { suggestionList, closeSuggestions } = useAppContext()
  const list = useWatched(suggestionList)
  useEscape(list.context === context, closeSuggestions)
  // The letter is shown first, its completions follow.
  const { suggestions, selectedIndex, context: shownIn } = useDeferredValue(list)
  const isOpen = shownIn === context && list.context === context
  return (
    <div data-suggestion-area className="relative">
      <input
        // biome-ignore lint/a11y/noAutofocus: whoever opens it wants to type
        autoFocus
        autoComplete="off"
        role="combobox"
        aria-label={t('task.title')}
        aria-autocomplete="list"
        aria-expanded={isOpen}
        aria-controls={listId}
        aria-activedescendant={isOpen ? suggestionId(listId, selectedIndex) : undefined}
        {...input}
      />
      {isOpen && (
        <SuggestionDropdown
          id={listId}
          label={t('suggestions.detectedDetails')}
          suggestions={suggestions}
          selectedIndex={selectedIndex}
          onSelect={onComplete}
        />
      )}
    </div>
  )
}
