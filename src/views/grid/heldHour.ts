// When the header of a timeline grows, it would cover the hour to which the planner has just scrolled. That one makes room.
// Otherwise no hour moves on the screen: a second press finds what the first one did. Once somebody has scrolled on, all of
// it is left to the browser.

/** Whether it has been scrolled so far, or to its end if that comes before. */
const isAt = (calendar: HTMLElement, top: number) =>
  Math.abs(calendar.scrollTop - Math.min(top, calendar.scrollHeight - calendar.clientHeight)) <= 1

export function createHeldHour() {
  /** The position of the hour, and the one that the calendar has had since then. */
  let [hour, place] = [0, 0]
  let hasLeft = false
  let header: HTMLElement | null = null
  let headerHeight = 0
  return {
    /** Called when the planner scrolls to an hour. */
    hold(top: number) {
      hour = place = top
      hasLeft = false
      // A new date may have brought a header of another height. That has not grown over this hour.
      headerHeight = header?.offsetHeight ?? 0
    },
    noteScroll(calendar: HTMLElement) {
      // While the header grows, it is the browser that scrolls.
      if (header?.offsetHeight === headerHeight) hasLeft = !isAt(calendar, place)
    },
    /** Called when the header may have another height. `isPressed`: what somebody presses or drags may not move. */
    makeRoom(calendar: HTMLElement, shownHeader: HTMLElement, isPressed = false) {
      const growth = shownHeader === header ? shownHeader.offsetHeight - headerHeight : 0
      header = shownHeader
      headerHeight = shownHeader.offsetHeight
      if (!growth || hasLeft) return
      // In the evening, the calendar ends before the position of the hour.
      const before = Math.min(place, calendar.scrollHeight - growth - calendar.clientHeight)
      const unmoved = before + growth
      // Chromium has scrolled along with the hours, Safari has not, and Firefox does the one or the other.
      if (!isAt(calendar, unmoved) && !isAt(calendar, before)) return
      calendar.scrollTo({ top: isPressed ? unmoved : Math.min(unmoved, hour), behavior: 'instant' })
      place = calendar.scrollTop
    },
  }
}
