/*
 * Starts a timer when several fingers touch the document and acts if they stay long enough. Moving
 * too far, lifting a finger or a cancelled touch stops the timer.
 */
import { useEffect, useEffectEvent } from 'react'

interface MultiFingerUndoInput {
  isMobile: boolean
  performUndo(): void
  performRedo(): void
}

const restMs = 300
const restDistance = 20

/** On phones, two fingers that rest on the screen undo, and three redo. */
export function useMultiFingerUndo({ isMobile, performUndo, performRedo }: MultiFingerUndoInput) {
  // An effect event calls the latest undo and redo without attaching the listeners anew.
  const act = useEffectEvent((fingers: number) => (fingers === 2 ? performUndo() : performRedo()))

  useEffect(() => {
    if (!isMobile) return
    let timer: ReturnType<typeof setTimeout> | undefined
    let begun: Pick<Touch, 'clientX' | 'clientY'>[] = []
    const cancel = () => clearTimeout(timer)
    const begin = ({ touches }: TouchEvent) => {
      // Each further finger restarts the wait: with a third one after 200 ms, redo comes at 500 ms
      // and undo not at all.
      cancel()
      // Copied: some browsers go on changing the same touches.
      begun = Array.from(touches, ({ clientX, clientY }) => ({ clientX, clientY }))
      if (begun.length > 1) timer = setTimeout(() => act(begun.length), restMs)
    }
    const move = ({ touches }: TouchEvent) => {
      const hasMoved = [...touches].some(({ clientX, clientY }, finger) => {
        const start = begun[finger]
        // Either axis counts by itself: 15 across and 15 down still rest.
        return start && Math.max(Math.abs(clientX - start.clientX), Math.abs(clientY - start.clientY)) > restDistance
      })
      if (hasMoved) cancel()
    }
    const passive = { passive: true }
    document.addEventListener('touchstart', begin, passive)
    document.addEventListener('touchmove', move, passive)
    document.addEventListener('touchend', cancel, passive)
    document.addEventListener('touchcancel', cancel, passive)
    return () => {
      // Otherwise a pending timer could act after unmounting.
      cancel()
      document.removeEventListener('touchstart', begin)
      document.removeEventListener('touchmove', move)
      document.removeEventListener('touchend', cancel)
      document.removeEventListener('touchcancel', cancel)
    }
  }, [isMobile])
}
