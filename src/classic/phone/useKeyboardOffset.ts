import { useEffect, useRef, useState } from 'react'
import { useAppContext } from '../../core'
import { isNativeShell } from '../../platform/bridges'
import { useKeyboardHeight } from '../../ui/useKeyboardHeight'

const settleMs = 50
const keyboardLeavesMs = 400

/** How far the tab bar has to rise to stand above a browser's keyboard. The phone shells shrink the page themselves. */
export function useKeyboardOffset(): number {
  const keyboardHeight = useKeyboardHeight()
  const isNoteOpen = Boolean(useAppContext().dailyNotesModalDate)
  const [offset, setOffset] = useState(0)
  const restsUntil = useRef(0)

  // The daily note takes its keyboard along: meanwhile the bar would hang in the middle of the screen.
  useEffect(() => {
    if (!isNoteOpen) return
    return () => {
      restsUntil.current = Date.now() + keyboardLeavesMs
      setOffset(0)
    }
  }, [isNoteOpen])

  useEffect(() => {
    if (offset === keyboardHeight || isNativeShell()) return
    const timer = setTimeout(() => setOffset(keyboardHeight), Math.max(settleMs, restsUntil.current - Date.now()))
    return () => clearTimeout(timer)
  }, [offset, keyboardHeight])
  return offset
}
