import { type PlayUISound, useCommands, useSharedState, useWatchableState } from '../../core'

/** Whether the search is open, and what it looks for: the query stays when it closes. */
export function useSpotlight({ playUISound }: { playUISound: PlayUISound }) {
  const [showSpotlight, setShowSpotlight] = useSharedState(false)
  const [spotlightQuery, setSpotlightQuery] = useWatchableState('')
  const { toggleSpotlight } = useCommands({
    /** By key: a search that opens begins anew. */
    toggleSpotlight() {
      const isOpening = !setShowSpotlight.now()
      setShowSpotlight(isOpening)
      if (!isOpening) return
      setSpotlightQuery('')
      playUISound('spotlight')
    },
  })
  return { showSpotlight, setShowSpotlight, spotlightQuery, setSpotlightQuery, toggleSpotlight }
}
