import { lazily } from './lazily'
import { oncePerRecord } from './oncePerRecord'

// A change of a long list leaves nearly all its records the very same objects. What is derived here is derived again only
// from the piece of the list that has changed. The functions given must depend on nothing but the records.

interface Piece<R, Derived> {
  records: R[]
  derived: Derived
}

/** Runs over all years at every change: a plain loop is many times quicker than `every`. */
function standsAt<R>(records: R[], list: R[], start: number): boolean {
  for (let index = 0; index < records.length; index++) if (!Object.is(records[index], list[start + index])) return false
  return true
}

/** Makes the function that cuts a list into pieces and answers what is derived from each, in their order. */
export function pieceByPiece<R extends object, Derived>(derive: (records: R[]) => Derived) {
  const byFirstRecord = new WeakMap<R, Piece<R, Derived>>()

  function knownPiece(list: R[], start: number) {
    const piece = byFirstRecord.get(list[start] as R)
    return piece && standsAt(piece.records, list, start) ? piece : undefined
  }

  function newPiece(list: R[], start: number) {
    const limit = Math.min(list.length, start + Math.sqrt(list.length))
    let end = start + 1
    while (end < limit && !byFirstRecord.has(list[end] as R)) end++
    const records = list.slice(start, end)
    const piece = { records, derived: derive(records) }
    // A stored list may hold anything.
    if (records[0] instanceof Object) byFirstRecord.set(records[0], piece)
    return piece
  }

  return (list: R[]): Derived[] => {
    const all: Derived[] = []
    for (let start = 0; start < list.length; ) {
      const { records, derived } = knownPiece(list, start) ?? newPiece(list, start)
      all.push(derived)
      start += records.length
    }
    return all
  }
}

/** Many times quicker than `flat`. */
const joined = <R>(parts: R[][]) => ([] as R[]).concat(...parts)

/** Makes the function that filters a list. It answers the list itself when nothing has to go. */
export function listFilter<R extends object>(test: (record: R) => unknown) {
  const partsOf = pieceByPiece((records: R[]) => records.filter(test))
  return <Own extends R>(list: Own[]) => {
    const parts = partsOf(list) as Own[][]
    const count = parts.reduce((sum, part) => sum + part.length, 0)
    return count === list.length ? list : joined(parts)
  }
}

type Key = string | number | null | undefined

/** The records by their keys, in the order of the list. Those without a key are left out. */
export function indexBy<R>(list: R[], keyOf: (record: R) => Key): Map<string, R[]> {
  const index = new Map<string, R[]>()
  for (const record of list) {
    const key = keyOf(record)
    if (!key) continue
    const group = index.get(String(key))
    if (group) group.push(record)
    else index.set(String(key), [record])
  }
  return index
}

/** Makes the function that indexes a list as `indexBy` does, when a key is first asked for. */
export function listIndex<R extends object>(keyOf: (record: R) => Key) {
  const indexesOf = pieceByPiece((records: R[]) => indexBy(records, keyOf))
  return oncePerRecord((list: R[]) => {
    const indexes = lazily(() => indexesOf(list))
    function get(key: string): R[] {
      const groups: R[][] = []
      for (const index of indexes()) {
        const group = index.get(key)
        if (group) groups.push(group)
      }
      return joined(groups)
    }
    return { get }
  })
}
