import { useEffect, useState } from 'react'
import { isTextTarget } from '../../lib/textTarget'

const pauseMs = 3000

/**
 * Whether a dialog that nobody has asked for may open. It takes the focus, and whoever is typing would write the rest of
 * the sentence into it.
 */
export function useTypingPause(): boolean {
  const [isPaused, setPaused] = useState(() => !isTextTarget(document.activeElement))
  useEffect(() => {
    if (isPaused) return
    const wait = () => setTimeout(() => setPaused(true), pauseMs)
    let timer = wait()
    const waitAnew = () => {
      clearTimeout(timer)
      timer = wait()
    }
    document.addEventListener('input', waitAnew)
    return () => {
      clearTimeout(timer)
      document.removeEventListener('input', waitAnew)
    }
  }, [isPaused])
  return isPaused
}
