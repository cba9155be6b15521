import { useRef, useState } from 'react'
import { changedFields, earlierFields } from '../lib/changedFields'
import { readSession, sessionKeys, writeSession } from '../platform/sessionStore'
import { useBeforeGone } from '../ui/useBeforeGone'
import { useTypingPause } from '../ui/useTypingPause'
import { useUnsentKey } from './useUnsentText'

// Somebody writes "two boxes" into the empty notes of the task "a", and Back closes the form. The window's session then
// has these keys, each after "hush-unsent:guest:form:":
//
//   task:a             {"notes":"two boxes"}
//   task:a:former      {"notes":""}
//   task:a:standing    ["2026-03-11","",30,""], only with `PassingFields`
//
// For a new task, they begin with `task:new`, or with `task:new:"Milk"` if its form began with that title.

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
  /** The field with which the form of a new record may begin. What is typed beside its words waits under them. */
  beginsWith?: string
}

function readKept(place: string, passing?: PassingFields) {
  const changes = changesIn(readSession(place))
  const outdated = passing?.outdated(changes, readSession(`${place}:standing`) ?? '') ?? []
  return { changes: without(changes, outdated), former: without(changesIn(readSession(`${place}:former`)), outdated) }
}

function writeKept(place: string, changes: object, former: object, passing?: PassingFields) {
  const isKept = Object.keys(changes).length > 0
  writeSession(place, isKept ? textOf(changes) : null)
  writeSession(`${place}:former`, isKept ? textOf(former) : null)
  if (passing) writeSession(`${place}:standing`, isKept ? passing.standing : null)
}

function moveKept(from: string, to: string, before: PassingFields, after: PassingFields, begun = {}) {
  const { changes, former } = readKept(from, before)
  writeKept(from, {}, {}, before)
  writeKept(to, { ...begun, ...changes }, former, after)
}

/** In quotes, no words can be taken for another part of a key. */
const placeUnder = (key: string, words: unknown) => (words ? `${key}:${JSON.stringify(words)}` : key)

/** A form that begins empty takes up what waits under any words. The form that begins with these gets it back. */
function takeUpWaiting(key: string, words: unknown, passing: PassingFields) {
  const { beginsWith: field } = passing
  const place = placeUnder(key, words)
  if (!field || readSession(place) !== null) return
  if (words) {
    const taken: Record<string, unknown> = { ...changesIn(readSession(key)) }
    if (taken[field] === words) moveKept(key, place, passing, passing)
    return
  }
  const waiting = sessionKeys().find(place => place.startsWith(`${key}:"`) && place.endsWith('"'))
  if (waiting) moveKept(waiting, key, passing, passing, { [field]: JSON.parse(waiting.slice(key.length + 1)) })
}

/** For a record that was made of such words alone: what waits under them goes to the record's own form. */
export function useKeptHandover(name: string) {
  const key = useUnsentKey(`form:${name}`)
  return (words: string, passing: PassingFields, id: string | number, own: PassingFields) => {
    takeUpWaiting(`${key}:new`, words, passing)
    moveKept(placeUnder(`${key}:new`, words), `${key}:${id}`, passing, own)
  }
}

/**
 * The fields of a form. What was changed in them is there again when a slip or a reload has closed it, until it is saved
 * or called off.
 */
export function useKeptForm<Fields extends object>(name: string, makeFields: () => Fields, passing?: PassingFields) {
  const key = useUnsentKey(`form:${name}`)
  const [opened] = useState(makeFields)
  const words = passing?.beginsWith && opened[passing.beginsWith as keyof Fields]
  const place = placeUnder(key, words)
  const [earlier] = useState(() => {
    if (passing) takeUpWaiting(key, words, passing)
    return readKept(place, passing)
  })
  // The record may have got the same meanwhile.
  const [left, setLeft] = useState(() => changedFields<Partial<Fields>>(opened, earlier.changes))
  const [begunWith, setBegunWith] = useState<Fields>({ ...opened, ...earlier.former })
  const [form, setForm] = useState<Fields>({ ...opened, ...left })
  const changes = changedFields(opened, form)
  const isOver = useRef(false)
  const calledOff = useRef<readonly string[]>([])
  function keep() {
    const kept = without(changes, calledOff.current)
    writeKept(place, isOver.current ? {} : kept, earlierFields(begunWith, kept), passing)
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
