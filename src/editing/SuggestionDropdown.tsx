import { CalendarDays, Clock, Flag, Hash } from 'lucide-react'
import type { ReactNode } from 'react'

export interface ShownSuggestion {
  /** Chooses the icon: "tag", "date", "time", "deadline", "priority", "duration" or any other word. */
  type: string
  display: string
  /** A second line. */
  detail?: string
  icon?: ReactNode
}

interface SuggestionDropdownProps<Suggestion> {
  /** Of the list: the field names it in `aria-controls`, and the selected row by `suggestionId`. */
  id: string
  label: string
  suggestions: Suggestion[]
  selectedIndex: number
  onSelect(suggestion: Suggestion): void
  fullWidth?: boolean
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
export function SuggestionDropdown<Suggestion extends ShownSuggestion>({
  id,
  label,
  suggestions,
  selectedIndex,
  onSelect,
  fullWidth,
}: SuggestionDropdownProps<Suggestion>) {
  return (
    <div
      id={id}
      role="listbox"
      aria-label={label}
      tabIndex={-1}
      className={`absolute top-full left-0 z-10 mt-1 max-h-40 min-w-40 overflow-y-auto rounded-md border border-edge/60 bg-surface p-1 shadow-float ${fullWidth ? 'w-full' : 'max-w-full'}`}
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
}

interface RowProps {
  id: string
  suggestion: ShownSuggestion
  isSelected: boolean
  onChoose(): void
}

function Row({ id, suggestion: { type, display, detail, icon }, isSelected, onChoose }: RowProps) {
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
      {icon ?? <Icon size={16} className="shrink-0 text-soft" />}
      <span className="min-w-0">
        <span className="block truncate">{display}</span>
        {detail && <span className="block text-sm text-soft">{detail}</span>}
      </span>
    </div>
  )
}
