export const tooLarge = 'too-large'

/** More would fill the memory of the device, at every start. */
export const mostItems = 50_000

export type Count = (more: number) => void

/** Fails past a number that no real calendar comes near: a few lines can stand for millions of events. */
export function countUpTo(most: number): Count {
  let left = most
  return more => {
    left -= more
    if (left < 0) throw new Error(tooLarge)
  }
}
