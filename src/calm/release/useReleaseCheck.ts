/*
 * Runs release checks under a time limit and keeps the last answer beside its message. The start
 * timer and window focus call the same `check` as the user, but silently. A ref holds when the
 * last check ended, which spaces out those on focus.
 */
import { useEffect, useMemo, useRef, useState } from 'react'
import { useCommands } from '../../core'
import { useRequest } from '../controls/useRequest'
import { checkReleaseFeed, type ReleaseCheck, readAppInfo, releaseFeedAddress } from './releaseFeed'

const timeoutMs = 12_000
const firstCheckMs = 8000
const restMs = 6 * 60 * 60_000

/** Asks the release feed: by itself in an installed build, else when the user wants to know. */
export function useReleaseCheck() {
  const [info] = useState(readAppInfo)
  const [result, setResult] = useState<ReleaseCheck | null>(null)
  const { busy, message, setMessage, request } = useRequest(timeoutMs, '更新检查超时，请稍后再试。')
  // Minus infinity lets a focus before the first finished check pass the rest test.
  const lastEnd = useRef(Number.NEGATIVE_INFINITY)

  const { check } = useCommands({
    async check(silent = false) {
      const answer = await request(signal => checkReleaseFeed(releaseFeedAddress(info), info, signal), silent)
      // Set before the answer is looked at, so a failed check also starts the six hours.
      lastEnd.current = Date.now()
      if (!answer) return
      setResult(answer)
      setMessage(answer.newer ? '发现新版本。' : '当前版本不低于发布源的最新版本。')
    },
  })

  useEffect(() => {
    if (info.platform === 'web') return
    // `setTimeout` hands the last argument to `check` as `silent`.
    const timer = setTimeout(check, firstCheckMs, true)
    const checkAfterRest = () => {
      if (Date.now() - lastEnd.current > restMs) check(true)
    }
    window.addEventListener('focus', checkAfterRest)
    return () => {
      clearTimeout(timer)
      window.removeEventListener('focus', checkAfterRest)
    }
  }, [info, check])

  return useMemo(() => ({ info, busy, message, result, check }), [info, busy, message, result, check])
}
