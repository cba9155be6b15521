import { createContext, useContext, useEffect, useEffectEvent, useState } from 'react'
import { readSession, writeSession } from '../platform/sessionStore'
import { useBeforeGone } from '../ui/useBeforeGone'
import { useTypingPause } from '../ui/useTypingPause'
import { followUnsentUser } from './unsentOfUser'
import { useBusyWhile } from './useBusyWhile'

/** Whose texts these are: the account's id. */
export const UnsentOwner = createContext('guest')

/** Where the window keeps what is typed into a form and not sent yet: each account has its own. */
export const useUnsentKey = (field: string) => `hush-unsent:${useContext(UnsentOwner)}:${field}`

/** The text of a field that is sent by a button. The window keeps it over a change of page and a reload. */
export function useUnsentText(field: string) {
  const key = useUnsentKey(field)
  const [text, setText] = useState(() => readSession(key) ?? '')
  useBusyWhile(text.trim() !== '', true)
  const keep = () => writeSession(key, text || null)
  useBeforeGone(keep)
  useTypingPause(keep)
  const keepLatest = useEffectEvent(keep)
  const readAnew = useEffectEvent(() => setText(readSession(key) ?? ''))
  useEffect(() => followUnsentUser({ keep: () => keepLatest(), read: () => readAnew() }), [])
  return [text, setText] as const
}
