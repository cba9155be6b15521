/*
 * Runs layoutOf over a table of devices. Each row overrides some of the shared inputs and names
 * only the results it is about, as toMatchObject ignores the rest.
 */
import { expect, it } from 'vitest'
import { layoutOf } from './layoutInputs'

const desk = { isPhone: false, isMobile: false, isTablet: false }
const tablet = { ...desk, isTablet: true }
const phone = { ...desk, isPhone: true, isMobile: true }

/**
 * The two chosen views differ, so a result tells which one was used: the phone row has its month
 * view from mobileViewMode, while viewMode says 'day'.
 */
const inputs = {
  isLandscape: true,
  columnCount: 3,
  viewMode: 'day',
  mobileViewMode: 'month',
  hiddenViews: { desktop: [], mobile: [] },
} as const

it.each([
  ['wide desktop window', { ...desk }, { visibleDays: 3, effectiveViewMode: 'day', canShowViewCycler: true }],
  [
    '1400 px wide window',
    { ...desk, columnCount: 2 },
    { visibleDays: 2, effectiveViewMode: 'multi', schedOnlyCycler: true },
  ],
  [
    'hidden view',
    { ...desk, hiddenViews: { desktop: ['multi' as const, 'day' as const], mobile: [] } },
    { effectiveViewMode: 'week' },
  ],
  [
    'tablet in landscape',
    { ...tablet, viewMode: 'month' as const },
    { visibleDays: 2, monthViewActive: true, isPhoneLayout: false },
  ],
  [
    'tablet in portrait',
    { ...tablet, isLandscape: false },
    { visibleDays: 1, effectiveViewMode: 'multi', isPhoneLayout: true, tabletListView: true, monthViewActive: true },
  ],
  ['phone in landscape', phone, { visibleDays: 1, isPhoneLayout: true, tabletListView: false, monthViewActive: true }],
])('%s', (_, device, expected) => {
  // The row is spread last, so its values win over the shared ones.
  expect(layoutOf({ ...inputs, ...device } as Parameters<typeof layoutOf>[0])).toMatchObject(expected)
})
