import { type RefObject, useEffect, useState } from 'react'
import { useCommands } from '../../core'
import { isLeftAlone } from '../../ui/heldPress'
import { scrollPace } from '../../ui/scrollPace'
import { isGestureActive } from '../../views'

interface JumpToNowInput {
  scrollRef: RefObject<HTMLElement | null>
  /** What sticks to the top of the scroller. */
  headerRef: RefObject<HTMLElement | null>
  enabled: boolean
  /** Pixels from below the header to the present minute. */
  nowOffset: number
  /** Where "now" is at home. */
  homeTop: number
}

const [settleMs, smoothScrollMs, halfHourMs] = [200, 600, 30 * 60_000]

const msToHalfHour = (now: Date) =>
  halfHourMs - ((now.getMinutes() % 30) * 60 + now.getSeconds()) * 1000 - now.getMilliseconds()

/** Tells when the present minute is out of sight, leads back there, and follows it by half hours. */
export function useJumpToNow({ scrollRef, headerRef, enabled, nowOffset, homeTop }: JumpToNowInput) {
  const [isAway, setAway] = useState(false)
  const [memory] = useState(() => ({ ownScrollUntil: 0 }))
  const { check, refocus } = useCommands({
    check() {
      const scroller = scrollRef.current
      if (!scroller || Date.now() < memory.ownScrollUntil) return
      const visible = scroller.clientHeight - (headerRef.current?.offsetHeight ?? 0)
      setAway(nowOffset < scroller.scrollTop || nowOffset > scroller.scrollTop + visible)
    },
    refocus() {
      memory.ownScrollUntil = Date.now() + smoothScrollMs
      setAway(false)
      scrollRef.current?.scrollTo({ top: homeTop, behavior: scrollPace() })
    },
  })

  useEffect(() => {
    if (enabled) check()
  }, [enabled, nowOffset, check])

  useEffect(() => {
    const scroller = scrollRef.current
    if (!enabled || !scroller) return
    const listening = new AbortController()
    let frame = 0
    const checkSoon = () => {
      cancelAnimationFrame(frame)
      frame = requestAnimationFrame(check)
    }
    scroller.addEventListener('scroll', checkSoon, { passive: true, signal: listening.signal })
    const first = setTimeout(check, settleMs)
    let timer: ReturnType<typeof setTimeout>
    const follow = () => {
      // A drag that is going on would write another time under a resting pointer.
      if (isLeftAlone() && !isGestureActive()) refocus()
      waitForHalfHour()
    }
    const waitForHalfHour = () => {
      timer = setTimeout(follow, msToHalfHour(new Date()))
    }
    waitForHalfHour()
    return () => {
      listening.abort()
      cancelAnimationFrame(frame)
      clearTimeout(first)
      clearTimeout(timer)
    }
  }, [enabled, scrollRef, check, refocus])

  return { scrolledAway: enabled && isAway, refocus }
}
