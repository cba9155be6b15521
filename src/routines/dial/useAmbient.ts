import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { keepScreenOn } from '../../platform/wakeLock'
import type { useFullScreen } from './useFullScreen'

/** The picture wanders, so that nothing burns into the screen. In pixels. */
const offsets = [
  [0, 0],
  [7, 4],
  [9, -3],
  [3, -8],
  [-5, -6],
  [-9, 0],
  [-6, 6],
  [1, 8],
] as const
const shiftMs = 60_000
/** The press that begins it must not end it. */
const guardMs = 1000

interface AmbientInput {
  startsOn: boolean
  screen: ReturnType<typeof useFullScreen>
  onEnter(): void
  /** The quiet picture began by itself over the planner: whoever ends it wants the planner back. */
  onLeave(): void
}

/** A quiet picture that any key or touch ends. */
export function useAmbient({ startsOn, screen, onEnter, onLeave }: AmbientInput) {
  const [isOn, setOn] = useState(false)
  const [shift, setShift] = useState(0)
  const memory = useRef({ begunAt: 0, madeFull: false })

  const enter = useEffectEvent(() => {
    if (isOn) return
    memory.current = { begunAt: Date.now(), madeFull: !screen.isFull }
    setOn(true)
    onEnter()
    if (!screen.isFull) screen.enter()
  })
  const leave = useEffectEvent(() => {
    if (Date.now() - memory.current.begunAt < guardMs) return
    setOn(false)
    setShift(0)
    if (memory.current.madeFull) screen.leave()
    onLeave()
  })

  useEffect(() => {
    if (startsOn) enter()
  }, [startsOn])

  useEffect(() => {
    if (!isOn) return
    const endScreen = keepScreenOn()
    const timer = setInterval(() => setShift(step => (step + 1) % offsets.length), shiftMs)
    const onKey = (event: KeyboardEvent) => {
      if (Date.now() - memory.current.begunAt < guardMs) return
      event.preventDefault()
      event.stopPropagation()
      leave()
    }
    window.addEventListener('keydown', onKey, true)
    return () => {
      endScreen()
      clearInterval(timer)
      window.removeEventListener('keydown', onKey, true)
    }
  }, [isOn])

  const [x, y] = offsets[shift] ?? offsets[0]
  return { isOn, offset: `${x}px ${y}px`, enter: () => enter(), leave: () => leave() }
}
