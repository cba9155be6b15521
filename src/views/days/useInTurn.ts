import { startTransition, useEffect, useState } from 'react'
import { sameEntries } from '../../lib/sameEntries'

/**
 * Another day or week takes over the columns of this one some at a time, a frame each: all at once they would hold up the
 * keys of a slow device.
 */
export function useInTurn<Column>(columns: Column[], atOnce = 1): Column[] {
  const [shown, setShown] = useState(columns)
  const isWhole = sameEntries(shown, columns)
  useEffect(() => {
    if (isWhole) return
    let places = atOnce
    const next = columns.map((column, place) => {
      const present = shown[place] ?? column
      return present === column || places-- > 0 ? column : present
    })
    startTransition(() => setShown(next))
  }, [isWhole, shown, columns, atOnce])
  return shown
}
