import { stampAfter } from '../lib/mergeStamp'
import { readText, writeText } from '../platform/localStore'
import { type SharedSetter, settledSetter } from './members'
import { same } from './mergeChanges'

/**
 * The setter by which the user changes a setting that other devices take over: it notes when. What comes from them is set
 * by the bare one. What the planner mends by itself has an old `changedAt`, and so is barely younger than what it was.
 */
export const stampedSetter = <T>(state: SharedSetter<T>, stampKey: string, changedAt?: Date): SharedSetter<T> =>
  settledSetter(state, (next, previous) => {
    if (same(next, previous)) return next
    try {
      writeText(stampKey, stampAfter(changedAt ?? new Date(), readText(stampKey)))
    } catch (error) {
      console.error('Error saving data:', stampKey, error)
    }
    return next
  })
