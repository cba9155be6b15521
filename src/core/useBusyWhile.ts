import { useEffect } from 'react'
import { reportBusy } from './pageBusy'

/** Nothing may replace the page, be it midnight or another device, while it holds words that stand nowhere else. */
export function useBusyWhile(holdsInput: boolean, isKept = false) {
  useEffect(() => (holdsInput ? reportBusy(() => true, isKept) : undefined), [holdsInput, isKept])
}
