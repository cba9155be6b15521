import type { Project } from '../../goals'
import { canonicalJson } from '../../lib/canonicalJson'
import { recordStamp } from '../../lib/mergeStamp'
import { type DailyNotes, dailyNoteText, type RecurringTask, type Task } from '../../tasks'
import type { SyncData } from '../merge/syncData'
import { tombstoneKeys } from '../merge/tombstones'
import { alike } from './deeds.fixture'

// What was done on all devices together, and so what each has to hold once they have met: of everything the latest state, and
// every word that nobody has deleted.

interface Fact {
  stamp: string
  state: string
}

const gone = 'gone'
const titledLists = ['tasks', 'unscheduledTasks', 'recycleBin', 'recurringTasks', 'goals', 'projects'] as const
const lists = [...titledLists, 'gtdFrames', 'habits'] as const
type Entries<T = string> = Record<string, T>

/** By name, all that has a stamp of its own. */
export function factsOf(data: SyncData): Map<string, Fact> {
  const facts = new Map<string, Fact>()
  const note = (name: string, stamp: unknown, state: unknown) =>
    facts.set(name, { stamp: String(stamp ?? ''), state: canonicalJson(state) })
  for (const list of lists) {
    for (const record of data[list] as (RecurringTask &
      Pick<Project, 'hyperzelvo' | 'goalId' | 'updatedAt' | 'description'>)[]) {
      const {
        completedDates,
        completedDatesTimestamps,
        lastAutoSync,
        hyperzelvo,
        exceptions = hyperzelvo?.scheduledTimeOverrides,
        exceptionStamps,
        recurrence = hyperzelvo?.scheduledTime,
        ruleChangedAt,
        // Gone with the goal, if need be.
        goalId,
        lastModified,
        updatedAt,
        // The words of all copies are joined.
        notes,
        description,
        subtasks,
        madeOf,
        title,
        completed = false,
        transitionId,
        ...fields
      } = record
      // Made by each for itself, and changed on any: whose change counts is up to the merge.
      if (record.id === alike) continue
      note(String(record.id), recordStamp(record), { list, ...fields })
      for (const [date, at] of Object.entries(completedDatesTimestamps ?? {}))
        note(`${record.id} ${date}`, at, completedDates?.includes(date))
      if (ruleChangedAt) note(`${record.id} rule`, ruleChangedAt, recurrence)
      for (const [date, at] of Object.entries(exceptionStamps ?? {}))
        note(`${record.id} own-${date}`, at, exceptions?.[date] ?? null)
    }
  }
  for (const key of tombstoneKeys)
    for (const [id, at] of Object.entries((data[key] ?? {}) as Entries))
      if (!facts.has(id)) facts.set(id, { stamp: at, state: gone })
  for (const [cell, at] of Object.entries(data.habitLogTimestamps as Entries)) {
    const [date = '', id = ''] = cell.split(':')
    note(cell, at, (data.habitLogs as Entries<Entries<number>>)[date]?.[id])
  }
  for (const [uid, at] of Object.entries(data.completedTaskUidTimestamps as Entries))
    note(uid, at, (data.completedTaskUids as string[]).includes(uid))
  for (const key of ['habitsEnabled', 'syncUrl'])
    if (data[`${key}UpdatedAt`]) note(key, data[`${key}UpdatedAt`], data[key])
  return facts
}

const seriesIn = (data: SyncData) => data.recurringTasks as RecurringTask[]

/** The records in which each word stands; none for a day's note. */
function wordsOf(data: SyncData): Map<string, Set<string>> {
  const words = new Map<string, Set<string>>()
  const add = (text: string, ...ids: string[]) => {
    for (const word of text.match(/\S+/g) ?? []) words.set(word, new Set([...(words.get(word) ?? []), ...ids]))
  }
  for (const note of Object.values(data.dailyNotes as DailyNotes)) add(dailyNoteText(note))
  for (const list of lists)
    for (const { id, notes, description, subtasks = [] } of data[list] as (Task & { description?: string })[])
      for (const text of [notes, description, ...subtasks.map(({ id }) => id)]) add(text ?? '', String(id))
  return words
}

/** By record, its title and its tick, each with the deed that has made it so. */
const writtenIn = (data: SyncData) =>
  new Map(
    titledLists.flatMap(list =>
      (data[list] as Task[]).flatMap(({ id, title, completed = false, transitionId = '' }) => [
        [`${id} title`, { value: canonicalJson(title), by: title }] as const,
        [`${id} tick`, { value: canonicalJson(completed), by: transitionId }] as const,
      ]),
    ),
  )

export class Ledger {
  /** By record, the titles and ticks that nobody has replaced, by the deeds that have made them. */
  private standing = new Map<string, Map<unknown, string>>()
  /** By record and instant, what it was. */
  private copies = new Map<string, string>()
  private twins = new Set<string>()
  private facts = new Map<string, Fact[]>()
  /** What somebody has deleted for good. */
  private deleted = new Set<string>()
  /** Tasks that somebody has made into series. */
  private repeated = new Set<string>()
  /** Series that somebody has made tasks again. */
  private undone = new Set<string>()
  private words = new Map<string, Set<string>>()
  private cleared = new Set<string>()

  /** The last ones, or those before an instant. There may be several at once. */
  private latest(name: string, end = '~'): Fact[] {
    const earlier = (this.facts.get(name) ?? []).filter(({ stamp }) => stamp < end)
    const last = earlier
      .map(({ stamp }) => stamp)
      .sort()
      .at(-1)
    return earlier.filter(({ stamp }) => stamp === last)
  }

  /** Records that were changed in two ways at the same instant: each device may keep its own. */
  hasTwins = (id: string | number) => this.twins.has(String(id))

  private noteCopies(data: SyncData): void {
    for (const list of titledLists) {
      for (const record of data[list] as Task[]) {
        const name = `${record.id} ${recordStamp(record)}`
        const { title, completed, transitionId } = record
        const copy = canonicalJson([title, completed, transitionId])
        if ((this.copies.get(name) ?? copy) !== copy) this.twins.add(String(record.id))
        this.copies.set(name, copy)
      }
    }
  }

  private add = (name: string, fact: Fact) => this.facts.set(name, [...(this.facts.get(name) ?? []), fact])

  note(before: SyncData, after: SyncData): void {
    const known = factsOf(before)
    const made = new Map(
      [...seriesIn(before), ...seriesIn(after)].map(({ id, madeOf }) => [String(id), madeOf?.id ?? '']),
    )
    for (const single of made.values()) this.repeated.add(single)
    for (const [name, fact] of factsOf(after)) {
      const { stamp, state } = known.get(name) ?? {}
      if (stamp === fact.stamp && state === fact.state) continue
      const hasSeries = seriesIn(after).some(({ madeOf }) => madeOf?.id === name)
      const single = made.get(name) ?? ''
      if (fact.state === gone && (after.tasks as Task[]).some(({ id }) => id === single)) this.undone.add(name)
      // What others have typed into the task that a series was goes with that.
      else if (fact.state === gone && !hasSeries) for (const id of [name, single]) this.deleted.add(id)
      this.add(name, fact)
    }
    this.noteCopies(after)
    const written = writtenIn(before)
    for (const { id, title, madeOf } of seriesIn(after)) {
      const [own, ofTask] = [`${id} title`, `${madeOf?.id} title`] as const
      // A series that keeps its task's title also has what others call the task meanwhile.
      if (!written.has(own) && written.get(ofTask)?.by === title)
        this.standing.set(own, this.standing.get(ofTask) ?? new Map())
    }
    for (const [name, { value, by }] of writtenIn(after)) {
      const replaced = written.get(name)
      if (replaced?.by === by) continue
      const standing = this.standing.get(name) ?? new Map()
      standing.delete(replaced?.by)
      this.standing.set(name, standing.set(by, value))
    }
    const [former, present] = [wordsOf(before), wordsOf(after)]
    for (const [word, ids] of present) this.words.set(word, new Set([...(this.words.get(word) ?? []), ...ids]))
    // A series that was undone has left a copy in the bin: who deletes a word there may be another one than who deletes it here.
    for (const [word, ids] of former) if ((present.get(word)?.size ?? -1) < ids.size) this.cleared.add(word)
  }

  /**
   * A copy with the words of several is a moment later than they are. With clocks that are wrong, somebody may change another
   * copy at that very moment.
   */
  noteJoined(data: SyncData): void {
    this.noteCopies(data)
    for (const [name, fact] of factsOf(data))
      if (this.latest(name, fact.stamp).some(({ state }) => state === fact.state)) this.add(name, fact)
  }

  /** The titles and ticks of a device that somebody has replaced. Where nobody is sure what all had in common, they are right. */
  replacedIn(data: SyncData): string[] {
    // A title that went with its record need not come back with that.
    const isOver = (id: string) => id === alike || [this.twins, this.deleted, this.undone].some(ids => ids.has(id))
    return [...writtenIn(data)].flatMap(([name, { value }]) => {
      const standing = [...(this.standing.get(name)?.values() ?? [])]
      const isRight = standing.includes(value) || isOver(name.split(' ')[0] ?? '')
      return isRight ? [] : [`${name}: ${value}, which somebody has replaced by ${standing}`]
    })
  }

  /**
   * What a device lacks or holds in error. Of what was changed in the same instant, either state is right. `mayReturn`:
   * deletions may be forgotten by now.
   */
  faultsOf(data: SyncData, mayReturn: boolean): string[] {
    const held = factsOf(data)
    const faults = [...this.facts.keys()].flatMap(name => {
      // What was ticked in a series goes with it, even if another copy of that was changed later.
      if (name.includes(' ') && this.deleted.has(name.split(' ')[0] ?? '')) return []
      // Another device may have made a series of the same task.
      if (this.undone.has(name.split(' ')[0] ?? '')) return []
      const state = held.get(name)?.state ?? gone
      if (state === gone && this.repeated.has(name)) return []
      const facts = this.latest(name)
      const isRight = (fact: Fact) => fact.state === state || (mayReturn && fact.state === gone)
      return facts.some(isRight) ? [] : [`${name}: ${state}, not ${facts.map(fact => fact.state)}`]
    })
    const twice = seriesIn(data).flatMap(({ madeOf }) =>
      madeOf && held.has(madeOf.id) && held.get(madeOf.id)?.state !== gone ? `beside its series: ${madeOf.id}` : [],
    )
    const words = wordsOf(data)
    const isGone = (ids: string[]) => ids.some(id => this.deleted.has(id)) || ids.every(id => this.undone.has(id))
    const lost = [...this.words].flatMap(([word, ids]) =>
      words.has(word) || this.cleared.has(word) || (ids.size > 0 && isGone([...ids])) ? [] : `lost: ${word}`,
    )
    return [...faults, ...twice, ...lost]
  }
}
