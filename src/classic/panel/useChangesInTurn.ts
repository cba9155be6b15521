import { type RefObject, startTransition, useEffect, useReducer, useRef } from 'react'
import { sameEntries } from '../../lib/sameEntries'
import { nextFrame } from '../../platform/pageTime'

const changesAtOnce = 8

/** Out of sight, but so near that the browser lays it out and paints it in advance. */
function isDrawnAhead(element: Element | undefined): boolean {
  if (!element) return false
  const { top, bottom } = element.getBoundingClientRect()
  const distance = Math.max(top - innerHeight, -bottom)
  return distance > 0 && distance < 1.5 * innerHeight
}

/**
 * A sync can change many rows of a list at once. Those that are only drawn ahead follow in the next frames, some in each:
 * all together would make a long one. Which rows there are, and their order, is always of now.
 */
export function useChangesInTurn<Row extends { id: PropertyKey }>(rows: Row[], list: RefObject<Element | null>): Row[] {
  const [turn, nextTurn] = useReducer((count: number) => count + 1, 0)
  const last = useRef({ shown: rows, turn })
  const before = new Map(last.current.shown.map((row, index) => [row.id, { row, index }]))
  let room = turn > last.current.turn ? changesAtOnce : 0
  const shown = rows.map(row => {
    const known = before.get(row.id)
    if (!known || known.row === row || !isDrawnAhead(list.current?.children[known.index])) return row
    return room-- > 0 ? row : known.row
  })
  const isBehind = !sameEntries(shown, rows)

  useEffect(() => {
    last.current = { shown, turn }
    if (!isBehind) return
    let isOver = false
    nextFrame().then(() => isOver || startTransition(nextTurn))
    return () => {
      isOver = true
    }
  })
  return shown
}
