import type { TaskPriority } from '../priorities'
import type { Repetition } from '../ruleChanges'
import { standsInTitle } from './storedTitle'

/** The fields of a task that its title can set, by plain words or by notations. */
export interface TitleFields {
  date?: string | null
  startTime?: string | null
  isAllDay?: boolean
  duration?: number
  recurrence?: Repetition | null
  deadline?: string | null
  priority?: TaskPriority
}

/** A notation that has set fields, such as "@friday". */
export interface UsedFragment {
  text: string
  fields: TitleFields
}

/** The day that a title names: its words go on meaning it when they are read again on a later date. */
export interface MeantDay {
  title: string
  day: string
  /** What the words say by now. */
  read?: string | null | undefined
}

/** What a title has set in its task since the edit began. */
export interface TitleMemory {
  fragments: UsedFragment[]
  day?: MeantDay | undefined
  /** Of each field that the title names: its value before, the value that the title gave it, and the title. */
  fields: { [Name in keyof TitleFields]?: { before: unknown; written: unknown; title: string } }
}

export const emptyMemory: TitleMemory = { fragments: [], fields: {} }

const fieldNames: (keyof TitleFields)[] = [
  'date',
  'startTime',
  'isAllDay',
  'duration',
  'recurrence',
  'deadline',
  'priority',
]

/** In place of what a title has written: no value equals it, so none is taken back. */
const byHand = 'by hand'

export const isSame = (one: unknown, other: unknown) => JSON.stringify(one ?? null) === JSON.stringify(other ?? null)

/** The notations that still stand in the title, and last the one that has just been typed. */
export function standingFragments(earlier: UsedFragment[], title: string, used: UsedFragment | null): UsedFragment[] {
  const standing = earlier.filter(({ text }) => text !== used?.text && standsInTitle(title, text))
  return used ? [...standing, used] : standing
}

export const fieldsOfFragments = (fragments: UsedFragment[]): TitleFields =>
  Object.assign({}, ...fragments.map(fragment => fragment.fields))

/** The fields that hold what the title has set. */
export const setByTitle = (task: TitleFields, { fields }: TitleMemory): ReadonlySet<string> =>
  new Set(fieldNames.filter(name => fields[name] && isSame(task[name], fields[name].written)))

/** "Tomorrow" is still the same day in "tomorrow morning", but not when it has been typed anew. */
function meantDay(known: MeantDay | undefined, title: string, read: MeantDay['read'], isNew: boolean) {
  if (known && (known.title === title || (read && read === known.read && !isNew))) return { ...known, title, read }
  return read ? { title, day: read, read } : undefined
}

/**
 * What changes in a task for it to agree with its title: `words` is what plain words say, and notations come before them.
 * A field that the title no longer names gets its earlier value back. What was set by hand since the title named it
 * stays, unless a new notation (`used`) has just been typed for it.
 */
export function followTitle(
  task: TitleFields,
  memory: TitleMemory,
  title: string,
  used: UsedFragment | null,
  words: TitleFields,
): { changes: TitleFields; memory: TitleMemory } {
  const isNew = used && !memory.fragments.some(fragment => isSame(fragment, used))
  const latest = isNew ? used.fields : {}
  const fragments = standingFragments(memory.fragments, title, used)
  const said = { ...words, ...fieldsOfFragments(fragments) }
  const dayField = said.date ? 'date' : 'deadline'
  const day = meantDay(memory.day, title, said[dayField], Boolean(latest[dayField]))
  if (day?.read) said[dayField] = day.day

  const changes: Record<string, unknown> = {}
  const fields: TitleMemory['fields'] = {}
  for (const name of fieldNames) {
    const value = task[name]
    const known = memory.fields[name]
    const isUntouched = known && isSame(value, known.written)
    let next: unknown = value
    if (said[name] === undefined) {
      if (isUntouched) next = known.before
      // "At 5pm 2" may be two hours, until it is "at 5pm 2 cakes".
      else if (known && title.includes(known.title)) fields[name] = { ...known, written: byHand }
    } else if (known && !isUntouched && latest[name] === undefined) {
      fields[name] = { ...known, title }
    } else {
      fields[name] = { before: isUntouched ? known.before : value, written: said[name], title }
      next = said[name]
    }
    if (!isSame(next, value)) changes[name] = next
  }
  return { changes, memory: { fragments, day, fields } }
}
