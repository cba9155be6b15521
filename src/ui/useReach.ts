import { startTransition, useEffect, useState } from 'react'

/** More than a screen holds. */
const firstRowsOfList = 16
const rowsOfListAtOnce = 12

/**
 * How many rows of a long list to draw. The first come at once and the others between the next frames, so that
 * find-in-page, Tab and screen readers get them all.
 */
export function useReach(rowCount: number, firstRows = firstRowsOfList, rowsAtOnce = rowsOfListAtOnce): number {
  const [reach, setReach] = useState(firstRows)
  const hasMore = rowCount > reach
  useEffect(() => {
    // Once whole it stays so: a row that is written on must not be pushed out by a new one.
    if (!hasMore) return setReach(Number.POSITIVE_INFINITY)
    const timer = setTimeout(() => startTransition(() => setReach(reach + rowsAtOnce)), 30)
    return () => clearTimeout(timer)
  }, [hasMore, reach, rowsAtOnce])
  return reach
}
