import { useEffect } from 'react'
import { scrollPace } from '../../ui/scrollPace'
import type { SpaceScreen } from '../useSpaceScreen'

/** The page comes first. */
const settleMs = 350
const markedMs = 2400

/** On a phone no project stays chosen: the one that was asked for is brought into sight and marked for a moment. */
export function usePassingMark({ focusedProjectId, setFocusedProjectId }: SpaceScreen) {
  useEffect(() => {
    if (!focusedProjectId) return
    const scroll = setTimeout(() => {
      const card = document.querySelector(`[data-project-id="${CSS.escape(focusedProjectId)}"]`)
      card?.scrollIntoView({ behavior: scrollPace(), block: 'center' })
    }, settleMs)
    const end = setTimeout(() => setFocusedProjectId(null), markedMs)
    return () => {
      clearTimeout(scroll)
      clearTimeout(end)
    }
  }, [focusedProjectId, setFocusedProjectId])
}
