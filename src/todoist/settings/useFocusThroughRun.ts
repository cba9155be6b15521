import { useLayoutEffect, useRef, useState } from 'react'

/**
 * A run locks the form, and what is locked loses the focus: at once or with the next frame, as the browser likes. It returns
 * to the same field or, when that is gone, to the first choice. To be set on the form.
 */
export function useFocusThroughRun(isLocked: boolean) {
  const form = useRef<HTMLElement>(null)
  const [last] = useState(() => ({ field: null as HTMLElement | null }))

  useLayoutEffect(() => {
    const leaving = new AbortController()
    const listen = (type: 'focusin' | 'focusout', remember: (field: HTMLElement) => void) =>
      form.current?.addEventListener(type, ({ target }) => remember(target as HTMLElement), { signal: leaving.signal })
    listen('focusin', field => {
      last.field = field
    })
    listen('focusout', field => {
      if (!field.matches(':disabled')) last.field = null
    })
    return () => leaving.abort()
  }, [last])

  useLayoutEffect(() => {
    if (isLocked || !last.field || document.activeElement !== document.body) return
    const heir = last.field.isConnected ? last.field : form.current?.querySelector('select')
    heir?.focus({ preventScroll: true })
  }, [isLocked, last])
  return form
}
