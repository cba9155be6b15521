import { useAppContext } from '../../core'
import { useDragState } from '../drag/dragStore'
import { RefocusTimelineButton } from '../grid/RefocusTimelineButton'

/** There as long as the present hour is out of sight. */
export function BackToNow() {
  const { timelineScrolledAway, scrollToCurrentHour, effectiveViewMode } = useAppContext()
  const { tabletListView, tabletRuzaView, isMobile, mobileViewMode, expandedNotesTaskId } = useAppContext()
  const showsGrid =
    effectiveViewMode === 'multi' && (isMobile ? mobileViewMode === 'grid' : !tabletListView && !tabletRuzaView)
  const isDragging = useDragState(state => state.draggedTask !== null || state.mobileDragTaskIdState !== null)
  // Open notes may lie where the button stands, and what is dragged may land there.
  if (!timelineScrolledAway || !showsGrid || expandedNotesTaskId !== null || isDragging) return null
  return <RefocusTimelineButton isMobile={isMobile} onRefocus={() => scrollToCurrentHour(true)} />
}
