import { useEffect, useLayoutEffect, useState } from 'react'
import { pageParameters, type SharedSetter, useSharedState } from '../../core'
import { readText, removeText, writeText } from '../../platform/localStore'
import { isTrayWindow } from '../../platform/trayWindow'
import { type GettingStartedInput, useGettingStarted } from './useGettingStarted'

const dismissedKey = 'welcomeDismissed'

/** Known before the data are read: then the welcome is fetched with the first screens. */
export const isWelcomeLikely = () => readText(dismissedKey) === null

interface WelcomeInput extends GettingStartedInput {
  showWelcome: boolean
  setShowWelcome: SharedSetter<boolean>
}

/** Decides once, when the data are here, whether somebody new is to be welcomed. */
export function useWelcome(input: WelcomeInput) {
  const { dataLoaded, showWelcome, setShowWelcome } = input
  const gettingStarted = useGettingStarted(input)
  const { hasZeroRealTasks } = gettingStarted
  const [mobileWelcomeStep, setMobileWelcomeStep] = useSharedState(0)
  const [memory] = useState({ isDecided: false })
  const mayWelcome = pageParameters.layout === 'classic' && !isTrayWindow()

  // Before the first paint, which would else show the empty day for a moment.
  useLayoutEffect(() => {
    if (!dataLoaded || memory.isDecided || !mayWelcome) return
    memory.isDecided = true
    setShowWelcome(hasZeroRealTasks)
    if (hasZeroRealTasks) removeText(dismissedKey)
  }, [dataLoaded, hasZeroRealTasks, setShowWelcome, memory, mayWelcome])

  useEffect(() => {
    if (!dataLoaded || !mayWelcome || showWelcome || hasZeroRealTasks) return
    try {
      writeText(dismissedKey, 'true')
    } catch {
      // With a full store, the next start writes it.
    }
  }, [dataLoaded, mayWelcome, showWelcome, hasZeroRealTasks])

  return { ...gettingStarted, mobileWelcomeStep, setMobileWelcomeStep }
}
