/*
 * Shares the list of time frames between its users and describes how it is stored, with the ids of
 * deleted frames under a key of their own.
 */
import { jsonSlice, useSharedState } from '../core'
import { type Frame, frameKind } from '../lib/busyTime'
import { listOf } from '../lib/recordKinds'

/** The time frames of the day, all owners'. */
export function useFrames() {
  const [gtdFrames, setGtdFrames] = useSharedState<Frame[]>([])
  const slice = jsonSlice('dar-adarave-gtd-frames', setGtdFrames, {
    deletedIds: 'dar-adarave-deleted-frame-ids',
    kind: listOf(frameKind),
  })
  return { gtdFrames, setGtdFrames, slices: [slice] }
}
