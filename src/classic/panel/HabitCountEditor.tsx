/*
 * A small popover at a habit's ring that changes today's count by one, by typing or back to zero.
 * The count shown is read afresh at each draw, while the typed field works from a snapshot taken
 * when it opened. Leaving the field is what saves it; the snapshot decides whether there is
 * anything to save and for which day.
 */
import { Minus, Plus } from 'lucide-react'
import { useState } from 'react'
import { useFeatureContext } from '../../core'
import { toDateKey } from '../../lib/civilDate'
import type { Habit } from '../../routines'
import { Button } from '../../ui/Button'
import { IconButton } from '../../ui/IconButton'
import { useTranslation } from '../../ui/useTranslation'
import { useClassic } from '../classicForm'
import { Popover } from '../Popover'

interface HabitCountEditorProps {
  habit: Habit
  /**
   * The ring that was pressed, which the popover is placed against.
   */
  anchor: Element
  onClose(): void
}

/** Corrects how often a habit counts today. */
export function HabitCountEditor({ habit, anchor, onClose }: HabitCountEditorProps) {
  const { t } = useTranslation()
  const { getTodayHabitCount } = useFeatureContext()
  const { actions } = useClassic()
  /** The count that was there when its field opened, and its day; null while there is none. */
  const [opened, setOpened] = useState<{ count: number; date: string } | null>(null)
  const { id, name } = habit
  // Follows the context, so a count made elsewhere shows here while the popover is open. The open
  // field doesn't follow: it keeps what is being typed.
  const count = getTodayHabitCount(id)
  // Stops at zero: minus on a count of 0 writes 0 again rather than -1. Adding doesn't come
  // through here but uses the action that counts one, so it doesn't depend on the number drawn.
  const setCount = (next: number) => actions.setHabitCount(id, Math.max(0, next))
  return (
    <Popover anchor={anchor} align="center" label={name} className="min-w-44 p-2 text-center" onClose={onClose}>
      <p className="px-2 font-medium">{name}</p>
      <div className="flex items-center justify-center">
        <IconButton label={t('dial.habitRemove')} onClick={() => setCount(count - 1)}>
          <Minus size={18} />
        </IconButton>
        {opened !== null ? (
          <input
            type="number"
            inputMode="numeric"
            min={0}
            aria-label={name}
            defaultValue={opened.count}
            // biome-ignore lint/a11y/noAutofocus: a press on the count opened it
            autoFocus
            onFocus={event => event.target.select()}
            onBlur={event => {
              // An emptied field parses to NaN and becomes 0, so clearing it and leaving resets
              // the count. Opened at 4 and left at 4, nothing is written, even if the count has
              // since become 6; changed to 5, it writes 5 for the day on which the field was
              // opened.
              const typed = Number.parseInt(event.target.value, 10) || 0
              // Left as it was, it says nothing: by now others may have counted. A new day may have begun, too.
              if (typed !== opened.count) actions.setHabitCount(id, Math.max(0, typed), opened.date)
              // Puts the plain count back in place of the field, whether or not something was
              // saved. The next opening takes a new snapshot.
              setOpened(null)
            }}
            onKeyDown={event => {
              // Enter only takes the focus away, so that saving has a single path through the blur
              // handler and can't happen twice.
              if (event.key === 'Enter') event.currentTarget.blur()
            }}
            className="h-touch w-16 rounded-md border border-edge bg-surface text-center text-lg"
          />
        ) : (
          <button
            type="button"
            onClick={() => setOpened({ count, date: toDateKey(new Date()) })}
            className="h-touch min-w-16 rounded-md text-lg font-semibold tabular-nums hover:bg-well"
          >
            {count}
          </button>
        )}
        <IconButton label={t('dial.habitAdd')} onClick={() => actions.incrementHabit(id)}>
          <Plus size={18} />
        </IconButton>
      </div>
      <Button
        look="text"
        onClick={() => {
          setCount(0)
          onClose()
        }}
      >
        {t('common.reset')}
      </Button>
    </Popover>
  )
}
