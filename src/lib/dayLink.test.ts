/*
 * Covers the way of a link into a day: unpacking the text that a shell has kept, turning its
 * parameters into views, and deciding when the requested day sheet opens.
 */
import { expect, it } from 'vitest'
import { monthSheetRequestDecision, parseDayLink, parsePendingDeepLink } from './dayLink'

/**
 * The month is hidden on mobile only, so the same link takes the fallback here and the month view
 * on a desktop.
 */
const layout = {
  phoneLayout: true,
  phone: true,
  hiddenViews: { desktop: [], mobile: ['month'] },
  defaultView: 'week',
  mobileDefaultView: 'list',
}

it('opens the month on a day, or the default view where the month is hidden', () => {
  const link = { date: '2025-06-02', view: 'month' }
  const nothing = { date: '2025-06-02', dial: false, desktopView: null, mobileView: null, mobileTab: null }
  expect(parseDayLink(link, layout)).toEqual({
    ...nothing,
    mobileView: 'list',
    mobileTab: 'timeline',
    monthSheet: null,
  })
  expect(parseDayLink(link, { ...layout, phoneLayout: false, phone: false })).toEqual({
    ...nothing,
    desktopView: 'month',
    monthSheet: '2025-06-02',
  })
  // February has no 30th, so the date is dropped, but the dial still opens.
  expect(parseDayLink({ date: '2025-02-30', view: 'dial' }, layout)).toMatchObject({ date: null, dial: true })
  expect(parseDayLink({ date: '2025-06-02' }, layout)).toMatchObject({ date: '2025-06-02', desktopView: 'day' })
})

it('opens a requested sheet once the month view stands on its date', () => {
  const date = '2025-06-02'
  expect(monthSheetRequestDecision(null, { selectedStr: date, docked: false })).toEqual({ open: null, clear: false })
  expect(monthSheetRequestDecision(date, { selectedStr: date, docked: false })).toEqual({ open: date, clear: true })
  // Docked, the request is used up without opening a sheet; left standing, it could open one after
  // undocking.
  expect(monthSheetRequestDecision(date, { selectedStr: date, docked: true })).toEqual({ open: null, clear: true })
})

// `\d` is no JSON escape, so parsing the third value throws and only its quotes are stripped.
it.each([
  ['tolvane://day', 'tolvane://day'],
  ['"tolvane://day"', 'tolvane://day'],
  ['"tolvane://\\day"', 'tolvane://\\day'],
  ['""', null],
  ['null', null],
  ['', null],
  [undefined, null],
])('reads the waiting link %s', (value, expected) => {
  expect(parsePendingDeepLink(value)).toBe(expected)
})
