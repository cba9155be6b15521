/*
 * Draws the head of a time frame as one button: its label, its hours, the number of tasks that
 * start in it and the free minutes that are left. Both figures are worked out anew at each render
 * from what the app context returns. A click or a context menu opens the menu of the frame.
 */
import { Frame } from 'lucide-react'
import type { MouseEvent } from 'react'
import { useAppContext, useFeatureContext } from '../../core'
import type { FrameInstance } from '../../lib/busyTime'
import { timeToMinutes } from '../../lib/civilDate'
import { formatDuration } from '../../lib/durationText'
import { useTranslation } from '../../ui/useTranslation'
import { frameTones } from '../../views'

/** Where a time frame begins: how much is planned in it, and what is left. */
export function FrameCard({ frame, isPast }: { frame: FrameInstance; isPast: boolean }) {
  const { t } = useTranslation()
  const { darkMode, formatTime, getTasksForDate, computeAvailableSlots } = useAppContext()
  const { openFrameMenu } = useFeatureContext()
  const [start, end] = [timeToMinutes(frame.start), timeToMinutes(frame.end)]
  // The start of a task decides, not its length. In a frame from 9:00 to 11:00, a task at 10:45
  // counts even if it runs over, and one at 11:00 doesn't, so two frames that touch don't both
  // count it.
  const count = getTasksForDate(frame.date).filter(task => {
    const minute = timeToMinutes(task.startTime)
    return !task.isAllDay && !task.isExample && start <= minute && minute < end
  }).length
  // Slots of 30 and 45 minutes give 75; without a slot the sum stays 0.
  const available = computeAvailableSlots(frame).reduce((sum, slot) => sum + slot.minutes, 0)
  const { edge, fill } = frameTones(frame.color, darkMode)
  function openMenu(event: MouseEvent) {
    // By keys there is no pointer.
    const { left, bottom } = event.currentTarget.getBoundingClientRect()
    // A click made by Enter or Space has a detail of 0. The type is tested too, because a context
    // menu event can have 0 with a real pointer, whose place must be kept.
    const isByKey = event.type === 'click' && event.detail === 0
    openFrameMenu(isByKey ? { clientX: left, clientY: bottom } : event, frame)
  }
  return (
    <button
      type="button"
      aria-haspopup="dialog"
      onClick={openMenu}
      onContextMenu={openMenu}
      className={`block w-full text-left rounded-sm border border-l-4 px-3 py-1 text-sm ${isPast ? 'opacity-50' : ''}`}
      style={{ borderColor: edge, backgroundColor: fill }}
    >
      <span className="flex flex-wrap justify-between gap-x-2">
        <span className="truncate font-semibold">
          <Frame size={14} className="mr-1.5 inline align-[-0.125em]" />
          {frame.label}
        </span>
        <span className="text-soft">
          {formatTime(frame.start)} – {formatTime(frame.end)}
        </span>
      </span>
      <span className="block text-soft">
        {t('mobileList.frameSummary', { count, available: formatDuration(available, t) })}
      </span>
    </button>
  )
}
