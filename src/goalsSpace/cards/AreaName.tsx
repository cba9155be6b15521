/*
 * Shows a goal's area as a coloured dot with its name, looked up by id among the current areas.
 */
import { useFeatureContext } from '../../core'
import type { Goal } from '../../goals'
import { defaultTaskColor } from '../../lib/taskColors'
import { useTranslation } from '../../ui/useTranslation'

/** The area of life that a goal belongs to; nothing without one. */
export function AreaName({ goal }: { goal: Goal }) {
  const { t } = useTranslation()
  const { areas } = useFeatureContext()
  const area = areas.find(({ id }) => id === goal.areaId)
  // Covers a goal without an area and one whose area is no longer in the list. An area without a
  // colour or name does show, with the default colour and "untitled" text.
  if (!area) return null
  return (
    <span className="flex min-w-0 items-center gap-1.5 text-soft">
      <span className={`size-2 shrink-0 rounded-full ${area.color || defaultTaskColor}`} />
      <span className="truncate">{area.name || t('goals.untitledArea')}</span>
    </span>
  )
}
