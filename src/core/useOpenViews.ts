import { noonOfDay } from '../lib/civilDate'
import { useColumnCount, useDeviceClass, useIsLandscape } from './devices'
import { layoutOf } from './layoutInputs'
import { useSharedState } from './members'
import { pageParameters } from './pageParameters'
import type { DesktopView, HiddenViews, PhoneView } from './views'

/** The tabs of the phone shell, and of the side panel on a tablet and a desk. */
export type PhoneTab = 'tolvane' | 'timeline' | 'inbox' | 'routines' | 'goals' | 'settings'
export type PanelTab = 'zelvo' | 'inbox'

interface OpenViewsInput {
  viewMode: DesktopView
  mobileViewMode: PhoneView
  hiddenViews: HiddenViews
}

/** What the device and the user have open: the date, the view, the span of days, the help. */
export function useOpenViews({ viewMode, mobileViewMode, hiddenViews }: OpenViewsInput) {
  const device = useDeviceClass()
  const isLandscape = useIsLandscape()
  const columnCount = useColumnCount()
  const [selectedDate, setSelectedDate] = useSharedState(() => pageParameters.date ?? noonOfDay(new Date()))
  const [schedDaysShown, setSchedDaysShown] = useSharedState(14)
  /** The days that a month view shows; null while none is open. */
  const [monthViewRange, setMonthViewRange] = useSharedState<{ from: string; to: string } | null>(null)
  const [mobileActiveTab, setMobileActiveTab] = useSharedState<PhoneTab>('tolvane')
  const [tabletActiveTab, setTabletActiveTab] = useSharedState<PanelTab>('zelvo')
  /** The done tasks that have left the inbox. */
  const [inboxArchivedExpanded, setInboxArchivedExpanded] = useSharedState(false)
  const [showHelpModal, setShowHelpModal] = useSharedState(false)
  return {
    ...device,
    isLandscape,
    ...layoutOf({ ...device, isLandscape, columnCount, viewMode, mobileViewMode, hiddenViews }),
    selectedDate,
    setSelectedDate,
    schedDaysShown,
    setSchedDaysShown,
    monthViewRange,
    setMonthViewRange,
    mobileActiveTab,
    setMobileActiveTab,
    tabletActiveTab,
    setTabletActiveTab,
    inboxArchivedExpanded,
    setInboxArchivedExpanded,
    showHelpModal,
    setShowHelpModal,
  }
}
