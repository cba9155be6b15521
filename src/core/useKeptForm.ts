import { useRef, useState } from 'react'
import { changedFields, earlierFields } from '../lib/changedFields'
import { readSession, writeSession } from '../platform/sessionStore'
import { useBeforeGone } from '../ui/useBeforeGone'
import { useTypingPause } from '../ui/useTypingPause'
import { useUnsentKey } from './useUnsentText'

/** A cleared field is undefined, which JSON can't say. */
const textOf = (changes: object) => JSON.stringify(changes, (_, value) => value ?? null)
const changesIn = (text: string | null): object =>
  Object.fromEntries(Object.entries(JSON.parse(text ?? '{}')).map(([name, value]) => [name, value ?? undefined]))

/**
 * The fields of a form. What was changed in them is there again when a slip or a reload has closed it, until it is saved
 * or called off.
 */
export function useKeptForm<Fields extends object>(name: string, makeFields: () => Fields) {
  const key = useUnsentKey(`form:${name}`)
  const [opened] = useState(makeFields)
  const [left, setLeft] = useState(() => changesIn(readSession(key)))
  const [begunWith, setBegunWith] = useState<Fields>(() => ({ ...opened, ...changesIn(readSession(`${key}:former`)) }))
  const [form, setForm] = useState<Fields>(() => ({ ...opened, ...left }))
  const changes = changedFields(opened, form)
  const isOver = useRef(false)
  function keep() {
    const isKept = !isOver.current && Object.keys(changes).length > 0
    writeSession(key, isKept ? textOf(changes) : null)
    writeSession(`${key}:former`, isKept ? textOf(earlierFields(begunWith, changes)) : null)
  }
  useBeforeGone(keep)
  useTypingPause(keep)
  return {
    form,
    changes,
    /** The fields as they were when they were changed, maybe at an earlier time: what is stored may be newer. */
    begunWith,
    /** The form opened with what was typed at an earlier time. */
    isLeftOver: Object.keys(left).length > 0,
    change: (fields: Partial<Fields>) => setForm(latest => ({ ...latest, ...fields })),
    /** Back to what the form is for. */
    drop() {
      setLeft({})
      setBegunWith(opened)
      setForm(opened)
    },
    /** To be called before the form is closed on purpose. */
    end() {
      isOver.current = true
    },
  }
}
