// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import {
  createSheetController,
  isEdgeSwipeBack,
  lockDragAxis,
  shouldDismissByPull,
  swipePageDirection,
} from './sheetController'
import { type HistoryWindow, takeSheetEntryBack } from './sheetHistory'

/** A window whose history steps back as browsers do: later, and from where it stands then. */
function fakeWindow() {
  const target = new EventTarget()
  const entries: unknown[] = [null]
  let present = 0
  const history = {
    get state() {
      return entries[present]
    },
    pushState(state: unknown) {
      // Pushing drops whatever lay ahead of the present entry, as in a browser: with [null, a] and
      // the place at 0, pushing b leaves [null, b].
      entries.splice(++present, entries.length, state)
    },
    back: () =>
      setTimeout(() => {
        // The place is read when the timer fires, not when back() is called, so an entry pushed in
        // between would be the one stepped off. At the first entry the place stays 0, yet popstate
        // is still sent.
        present = Math.max(0, present - 1)
        target.dispatchEvent(new Event('popstate'))
      }),
  }
  return {
    win: Object.assign(target, { history }) as unknown as HistoryWindow,
    history,
    depth: () => present,
    press: (key: string) => target.dispatchEvent(new KeyboardEvent('keydown', { key, cancelable: true })),
  }
}

/**
 * Outlasts the timer without delay that back() sets, so the popstate listeners have run by then.
 */
const settled = () => new Promise(resolve => setTimeout(resolve, 5))

function openSheet(page: ReturnType<typeof fakeWindow>, key = 'sheet') {
  const [onClose, onPage, hasInnerOverlay] = [vi.fn(), vi.fn(), vi.fn(() => false)]
  const controller = createSheetController({ key, onClose, onPage, hasInnerOverlay, win: page.win })
  controller.open()
  return { ...controller, onClose, onPage, hasInnerOverlay }
}

// A pull needs 120 px, or 24 px at 0.6 px/ms. 30 px in 40 ms is 0.75 px/ms and passes; 20 px in 10
// ms is faster but too short. Content scrolled by even 5 px rules out any pull.
test.each([
  ['far', { dy: 130, dtMs: 1000, scrollTop: 0 }, true],
  ['not far enough', { dy: 100, dtMs: 1000, scrollTop: 0 }, false],
  ['short but quick', { dy: 30, dtMs: 40, scrollTop: 0 }, true],
  ['a twitch', { dy: 20, dtMs: 10, scrollTop: 0 }, false],
  ['from scrolled content', { dy: 300, dtMs: 100, scrollTop: 5 }, false],
])('a pull dismisses: %s', (_, pull, dismisses) => expect(shouldDismissByPull(pull)).toBe(dismisses))

// 60 px is under the 80 px that count at whatever speed, so the time decides: 0.3 px/ms is below
// the limit of 0.5, 0.6 above it.
test.each([
  ['slow', { dx: -60, dtMs: 200 }, 0],
  ['quick', { dx: -60, dtMs: 100 }, 1],
  ['long, to the right', { dx: 90, dtMs: 900 }, -1],
])('a swipe pages: %s', (_, swipe, direction) => expect(swipePageDirection(swipe)).toBe(direction))

test('a swipe from the edge goes back, and the axis waits for 10 px', () => {
  expect(isEdgeSwipeBack({ startX: 20, dx: 90, dy: 30 })).toBe(true)
  expect(isEdgeSwipeBack({ startX: 30, dx: 90, dy: 30 })).toBe(false)
  // (6, 6) is about 8.5 px long and leaves the axis open, (8, 8) about 11.3. A tie goes to y, as x
  // must be strictly the longer.
  expect([lockDragAxis({ dx: 6, dy: 6 }), lockDragAxis({ dx: 8, dy: 8 }), lockDragAxis({ dx: 9, dy: 8 })]).toEqual([
    null,
    'y',
    'x',
  ])
})

test('however often the sheet is dismissed, it closes once and leaves one entry', async () => {
  const page = fakeWindow()
  page.history.pushState('the page before')
  const sheet = openSheet(page)
  expect(page.depth()).toBe(2)
  sheet.dismiss('button')
  // The first call has only begun the step back, so the sheet still holds its entry. The second
  // finds that step under way and starts no other. The popstate then closes the sheet, which is
  // why the reason is 'back' and not 'button'.
  sheet.dismiss('button')
  await settled()
  expect(sheet.onClose.mock.calls).toEqual([['back']])
  expect(page.history.state).toBe('the page before')
})

test('a remount uses the entry again; a sheet taken away gives it back', async () => {
  const page = fakeWindow()
  const first = openSheet(page)
  first.dispose()
  // dispose() has left the entry in place, so opening with the same key finds it marked and pushes
  // nothing.
  const second = openSheet(page)
  expect(page.depth()).toBe(1)
  second.dispose()
  // dispose() has already removed the popstate listener, so this step back reaches no onClose.
  takeSheetEntryBack('sheet', page.win)
  await settled()
  expect(page.depth()).toBe(0)
  expect(second.onClose).not.toHaveBeenCalled()
})

test('a sheet that opens while another closes stays open, and Back closes it', async () => {
  const page = fakeWindow()
  const first = openSheet(page, 'first')
  first.dismiss('button')
  first.dispose()
  // The first sheet's step back is still pending, so the second entry waits for its popstate: the
  // depth goes 1, 0, 1. Pushed at once, it would be the entry that the step takes away.
  const second = openSheet(page, 'second')
  await settled()
  expect(second.onClose).not.toHaveBeenCalled()
  expect(page.depth()).toBe(1)
  page.history.back()
  await settled()
  expect(second.onClose.mock.calls).toEqual([['back']])
})

test('arrows page, unless something lies over the sheet', () => {
  const page = fakeWindow()
  const sheet = openSheet(page)
  sheet.hasInnerOverlay.mockReturnValue(true)
  page.press('ArrowRight')
  expect(sheet.onPage).not.toHaveBeenCalled()
  sheet.hasInnerOverlay.mockReturnValue(false)
  page.press('ArrowRight')
  page.press('ArrowLeft')
  expect(sheet.onPage.mock.calls).toEqual([[1], [-1]])
})

test('the sheet follows a pull from the top of its content only', () => {
  const sheet = openSheet(fakeWindow())
  sheet.onDragStart({ x: 100, y: 100, t: 0 }, 40)
  expect(sheet.onDragMove({ x: 100, y: 200, t: 50 })).toBe(0)
  expect(sheet.onDragEnd()).toBe(false)
  sheet.onDragStart({ x: 100, y: 100, t: 0 })
  expect(sheet.onDragMove({ x: 100, y: 150, t: 500 })).toBe(50)
  // The first move has locked the axis to y, so 200 px sideways change nothing. At the end, 60 px
  // in 600 ms is neither far nor quick enough to dismiss.
  expect(sheet.onDragMove({ x: 300, y: 160, t: 600 })).toBe(60)
  expect(sheet.onDragEnd()).toBe(false)
})
