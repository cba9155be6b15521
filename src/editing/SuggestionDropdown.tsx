import { CalendarDays, Clock, Flag, Hash } from 'lucide-react'
import { memo } from 'react'
import type { Suggestion } from '../tasks'

interface SuggestionDropdownProps {
  /** Of the list: the field names it in `aria-controls`, and the selected row by `suggestionId`. */
  id: string
  label: string
  suggestions: Suggestion[]
  selectedIndex: number
  onSelect(suggestion: Suggestion): void
}

export const suggestionId = (listId: string, index: number) => `${listId}-${index}`

const icons: Partial<Record<string, typeof Clock>> = {
  date: CalendarDays,
  deadline: CalendarDays,
  time: Clock,
  duration: Clock,
  priority: Flag,
}

/** Hangs under a field and completes what is typed there. The field keeps the focus, and has the keys. */
export const SuggestionDropdown = memo(function SuggestionDropdown({
  id,
  label,
  suggestions,
  selectedIndex,
  onSelect,
}: SuggestionDropdownProps) {
  return (
    <div
      id={id}
      role="listbox"
      aria-label={label}
      tabIndex={-1}
      className="absolute top-full left-0 z-10 mt-1 max-h-40 max-w-full min-w-40 overflow-y-auto rounded-md border border-edge/60 bg-surface p-1 shadow-float"
      onMouseDown={event => event.preventDefault()}
    >
      {suggestions.map((suggestion, index) => (
        <Row
          key={`${suggestion.type} ${suggestion.display}`}
          id={suggestionId(id, index)}
          suggestion={suggestion}
          isSelected={index === selectedIndex}
          onChoose={() => onSelect(suggestion)}
        />
      ))}
    </div>
  )
})

interface RowProps {
  id: string
  suggestion: Suggestion
  isSelected: boolean
  onChoose(): void
}

function Row({ id, suggestion: { type, display }, isSelected, onChoose }: RowProps) {
  const Icon = icons[type] ?? Hash
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: the field has the keys
    <div
      id={id}
      role="option"
      aria-selected={isSelected}
      tabIndex={-1}
      ref={row => {
        if (isSelected) row?.scrollIntoView({ block: 'nearest' })
      }}
      onClick={event => {
        event.stopPropagation()
        onChoose()
      }}
      className="flex cursor-pointer items-center gap-2 rounded-sm px-2 py-1 hover:bg-well aria-selected:bg-accent-well pointer-coarse:min-h-touch"
    >
      <Icon size={16} className="shrink-0 text-soft" />
      <span className="truncate">{display}</span>
    </div>
  )
}
