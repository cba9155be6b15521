import { useCallback, useEffect, useState } from 'react'
import { useAppContext } from '../../core'

const toastMs = 4200

/** The calm layout's short messages: one at a time, each for its full while. */
export function useCalmToast() {
  const { setUndoToast } = useAppContext()
  // A record, so that the same words shown again stay for their own time.
  const [toast, setToast] = useState<{ text: string } | null>(null)
  useEffect(() => {
    if (!toast) return
    // The next one may have been set, but not drawn yet.
    const timer = setTimeout(() => setToast(latest => (latest === toast ? null : latest)), toastMs)
    return () => clearTimeout(timer)
  }, [toast])
  /** With `undoes` it offers to take the newest step back, in place of the notice that the application has for it. */
  const showShellToast = useCallback(
    (text: string, undoes = false) => {
      setToast(undoes ? null : { text })
      if (undoes) setUndoToast({ message: text, actionable: true })
    },
    [setUndoToast],
  )
  return { toast, showShellToast }
}
