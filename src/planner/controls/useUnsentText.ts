import { useState } from 'react'
import { useAccount } from '../../accounts'
import { readSession, writeSession } from '../../platform/sessionStore'
import { useBeforeGone } from '../../ui/useBeforeGone'
import { useBusyWhile } from './useBusyWhile'

/** The text of a field that is sent by a button. The window keeps it over a change of page and a reload. */
export function useUnsentText(field: string) {
  const key = `hush-unsent:${useAccount().session?.user.id ?? 'guest'}:${field}`
  const [text, setText] = useState(() => readSession(key) ?? '')
  useBusyWhile(text.trim() !== '')
  useBeforeGone(() => writeSession(key, text || null))
  return [text, setText] as const
}
