import { useAppContext } from '../../core'
import { RefocusTimelineButton } from '../grid/RefocusTimelineButton'

/** There as long as the present hour is out of sight. */
export function BackToNow() {
  const { timelineScrolledAway, scrollToCurrentHour, effectiveViewMode, tabletListView } = useAppContext()
  const { isMobile, mobileViewMode, expandedNotesTaskId } = useAppContext()
  const showsGrid = effectiveViewMode === 'multi' && (isMobile ? mobileViewMode === 'grid' : !tabletListView)
  // Open notes may lie where the button stands.
  if (!timelineScrolledAway || !showsGrid || expandedNotesTaskId !== null) return null
  return <RefocusTimelineButton isMobile={isMobile} onRefocus={() => scrollToCurrentHour(true)} />
}
