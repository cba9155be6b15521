import { useAppContext, useFeatureContext } from '../../core'
import { minutesToTime } from '../../lib/civilDate'
import { PointerMenu } from '../../ui/PointerMenu'

/** What can be done with an empty hour of a timeline. */
export function SlotMenu() {
  const { formatTime } = useAppContext()
  const { timelineContextMenu: menu, setTimelineContextMenu, setQuickAddFrameModal } = useFeatureContext()
  if (!menu) return null
  const { dateStr, timeMinutes: startMinutes } = menu
  const endMinutes = Math.min(startMinutes + 60, 1440)
  const label = `Add a Frame (${formatTime(minutesToTime(startMinutes))} – ${formatTime(minutesToTime(endMinutes))})`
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
