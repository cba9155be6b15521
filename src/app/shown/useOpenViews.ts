import { useMemo } from 'react'
import { useColumnCount, useDeviceClass, useIsLandscape } from '../../core/devices'
import { useSharedState } from '../../core/members'
import { useHandedState } from '../../core/midnight'
import { pageParameters } from '../../core/pageParameters'
import type { DesktopView, HiddenViews, PhoneView } from '../../core/views'
import { noonOfDay, weeksOfMonth } from '../../lib/civilDate'
import { layoutOf } from './layoutInputs'

/** The tabs of the classic layout on a phone, and of its side panel on a tablet and a desk. */
export type PhoneTab = 'tolvane' | 'timeline' | 'inbox' | 'routines' | 'goals' | 'settings'
type PanelTab = 'zelvo' | 'inbox'

interface OpenViewsInput {
  viewMode: DesktopView
  mobileViewMode: PhoneView
  hiddenViews: HiddenViews
  weekStartDay: number
}

/** What the device and the user have open: the date, the view, the span of days, the help. */
export function useOpenViews({ viewMode, mobileViewMode, hiddenViews, weekStartDay }: OpenViewsInput) {
  const device = useDeviceClass()
  const isLandscape = useIsLandscape()
  const columnCount = useColumnCount()
  const [selectedDate, setSelectedDate] = useSharedState(() => pageParameters.date ?? noonOfDay(new Date()))
  const [schedDaysShown, setSchedDaysShown] = useSharedState(14)
  /** The days that the month of the calm layout shows; null while it is not open. */
  const [calmMonthRange, setMonthViewRange] = useSharedState<{ from: string; to: string } | null>(null)
  const [mobileActiveTab, setMobileActiveTab] = useHandedState<PhoneTab>('phoneTab', 'tolvane')
  const [tabletActiveTab, setTabletActiveTab] = useHandedState<PanelTab>('panelTab', 'zelvo')
  /** The done tasks that have left the inbox. */
  const [inboxArchivedExpanded, setInboxArchivedExpanded] = useSharedState(false)
  const [showHelpModal, setShowHelpModal] = useSharedState(false)
  const [showBucketList, setShowBucketList] = useSharedState(false)
  const layout = layoutOf({ ...device, isLandscape, columnCount, viewMode, mobileViewMode, hiddenViews })
  // Known with the date, so that the classic month is not drawn first without its series and then with them.
  const classicMonthRange = useMemo(
    () => (layout.monthViewActive ? weeksOfMonth(selectedDate, weekStartDay) : null),
    [layout.monthViewActive, selectedDate, weekStartDay],
  )
  return {
    ...device,
    isLandscape,
    ...layout,
    selectedDate,
    setSelectedDate,
    schedDaysShown,
    setSchedDaysShown,
    monthViewRange: calmMonthRange ?? classicMonthRange,
    setMonthViewRange,
    mobileActiveTab,
    setMobileActiveTab,
    tabletActiveTab,
    setTabletActiveTab,
    inboxArchivedExpanded,
    setInboxArchivedExpanded,
    showHelpModal,
    setShowHelpModal,
    showBucketList,
    setShowBucketList,
  }
}
