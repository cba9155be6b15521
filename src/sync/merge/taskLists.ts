import { isAsMade, isLaterStamp, recordStamp } from '../../lib/mergeStamp'

/** Tasks move between these lists. At equal times the first of them keeps the task. */
export const taskPlaces = ['recycleBin', 'tasks', 'unscheduledTasks'] as const

interface Item {
  id: string | number
}
export type TaskPlaces = { [Place in (typeof taskPlaces)[number]]?: readonly Item[] }

function movedAt(place: string, record: Item): unknown {
  // Made on another device as well, it may have been moved there before.
  if (isAsMade(record)) return ''
  return (place === 'recycleBin' && Reflect.get(record, 'deletedAt')) || recordStamp(record)
}

/** The ids that stand in more than one of the lists. `tasks` holds all years: it is only looked through. */
function movedIds({ tasks, unscheduledTasks, recycleBin }: TaskPlaces): Set<string> {
  const known = new Set<string>()
  const moved = new Set<string>()
  for (const { id } of [...(unscheduledTasks ?? []), ...(recycleBin ?? [])]) {
    if (known.has(String(id))) moved.add(String(id))
    else known.add(String(id))
  }
  for (const { id } of tasks ?? []) if (known.has(String(id))) moved.add(String(id))
  return moved
}

/**
 * A task that one side has moved stands in two lists after a merge: it stays where it came last. `mayStay` leaves one where
 * it is.
 */
export function inOnePlace<Lists extends TaskPlaces>(lists: Lists, mayStay = (_id: string) => false): Lists {
  const moved = new Set([...movedIds(lists)].filter(id => !mayStay(id)))
  if (moved.size === 0) return lists
  const latest = new Map<string, { place: string; time: unknown }>()
  for (const place of taskPlaces) {
    for (const record of lists[place] ?? []) {
      const id = String(record.id)
      if (!moved.has(id)) continue
      const time = movedAt(place, record)
      if (!latest.has(id) || isLaterStamp(time, latest.get(id)?.time)) latest.set(id, { place, time })
    }
  }
  const staysIn = (place: string) => (record: Item) => (latest.get(String(record.id))?.place ?? place) === place
  const kept = taskPlaces.flatMap(place => (lists[place] ? [[place, lists[place].filter(staysIn(place))]] : []))
  return { ...lists, ...Object.fromEntries(kept) }
}

/** The inbox in the order that it was given elsewhere; what is new here follows. */
export function inOrderOf<T extends Item>(inbox: readonly T[], ordered: readonly Item[]): T[] {
  const places = new Map(ordered.map(({ id }, index) => [String(id), index]))
  const placeOf = ({ id }: T) => places.get(String(id)) ?? places.size
  return inbox.toSorted((one, other) => placeOf(one) - placeOf(other))
}
