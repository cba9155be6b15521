/*
 * Opens a menu at the pressed point for one frame on one date. The context holds where it was
 * pressed, the date and the frame's id; two of the entries hand the frame found by these to
 * another dialog, and the third skips it for that day.
 */
import { useAppContext, useFeatureContext } from '../../core'
import { PointerMenu } from '../../ui/PointerMenu'
import { useTranslation } from '../../ui/useTranslation'

/** What can be done with a frame on the date where it was pressed. */
export function FrameMenu() {
  const { t } = useTranslation()
  const { frameContextMenu: menu, setFrameContextMenu, setFrameAdjustModal, skipFrameForDay } = useFeatureContext()
  const { getFrameInstancesForDate, setFrameScheduleModal } = useAppContext()
  // Looked up again at each render, so the menu disappears when the frame no longer stands on that
  // date.
  const frame = menu && getFrameInstancesForDate(menu.dateStr).find(({ frameId }) => frameId === menu.frameId)
  if (!menu || !frame) return null
  return (
    <PointerMenu
      label={frame.label}
      x={menu.x}
      y={menu.y}
      width={160}
      entries={[
        { label: t('frames.menuAdjustTime'), act: () => setFrameAdjustModal(frame) },
        { label: t('frames.menuSchedule'), act: () => setFrameScheduleModal(frame) },
        { label: t('frames.skipDay'), className: 'text-red', act: () => skipFrameForDay(frame.frameId, frame.date) },
      ]}
      onClose={() => setFrameContextMenu(null)}
    />
  )
}
