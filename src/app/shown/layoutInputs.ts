/*
 * Derives the layout from its arguments alone, without state. Device class and orientation first
 * give the flags for the phone layout and for the view cycler. These decide which list the chosen
 * view is checked against, and the last flags combine that result with the view chosen on the
 * phone.
 */
import type { DeviceClass } from '../../core/devices'
import {
  type DesktopView,
  desktopViews,
  firstVisibleView,
  type HiddenViews,
  narrowViews,
  type PhoneView,
  pickAllowedView,
  visibleViewsOf,
} from '../../core/views'

interface LayoutInputs extends DeviceClass {
  isLandscape: boolean
  columnCount: number
  viewMode: DesktopView
  mobileViewMode: PhoneView
  /** With the views of features that are off. */
  hiddenViews: HiddenViews
}

/** Which layout and which view the device, its window and the user's choice give. */
export function layoutOf({
  isMobile,
  isTablet,
  isLandscape,
  columnCount,
  viewMode,
  mobileViewMode,
  hiddenViews,
}: LayoutInputs) {
  const isDesk = !isTablet && !isMobile
  const isPhoneLayout = isMobile || (isTablet && !isLandscape)
  const canShowViewCycler = isDesk && columnCount === 3
  // A tablet in landscape is treated like a narrow desktop window, and in portrait like a phone.
  const schedOnlyCycler = (isDesk && columnCount < 3) || (isTablet && isLandscape)

  // A choice that is hidden or not in the list gives way to the first visible view: with 'multi'
  // and 'day' hidden on three columns, 'day' becomes 'week'.
  const pickView = (list: readonly [DesktopView, ...DesktopView[]]) =>
    pickAllowedView(viewMode, visibleViewsOf(list, hiddenViews.desktop), firstVisibleView(list, hiddenViews.desktop))
  const narrowOrOnly = schedOnlyCycler ? pickView(narrowViews) : 'multi'
  const effectiveViewMode = canShowViewCycler ? pickView(desktopViews) : narrowOrOnly

  // mobileViewMode counts in the phone layout only. A landscape tablet with 'month' stored there
  // doesn't show the month for it.
  const shows = (view: DesktopView & PhoneView) =>
    effectiveViewMode === view || (isPhoneLayout && mobileViewMode === view)
  const isTabletPortrait = isTablet && !isLandscape
  return {
    isPhoneLayout,
    visibleDays: isDesk ? columnCount : isTablet && isLandscape ? 2 : 1,
    canShowViewCycler,
    schedOnlyCycler,
    effectiveViewMode,
    monthViewActive: shows('month'),
    schedViewActive: shows('sched'),
    tabletListView: isTabletPortrait && ['list', 'sched', 'month'].includes(mobileViewMode),
    tabletRuzaView: isTabletPortrait && mobileViewMode === 'ruza',
  }
}
