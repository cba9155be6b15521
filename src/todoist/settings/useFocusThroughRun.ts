import { useLayoutEffect, useRef, useState } from 'react'

/**
 * A run locks the form, and what is locked loses the focus. It returns to the same field or, when that is gone, to the
 * first choice. To be set on the form.
 */
export function useFocusThroughRun(isLocked: boolean) {
  const form = useRef<HTMLElement>(null)
  const [last] = useState(() => ({ field: null as HTMLElement | null }))
  useLayoutEffect(() => {
    const focused = document.activeElement as HTMLElement | null
    if (isLocked) last.field = form.current?.contains(focused) ? focused : null
    else if (last.field && focused === document.body) {
      const heir = last.field.isConnected ? last.field : form.current?.querySelector('select')
      heir?.focus({ preventScroll: true })
    }
  }, [isLocked, last])
  return form
}
