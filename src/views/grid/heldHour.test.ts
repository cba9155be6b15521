import { expect, test } from 'vitest'
import { createHeldHour } from './heldHour'

const hourHeight = 161

/** The planner has scrolled to an hour. `isAnchored`: the browser scrolls along when the header grows, as Safari doesn't. */
function openAt(hour: number, isAnchored: boolean) {
  const header = { offsetHeight: 45 } as HTMLElement & { offsetHeight: number }
  const calendar = {
    clientHeight: 865,
    scrollTop: 0,
    get scrollHeight() {
      return header.offsetHeight + 24 * hourHeight
    },
    scrollTo: ({ top }: { top: number }) => {
      calendar.scrollTop = Math.min(top, calendar.scrollHeight - calendar.clientHeight)
    },
  }
  const [element, held] = [calendar as unknown as HTMLElement, createHeldHour()]
  held.makeRoom(element, header)
  held.hold(hour * hourHeight)
  calendar.scrollTo({ top: hour * hourHeight })
  return {
    /** Answers how far below the header the hour then stands, and how far below the upper edge. */
    grow(pixels: number) {
      header.offsetHeight += pixels
      calendar.scrollTo({ top: calendar.scrollTop + (isAnchored ? pixels : 0) })
      held.noteScroll(element)
      held.makeRoom(element, header)
      const below = hour * hourHeight - calendar.scrollTop
      return [below, below + header.offsetHeight]
    },
  }
}

test.each([
  ['at eleven', 11, true],
  ['at eleven in Safari', 11, false],
  ['in the evening, when the calendar ends before the hour', 19, true],
  ['in the evening in Safari', 19, false],
])('a header that grows covers no hour, and none moves when it shrinks: %s', (_, hour, isAnchored) => {
  const { grow } = openAt(hour, isAnchored)
  expect(grow(32)).toEqual([0, 77])
  expect(grow(-32)).toEqual([32, 77])
  expect(grow(32)).toEqual([0, 77])
})
