import { startTransition, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { sameEntries } from '../../lib/sameEntries'

/** How many ms this device took to draw the last day or week. */
let lastTook = 0

/** In ms. With the browser's own work for what is drawn in them, a frame then takes some 30. */
const mostAtOnce = 15

export const isSlowDevice = () => lastTook >= mostAtOnce

/** So many days may pass by while a key is held down, before one more piece is drawn whatever comes. */
const mostMissed = 4

/**
 * Another day or week takes over the columns of this one. A slow device draws some at a time, a frame each: all at once they
 * would hold up its keys. The handlers, for what is around the columns, draw the rest at once: a press means the days that
 * were asked for, also one that begins to drag or to pull.
 */
export function useInTurn<Column>(columns: Column[], perTurn = 1) {
  const [{ shown, first }, show] = useState({ shown: columns, first: 0 })
  const began = performance.now()
  const took = useRef(0)
  const missed = useRef(0)
  const isWhole = sameEntries(shown, columns)
  const showAll = () => show({ shown: columns, first: 0 })
  const isAnotherView = shown.length !== columns.length
  if (!isWhole && (isAnotherView || !isSlowDevice())) showAll()

  useLayoutEffect(() => {
    missed.current = 0
    took.current += performance.now() - began
    if (!isWhole) return
    lastTook = took.current
    took.current = 0
  }, [shown])

  useEffect(() => {
    if (isWhole) return
    const places = columns.map((_, index) => (first + index) % columns.length)
    const turn = places.filter(place => shown[place] !== columns[place]).slice(0, perTurn)
    const next = {
      shown: columns.map((column, place) => (turn.includes(place) ? column : (shown[place] ?? column))),
      first: ((turn.at(-1) ?? 0) + 1) % columns.length,
    }
    missed.current += 1
    // Each press begins a transition anew: a held key would put it off until it is released.
    if (missed.current > mostMissed) show(next)
    else startTransition(() => show(next))
  }, [isWhole, shown, first, columns, perTurn])

  const catchUp = () => {
    if (!isWhole) flushSync(showAll)
  }
  const onPress = { onPointerDownCapture: catchUp, onClickCapture: catchUp, onContextMenuCapture: catchUp }
  return [shown, onPress] as const
}
