/*
 * Checks the rules for hiding and cycling calendar views: stored values are reduced to known
 * names, each scope keeps a visible view, and cyclers never run empty. Where nothing changes, toBe
 * demands the very same object back.
 */
import { expect, test } from 'vitest'
import {
  desktopCycleList,
  desktopViews,
  firstVisibleView,
  nextViewInCycle,
  normalizeHiddenViews,
  phoneCycleList,
  withGatedViewsHidden,
  withViewHidden,
} from './views'

// Results follow the order of the view lists, not of the stored names, so 'week' before 'day'
// comes out as day, week, and the repeated 'week' counts once.
test.each([
  ['an older plain list stands for both scopes', ['week', 'day', 'week', 'list', 'x'], ['day', 'week'], ['list']],
  ['a scope can not hide all its views', { desktop: [...desktopViews], mobile: ['sched'] }, [], ['sched']],
  ['what is no list hides nothing', { desktop: 'week' }, [], []],
  ['nothing stored', null, [], []],
])('stored hidden views: %s', (_, stored, desktop, mobile) => {
  expect(normalizeHiddenViews(stored)).toEqual({ desktop, mobile })
})

test('a view can be hidden and shown again, but not the last one', () => {
  const hidden = normalizeHiddenViews({ desktop: ['day', 'week', 'month', 'sched'] })
  // With ruza off, multi is the last view left, although ruza itself is not in the hidden list.
  expect(withViewHidden(hidden, 'desktop', 'multi', true, { ruzaEnabled: false })).toBe(hidden)
  const onlyMulti = withViewHidden(hidden, 'desktop', 'ruza', true, { ruzaEnabled: true })
  expect(onlyMulti.desktop).toEqual(['day', 'week', 'month', 'sched', 'ruza'])
  expect(withViewHidden(onlyMulti, 'desktop', 'multi', true, { ruzaEnabled: true })).toBe(onlyMulti)
  expect(withViewHidden(onlyMulti, 'desktop', 'week', false, { ruzaEnabled: true }).desktop).toEqual([
    'day',
    'month',
    'sched',
    'ruza',
  ])
})

test('a view whose feature is off counts as hidden in both scopes', () => {
  const hidden = normalizeHiddenViews(['week'])
  expect(withGatedViewsHidden(hidden, { ruzaEnabled: true })).toBe(hidden)
  expect(withGatedViewsHidden(hidden, { ruzaEnabled: false })).toEqual({ desktop: ['week', 'ruza'], mobile: ['ruza'] })
})

test('the cycler skips hidden views and goes round', () => {
  expect(desktopCycleList(true, true, ['day'])).toEqual(['multi', 'week', 'sched', 'ruza'])
  // Only month is left visible, and the open dial skips it, so the list falls back to its first
  // view even though that is hidden.
  expect(desktopCycleList(false, true, ['multi', 'sched', 'ruza'])).toEqual(['multi'])
  expect(phoneCycleList(false, ['grid'])).toEqual(['list', 'month', 'sched', 'ruza'])
  expect(nextViewInCycle(desktopViews, 'ruza')).toBe('multi')
  // A missing view has index -1, and -1 + 1 gives the first entry.
  expect(nextViewInCycle(['week', 'month'], 'day')).toBe('week')
  expect(firstVisibleView(desktopViews, desktopViews)).toBe('multi')
})
