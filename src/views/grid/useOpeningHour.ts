import { useEffect, useState } from 'react'
import { useAppContext } from '../../core'

/** Who goes on sooner has not come for this date. */
const restMs = 100

/** A timeline opens at an hour of its day. Every press on "Today" makes a new date, and leads back to now. */
export function useOpeningHour() {
  const { selectedDate, openTimeline } = useAppContext()
  const [memory] = useState({ isNew: true, isStepping: false, isKeyHeld: false })
  useEffect(() => {
    const listening = new AbortController()
    const noteKey = ({ repeat }: KeyboardEvent) => {
      memory.isKeyHeld = repeat
    }
    for (const type of ['keydown', 'keyup'] as const)
      window.addEventListener(type, noteKey, { capture: true, signal: listening.signal })
    return () => listening.abort()
  }, [memory])

  useEffect(() => {
    const { isNew } = memory
    // Who passes by today finds the hours where they were. The second step of a held key comes late.
    const isPassing = !isNew && (memory.isStepping || memory.isKeyHeld)
    if (!isPassing) openTimeline(isNew)
    memory.isNew = false
    memory.isStepping = true
    const timer = setTimeout(() => {
      memory.isStepping = false
      if (isPassing) openTimeline(false)
    }, restMs)
    return () => clearTimeout(timer)
  }, [selectedDate, openTimeline, memory])
}
