import type { Project } from '../../goals'
import { canonicalJson } from '../../lib/canonicalJson'
import { recordStamp } from '../../lib/mergeStamp'
import { type DailyNotes, dailyNoteText, type RecurringTask } from '../../tasks'
import type { SyncData } from '../merge/syncData'
import { tombstoneKeys } from '../merge/tombstones'
import { alike } from './deeds.fixture'

// What was done on all devices together, and so what each has to hold once they have met: of everything the latest state.

interface Fact {
  stamp: string
  state: string
}

const gone = 'gone'
const lists = [
  'tasks',
  'unscheduledTasks',
  'recycleBin',
  'recurringTasks',
  'goals',
  'projects',
  'gtdFrames',
  'habits',
] as const
type Entries<T = string> = Record<string, T>

function factsOf(data: SyncData): Map<string, Fact> {
  const facts = new Map<string, Fact>()
  const note = (name: string, stamp: unknown, state: unknown) =>
    facts.set(name, { stamp: String(stamp ?? ''), state: canonicalJson(state) })
  for (const list of lists) {
    for (const record of data[list] as (RecurringTask & Pick<Project, 'hyperzelvo' | 'goalId'>)[]) {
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

const wordsOf = (data: SyncData) =>
  new Set(Object.values(data.dailyNotes as DailyNotes).flatMap(note => dailyNoteText(note).match(/\S+/g) ?? []))

export class Ledger {
  private latest = new Map<string, Fact[]>()
  private deleted = new Set<string>()
  private words = new Set<string>()
  private cleared = new Set<string>()

  note(before: SyncData, after: SyncData): void {
    const known = factsOf(before)
    for (const [name, fact] of factsOf(after)) {
      const { stamp, state } = known.get(name) ?? {}
      if (stamp === fact.stamp && state === fact.state) continue
      if (fact.state === gone) this.deleted.add(name)
      const others = this.latest.get(name) ?? []
      const last = others[0]?.stamp ?? ''
      if (fact.stamp >= last) this.latest.set(name, fact.stamp > last ? [fact] : [...others, fact])
    }
    const [former, present] = [wordsOf(before), wordsOf(after)]
    for (const word of present) this.words.add(word)
    for (const word of former) if (!present.has(word)) this.cleared.add(word)
  }

  /**
   * What a device lacks or holds in error. Of what was changed in the same instant, either state is right. `mayReturn`:
   * deletions may be forgotten by now.
   */
  faultsOf(data: SyncData, mayReturn: boolean): string[] {
    const held = factsOf(data)
    const faults = [...this.latest].flatMap(([name, facts]) => {
      // What was ticked in a series goes with it, even if another copy of that was changed later.
      if (name.includes(' ') && this.deleted.has(name.split(' ')[0] ?? '')) return []
      const state = held.get(name)?.state ?? gone
      const isRight = (fact: Fact) => fact.state === state || (mayReturn && fact.state === gone)
      return facts.some(isRight) ? [] : [`${name}: ${state}, not ${facts.map(fact => fact.state)}`]
    })
    const words = wordsOf(data)
    const lost = [...this.words].filter(word => !words.has(word) && !this.cleared.has(word))
    return [...faults, ...lost.map(word => `lost: ${word}`)]
  }
}
