import { startTransition, useEffect, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { sameEntries } from '../../lib/sameEntries'

/** So many days may pass by while a key is held down, before one more piece is drawn whatever comes. */
const mostMissed = 4

/**
 * Another day or week takes over the columns of this one some at a time, a frame each: all at once they would hold up the
 * keys of a slow device. All that show the same columns change together. The function draws the rest at once: for a press,
 * which means the days that were asked for.
 */
export function useInTurn<Column>(columns: Column[], atOnce = 1): [Column[], () => void] {
  const [{ shown, first }, show] = useState({ shown: columns, first: 0 })
  // Counted, not timed: all that show the same columns have to come to the same.
  const missed = useRef(0)
  const isWhole = sameEntries(shown, columns)
  useEffect(() => {
    missed.current = 0
  }, [shown])
  useEffect(() => {
    if (isWhole) return
    const places = columns.map((_, index) => (first + index) % columns.length)
    const turn = places.filter(place => shown[place] !== columns[place]).slice(0, atOnce)
    const next = {
      shown: columns.map((column, place) => (turn.includes(place) ? column : (shown[place] ?? column))),
      first: ((turn.at(-1) ?? 0) + 1) % columns.length,
    }
    missed.current += 1
    // Each press begins a transition anew: a held key would put it off until it is released.
    if (missed.current > mostMissed) show(next)
    else startTransition(() => show(next))
  }, [isWhole, shown, first, columns, atOnce])
  const catchUp = () => {
    if (!isWhole) flushSync(() => show({ shown: columns, first: 0 }))
  }
  return [shown, catchUp]
}
