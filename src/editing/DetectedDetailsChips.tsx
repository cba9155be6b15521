/*
 * Shows each detail recognised in a task title as a button and reports a pressed one through
 * onDismiss; the list itself belongs to the caller. Chips are keyed by type and start, so two of
 * one type stay apart as long as they start at different places.
 */
import { CalendarDays, Clock, Hourglass, Repeat, Tag, X } from 'lucide-react'
import { memo } from 'react'
import type { TitleChip } from '../tasks'
import { useTranslation } from '../ui/useTranslation'

interface DetectedDetailsChipsProps {
  chips: TitleChip[]
  onDismiss(chip: TitleChip): void
}

/**
 * `satisfies` makes a new chip type without an icon a type error, while the keys keep their exact
 * component types.
 */
const icons = {
  date: CalendarDays,
  time: Clock,
  timerange: Clock,
  recurrence: Repeat,
  until: Repeat,
  duration: Hourglass,
  tag: Tag,
} as const satisfies Record<TitleChip['type'], unknown>

/** What was understood of a title. A press takes it back. */
export const DetectedDetailsChips = memo(function DetectedDetailsChips({
  chips,
  onDismiss,
}: DetectedDetailsChipsProps) {
  const { t } = useTranslation()
  // Without chips there is no empty group for a screen reader to announce.
  if (!chips.length) return null
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset is for fields
    <div role="group" aria-label={t('suggestions.detectedDetails')} className="flex flex-wrap gap-1.5">
      {chips.map(chip => {
        const Icon = icons[chip.type]
        // A date with inboxDate set is worded as a deadline; other chips show their display text
        // as it is.
        const label = chip.inboxDate ? t('task.deadlineWithDate', { date: chip.display }) : chip.display
        // As the accessible name this replaces the visible label, so it has to contain that label.
        const hint = t('suggestions.removeChip', { label })
        return (
          <button
            key={`${chip.type} ${chip.start}`}
            type="button"
            title={hint}
            aria-label={hint}
            // The title keeps the focus.
            onMouseDown={event => event.preventDefault()}
            onClick={() => onDismiss(chip)}
            className="flex items-center gap-1.5 rounded-full bg-accent-well px-2.5 py-0.5 text-sm text-accent hover:text-accent-strong pointer-coarse:min-h-touch"
          >
            <Icon size={14} />
            {label}
            <X size={12} />
          </button>
        )
      })}
    </div>
  )
})
