import { useCallback, useEffect, useState } from 'react'

const toastMs = 4200

/** The shell's short messages: one at a time, each for its full while. */
export function useShellToast() {
  // A record, so that the same words shown again stay for their own time.
  const [toast, setToast] = useState<{ text: string } | null>(null)
  useEffect(() => {
    if (!toast) return
    const timer = setTimeout(() => setToast(null), toastMs)
    return () => clearTimeout(timer)
  }, [toast])
  return { toast, showShellToast: useCallback((text: string) => setToast({ text }), []) }
}
