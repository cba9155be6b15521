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

const without = <T extends object>(fields: T, names: readonly string[]) =>
  Object.fromEntries(Object.entries(fields).filter(([name]) => !names.includes(name))) as T

/** For fields that hold only for a time. */
export interface PassingFields {
  /** Where the record stands now. It is kept beside what was changed. */
  standing: string
  /** Of what was changed when the record stood there, the names of what holds no more. */
  outdated(changes: object, standing: string): readonly string[]
}

/**
 * The fields of a form. What was changed in them is there again when a slip or a reload has closed it, until it is saved
 * or called off.
 */
export function useKeptForm<Fields extends object>(name: string, makeFields: () => Fields, passing?: PassingFields) {
  const key = useUnsentKey(`form:${name}`)
  const [opened] = useState(makeFields)
  const [outdated] = useState(
    () => passing?.outdated(changesIn(readSession(key)), readSession(`${key}:standing`) ?? '') ?? [],
  )
  const earlier = (place: string) => without(changesIn(readSession(place)), outdated)
  const [left, setLeft] = useState(() => earlier(key))
  const [begunWith, setBegunWith] = useState<Fields>(() => ({ ...opened, ...earlier(`${key}:former`) }))
  const [form, setForm] = useState<Fields>(() => ({ ...opened, ...left }))
  const changes = changedFields(opened, form)
  const isOver = useRef(false)
  const calledOff = useRef<readonly string[]>([])
  function keep() {
    const kept = without(changes, calledOff.current)
    const isKept = !isOver.current && Object.keys(kept).length > 0
    writeSession(key, isKept ? textOf(kept) : null)
    writeSession(`${key}:former`, isKept ? textOf(earlierFields(begunWith, kept)) : null)
    if (passing) writeSession(`${key}:standing`, isKept ? passing.standing : null)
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
    /** To be called before a no to these fields closes the form. */
    callOff(names: readonly string[]) {
      calledOff.current = names
    },
    /** To be called before the form is closed on purpose. */
    end() {
      isOver.current = true
    },
  }
}
