import { useEffect, useState } from 'react'
import { useCommands } from '../../core'
import { phoneBridge } from '../../platform/bridges'
import type { FocusSession } from '../calmRecords'
import { useCalm } from '../useCalm'
import { notSavedText, useStoredState } from '../useStoredState'
import { endBlock, minuteMs } from './focusBlock'

/**
 * One block of focused work. It is stored and follows the clock of the device, so that it runs on while the page is
 * hidden, closed or shows something else.
 */
export function useFocusTimer() {
  const { showShellToast } = useCalm()
  const [session, setSession] = useStoredState('hush-focus-session', null)
  const [now, setNow] = useState(Date.now)

  const { start, finish } = useCommands({
    start(minutes: number) {
      const startsAt = Date.now()
      const block = { id: crypto.randomUUID(), minutes, startsAt, endsAt: startsAt + minutes * minuteMs }
      setNow(startsAt)
      if (!setSession(block)) return showShellToast(notSavedText)
      try {
        phoneBridge()?.scheduleReminder?.(block.id, 'HUSH Duzaruz', '这一段专注完成了，休息一下吧。', block.endsAt)
      } catch {
        showShellToast('计时已开始，系统提醒暂时不可用。')
      }
    },
    finish(block: FocusSession) {
      const minutes = endBlock(block, new Date())
      if (minutes !== 0) showShellToast(minutes ? `记录了 ${minutes} 分钟专注，休息一下吧。` : notSavedText)
    },
  })

  useEffect(() => {
    if (!session) return
    let isOver = false
    const tick = () => {
      setNow(Date.now())
      if (isOver || Date.now() < session.endsAt) return
      isOver = true
      finish(session)
    }
    tick()
    const timer = setInterval(tick, 1000)
    window.addEventListener('focus', tick)
    return () => {
      clearInterval(timer)
      window.removeEventListener('focus', tick)
    }
  }, [session, finish])

  return {
    /** Whole seconds; null while no block runs. */
    secondsLeft: session && Math.max(0, Math.ceil((session.endsAt - now) / 1000)),
    /** From 0 to 1. */
    progress: session ? (now - session.startsAt) / (session.endsAt - session.startsAt) : 0,
    start,
    end: () => session && finish(session),
  }
}
