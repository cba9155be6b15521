/*
 * Shows a menu with a single entry where the pointer was on a timeline. Date and minute come from
 * timelineContextMenu; choosing the entry hands them on as a span to quickAddFrameModal, which
 * brings up the form for a frame of that day.
 */
import { useAppContext, useFeatureContext } from '../../core'
import { minutesToTime } from '../../lib/civilDate'
import { PointerMenu } from '../../ui/PointerMenu'
import { useTranslation } from '../../ui/useTranslation'

/** What can be done with an empty hour of a timeline. */
export function SlotMenu() {
  const { t } = useTranslation()
  const { formatTime } = useAppContext()
  const { timelineContextMenu: menu, setTimelineContextMenu, setQuickAddFrameModal } = useFeatureContext()
  if (!menu) return null
  const { dateStr, timeMinutes: startMinutes } = menu
  // An hour, but not beyond the end of the day: from 1410 (23:30) it ends at 1440, not at 1470.
  const endMinutes = Math.min(startMinutes + 60, 1440)
  const label = t('frames.addBetween', {
    start: formatTime(minutesToTime(startMinutes)),
    end: formatTime(minutesToTime(endMinutes)),
  })
  return (
    <PointerMenu
      label={label}
      x={menu.x}
      y={menu.y}
      width={300}
      entries={[{ label, act: () => setQuickAddFrameModal({ dateStr, startMinutes, endMinutes }) }]}
      onClose={() => setTimelineContextMenu(null)}
    />
  )
}
