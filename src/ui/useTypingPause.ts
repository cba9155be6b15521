import { useEffect, useEffectEvent } from 'react'

const pauseMs = 1000
/** A press may send what was typed. */
const signs = ['input', 'keyup', 'click'] as const

/** Runs a moment after somebody has typed or pressed something: a browser that crashes runs nothing any more. */
export function useTypingPause(keep: () => void) {
  const keepLatest = useEffectEvent(keep)
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined
    const begin = () => {
      timer ??= setTimeout(() => {
        timer = undefined
        keepLatest()
      }, pauseMs)
    }
    for (const sign of signs) document.addEventListener(sign, begin, true)
    return () => {
      clearTimeout(timer)
      for (const sign of signs) document.removeEventListener(sign, begin, true)
    }
  }, [])
}
