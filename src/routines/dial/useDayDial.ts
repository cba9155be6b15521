import { useEffect, useEffectEvent } from 'react'
import { isPageUsed, pageParameters, useSharedState } from '../../core'
import { isTrayWindow } from '../../platform/trayWindow'
import { topPanel } from '../../ui/escapeStack'
import { useDialSettings } from './useDialSettings'

const activities = ['pointermove', 'pointerdown', 'keydown', 'wheel', 'touchstart']
const lookMs = 30_000

/** Whether the dial is open; "ambient" when it came by itself over a planner that nobody uses. */
export function useDayDial() {
  const settings = useDialSettings()
  const [showDayDial, setShowDayDial] = useSharedState<boolean | 'ambient'>(pageParameters.dial)
  const { auto, fromDuzaruz, delayMin } = settings.dialAmbient
  const isWatching = auto && fromDuzaruz && !showDayDial && !isTrayWindow()

  const cover = useEffectEvent((idleMs: number) => {
    // A form that waits, or a session that runs, is idle, too.
    const isInUse = isPageUsed() || topPanel() !== undefined || document.visibilityState !== 'visible'
    if (idleMs >= delayMin * 60_000 && !isInUse) setShowDayDial('ambient')
  })
  useEffect(() => {
    if (!isWatching) return
    let last = Date.now()
    const note = () => {
      last = Date.now()
    }
    const timer = setInterval(() => cover(Date.now() - last), lookMs)
    for (const type of activities) window.addEventListener(type, note, { passive: true })
    return () => {
      clearInterval(timer)
      for (const type of activities) window.removeEventListener(type, note)
    }
  }, [isWatching])

  return { showDayDial, setShowDayDial, ...settings }
}
