import { type SharedSetter, settledSetter } from '../../core/members'
import { fromEvent, isFromEvent, isFromHistory, isFromSync } from '../../core/storedSlice'
import { justAfter, stampAfter } from '../../lib/mergeStamp'
import { sameEntries } from '../../lib/sameEntries'
import { sharedEnds } from '../../lib/sharedEnds'
import { readText } from '../../platform/localStore'
import { bookkeepingText, canonicalRecordText, changedRecordKeys } from './canonicalRecord'

// A record gets a new `lastModified` exactly when its content changes, and always a later one than before: the stamps
// decide which copy wins when two devices merge.

export interface StampedRecord {
  id: string | number
  lastModified?: string
  imported?: boolean
  importSource?: string
}

interface EarlierCopies<R> {
  /** From the same list. */
  here?: R
  /** From another list, or as it left its list. */
  elsewhere?: StampedRecord
}

const isFileImport = (record: StampedRecord) => record.imported && record.importSource === 'file'

/** `record` has replaced its earlier copy, or is new to its list. `onChanged` hears of changed content. */
export function restampRecord<R extends StampedRecord>(
  record: R,
  { here, elsewhere }: EarlierCopies<R>,
  now: Date,
  onChanged?: (changedKeys: string[]) => void,
): R {
  const own = record.lastModified ?? ''
  if (here) {
    if (isFileImport(record) && own > (here.lastModified ?? '')) return record
    if (canonicalRecordText(record) === canonicalRecordText(here)) {
      return bookkeepingText(record) === bookkeepingText(here) ? here : { ...record, lastModified: here.lastModified }
    }
    const changedKeys = changedRecordKeys(here, record)
    onChanged?.(changedKeys)
    // Another one was moved past it: what is typed into it elsewhere meanwhile has to stay the later change.
    if (String(changedKeys) === 'projectOrder') return { ...record, lastModified: justAfter(here.lastModified) }
  } else if (own > (elsewhere?.lastModified ?? '')) {
    return record
  }
  const earliest = new Date(stampAfter(now, (here ?? elsewhere)?.lastModified))
  return { ...record, lastModified: stampAfter(earliest, own, 0) }
}

const idOf = (record: StampedRecord) => String(record.id)

function logRestamped(key: string, record: StampedRecord, changedKeys: string[]): void {
  if (readText('tolvane-debug-stamp') === '1') {
    console.warn(`[stamp] re-stamped ${key} ${record.id} — changed:`, changedKeys)
  }
}

/** What the planner notes down in changed records, given their earlier copies. */
type NoteDown<R> = (changed: R[], earlier: R[], now: Date) => R[]

/**
 * Makes setters that stamp what they change. The lists made by one call exchange their records: one that moves is
 * compared with the copy that it was in the other list. Lists from a sync are taken as they are, and those that an event
 * has changed keep the stamps that it gave.
 */
export function createStampedLists() {
  const lists: (() => StampedRecord[])[] = []
  const departed = new Map<string, StampedRecord>()

  return function stamped<R extends StampedRecord>(
    key: string,
    state: SharedSetter<R[]>,
    noteDown: NoteDown<R> = changed => changed,
  ): SharedSetter<R[]> {
    lists.push(state.now)
    const findElsewhere = (id: string) => {
      const others = lists.filter(now => now !== state.now)
      return others.flatMap(now => now().find(record => idOf(record) === id) ?? [])[0] ?? departed.get(id)
    }

    return settledSetter(state, (nextList, previousList) => {
      // A list that is being loaded has no earlier copies to look through.
      if (previousList.length === 0 && isFromSync(nextList)) return nextList
      const { middleOf, around } = sharedEnds(nextList, previousList)
      const [next, previous] = [middleOf(nextList), middleOf(previousList)]
      const [known, staying] = [new Set(previous), new Set(next)]
      const changed = next.filter(record => !known.has(record))
      const replaced = new Map(previous.filter(record => !staying.has(record)).map(record => [idOf(record), record]))
      const changedIds = new Set(changed.map(idOf))
      for (const [id, record] of replaced) if (!changedIds.has(id)) departed.set(id, record)
      if (isFromSync(nextList)) return nextList

      const now = new Date()
      const noted = isFromHistory(nextList) ? changed : noteDown(changed, [...replaced.values()], now)
      const isEvent = isFromEvent(nextList)
      const restamped = noted.map(record => {
        if (isEvent) return record
        const here = replaced.get(idOf(record))
        const copies = here ? { here } : { elsewhere: findElsewhere(idOf(record)) }
        return restampRecord(record, copies, now, changedKeys => logRestamped(key, record, changedKeys))
      })
      const settledOf = new Map(changed.map((record, index) => [record, restamped[index] ?? record]))
      const settled = next.map(record => settledOf.get(record) ?? record)
      if (sameEntries(settled, previous)) return previousList
      return isEvent ? fromEvent(around(settled)) : around(settled)
    })
  }
}
