/**
 * The stamp of a change that must win every merge against the record it changes, even when that record was last changed
 * by a device with a fast clock: the later of `now` and `earlier` + `gap` ms.
 */
export function stampAfter(now: Date, earlier: string | null | undefined, gap = 1): string {
  const last = earlier ? Date.parse(earlier) : Number.NaN
  return new Date(Number.isNaN(last) ? now.getTime() : Math.max(now.getTime(), last + gap)).toISOString()
}
