/*
 * Draws the completions under a field as a listbox that leaves the focus where it is.
 * SuggestionList works for offers of whatever type, as its caller supplies the key and the content
 * of a row; SuggestionDropdown is that list for the notations of a title. The selected index comes
 * from outside, and no state is kept here. A click runs from Row through onChoose to onSelect with
 * the suggestion itself, and the mouse press before it is cancelled, as it would otherwise blur
 * the field.
 */
import { CalendarDays, Clock, Flag, Hash, NotebookText } from 'lucide-react'
import { memo, type ReactNode } from 'react'
import type { Suggestion } from '../tasks'

interface ListProps<Offer> {
  /** Of the list: the field names it in `aria-controls`, and the selected row by `suggestionId`. */
  id: string
  label: string
  suggestions: Offer[]
  /** -1 for none. */
  selectedIndex: number
  onSelect(suggestion: Offer): void
}

interface SuggestionListProps<Offer> extends ListProps<Offer> {
  className?: string
  /**
   * Has to differ between the offers of one list, as React tells the rows apart by it.
   */
  keyOf(suggestion: Offer): string
  children(suggestion: Offer): ReactNode
}

/**
 * The rows and the field's aria-activedescendant both build their ids here, so that they agree:
 * list "r1" and index 2 give "r1-2".
 */
export const suggestionId = (listId: string, index: number) => `${listId}-${index}`

/** Hangs under a field and completes what is typed there. The field keeps the focus, and has the keys. */
export function SuggestionList<Offer>(props: SuggestionListProps<Offer>) {
  const { id, label, suggestions, selectedIndex, onSelect, className = '', keyOf, children } = props
  return (
    <div
      id={id}
      role="listbox"
      aria-label={label}
      tabIndex={-1}
      className={`absolute top-full left-0 z-10 mt-1 max-w-full min-w-40 overflow-y-auto rounded-md border border-edge/60 bg-surface p-1 shadow-float ${className}`}
      onMouseDown={event => event.preventDefault()}
    >
      {suggestions.map((suggestion, index) => (
        <Row
          key={keyOf(suggestion)}
          id={suggestionId(id, index)}
          isSelected={index === selectedIndex}
          onChoose={() => onSelect(suggestion)}
        >
          {children(suggestion)}
        </Row>
      ))}
    </div>
  )
}

const icons: Partial<Record<string, typeof Clock>> = {
  date: CalendarDays,
  deadline: CalendarDays,
  time: Clock,
  duration: Clock,
  priority: Flag,
  note: NotebookText,
}

/**
 * Type and display together make the key, so a date and a deadline with the same text remain two
 * rows.
 */
const notationKey = ({ type, display }: Suggestion) => `${type} ${display}`

/** The notations of a title. */
export const SuggestionDropdown = memo(function SuggestionDropdown(props: ListProps<Suggestion>) {
  return (
    <SuggestionList keyOf={notationKey} className="max-h-40" {...props}>
      {({ type, display }) => {
        // A type without an entry in the table gets the hash sign.
        const Icon = icons[type] ?? Hash
        return (
          <>
            <Icon size={16} className="shrink-0 text-soft" />
            <span className="truncate">{display}</span>
          </>
        )
      }}
    </SuggestionList>
  )
})

interface RowProps {
  id: string
  isSelected: boolean
  onChoose(): void
  children: ReactNode
}

function Row({ id, isSelected, onChoose, children }: RowProps) {
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: the field has the keys
    <div
      id={id}
      role="option"
      aria-selected={isSelected}
      tabIndex={-1}
      ref={row => {
        // This function is new with each drawing of the row, so React calls it again each time,
        // first with null for the old one. The selected row thus follows the arrow keys, and
        // "nearest" moves nothing if it is in sight already.
        if (isSelected) row?.scrollIntoView({ block: 'nearest' })
      }}
      onClick={event => {
        // Keeps the click from handlers further up, which would otherwise get it along with the
        // choice.
        event.stopPropagation()
        onChoose()
      }}
      className="flex cursor-pointer items-center gap-2 rounded-sm px-2 py-1 hover:bg-well aria-selected:bg-accent-well pointer-coarse:min-h-touch"
    >
      {children}
    </div>
  )
}
