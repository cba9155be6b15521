import { type KeyboardEvent, useEffect } from 'react'
import { useCommands, useWatchableState } from '../core'
import { readListKey } from './quickEntry/completion'
import { buildSuggestions, type Suggestion } from './quickEntry/suggestions'
import type { TasksInput } from './tasksInput'

/** The title field that the open list belongs to. */
type SuggestionContext = 'newTask' | 'editing'

interface OpenList {
  suggestions: Suggestion[]
  selectedIndex: number
  context: SuggestionContext | null
}

const closed: OpenList = { suggestions: [], selectedIndex: 0, context: null }

/** Screens mark the element that holds a title field and its list. */
const isInSuggestionArea = (target: EventTarget | null) =>
  target instanceof Element && target.closest('[data-suggestion-area]') !== null

type ListInput = Pick<TasksInput, 'allTags' | 'noteNames' | 't' | 'language' | 'use24HourClock'>

/** The list of what the notation before the caret can mean. All title fields share it. */
export function useSuggestionList({ allTags, noteNames, t: translate, language, use24HourClock }: ListInput) {
  const [suggestionList, setList] = useWatchableState(closed)

  const commands = useCommands({
    /** Opens, renews or closes the list after a key press. */
    suggest(text: string, caret: number, inInbox: boolean, context: SuggestionContext): Suggestion[] {
      const options = { allTags, noteNames, translate, language, use24HourClock, now: new Date() }
      const suggestions = buildSuggestions(text, caret, inInbox, options)
      setList(suggestions.length ? { suggestions, selectedIndex: 0, context } : closed)
      return suggestions
    },
    /** Gives the open list its keys. Answers the suggestion that one of them has chosen. */
    pressListKey(event: KeyboardEvent, title: string): Suggestion | null {
      const { suggestions, selectedIndex } = setList.now()
      const meaning = readListKey(event.nativeEvent, title, suggestions, selectedIndex)
      if (!meaning) return null
      event.preventDefault()
      event.stopPropagation()
      if ('chosen' in meaning) return meaning.chosen
      setList(open => ({ ...open, selectedIndex: meaning.selectedIndex }))
      return null
    },
    closeSuggestions: () => setList(closed),
  })

  const { closeSuggestions } = commands
  useEffect(() => {
    const closeFromOutside = (event: PointerEvent) => {
      if (!isInSuggestionArea(event.target)) closeSuggestions()
    }
    document.addEventListener('pointerdown', closeFromOutside)
    return () => document.removeEventListener('pointerdown', closeFromOutside)
  }, [closeSuggestions])

  return { suggestionList, ...commands }
}

export type SuggestionList = ReturnType<typeof useSuggestionList>

/** To be called after a title was changed by the program: the field shows its new text in the same turn. */
export function placeCaret(field: HTMLInputElement | null, caret: number): void {
  queueMicrotask(() => {
    field?.focus()
    field?.setSelectionRange(caret, caret)
  })
}
