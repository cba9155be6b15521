import { jsonSlice, useSharedState } from '../core'
import type { Frame } from '../lib/busyTime'

/** The time frames of the day, all owners'. */
export function useFrames() {
  const [gtdFrames, setGtdFrames] = useSharedState<Frame[]>([])
  const slice = jsonSlice('dar-adarave-gtd-frames', setGtdFrames, { deletedIds: 'dar-adarave-deleted-frame-ids' })
  return { gtdFrames, setGtdFrames, slices: [slice] }
}
