import { readText, writeText } from '../platform/localStore'
import { setAside } from '../platform/setAside'
import type { TombstoneMap } from '../tasks'
import { type RetiredTaskMap, recordRetirements } from './retiredIds'

const retiredTaskIdsKey = 'dar-adarave-retired-task-ids'
const deletedTaskIdsKey = 'dar-adarave-deleted-task-ids'

/** What took the place of which id; nothing when that can't be read. */
export function readRetiredTaskIds(): RetiredTaskMap {
  try {
    return JSON.parse(readText(retiredTaskIdsKey) ?? '{}') ?? {}
  } catch {
    return {}
  }
}

/** A map that can't be read begins anew once it is set aside; one that can't be written stays as it is. */
function changeStoredMap<M extends object>(key: string, change: (map: M) => M): void {
  let map = {} as M
  try {
    map = JSON.parse(readText(key) ?? '{}') ?? map
  } catch {
    if (!setAside(key)) return
  }
  try {
    writeText(key, JSON.stringify(change(map)))
  } catch (error) {
    console.error('Error saving data:', key, error)
  }
}

/** Tells the other devices that these ids are gone, and what took their place. */
export function noteRetirements(retirements: { id: string; successor: string; retiredAt: string }[]): void {
  if (retirements.length === 0) return
  changeStoredMap<RetiredTaskMap>(retiredTaskIdsKey, map => recordRetirements(map, retirements))
  changeStoredMap<TombstoneMap>(deletedTaskIdsKey, map => {
    const later = retirements.filter(({ id, successor, retiredAt }) => id !== successor && retiredAt > (map[id] ?? ''))
    return { ...map, ...Object.fromEntries(later.map(({ id, retiredAt }) => [id, retiredAt])) }
  })
}
