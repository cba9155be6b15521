/*
 * Registers the deep link routes for a day, for today and for a task, and turns each link into
 * changes of the open views. The handlers first bring the page to a known state, with the calendar
 * in front and the dial closed, and then apply what the link asks for. That order matters, because
 * the reset would undo a dial or a tab that was set before it.
 */
import { useEffect } from 'react'
import { addDeepLinkRoutes, followDeepLink, type LinkParameters } from '../../core/deepLinks'
import { useCommands, useSharedState } from '../../core/members'
import { uncoverPage } from '../../core/pageBusy'
import type { DesktopView, HiddenViews, PhoneView } from '../../core/views'
import { revealTask } from '../../editing'
import type { DesktopSpace } from '../../goals'
import { dayAtNoon, toDateKey } from '../../lib/civilDate'
import { parseDayLink } from '../../lib/dayLink'
import { locateTask, type TaskLists } from '../../tasks'

/**
 * Extends the task lists so that the whole input can be handed to locateTask as it is.
 */
interface DayLinksInput extends TaskLists {
  isPhone: boolean
  isPhoneLayout: boolean
  hiddenViews: HiddenViews
  defaultView: DesktopView
  mobileDefaultView: PhoneView
  setSelectedDate(date: Date): void
  setViewMode(view: DesktopView): void
  setMobileViewMode(view: PhoneView): void
  setDesktopSpace(space: DesktopSpace): void
  setMobileActiveTab(tab: 'timeline' | 'inbox'): void
  setTabletActiveTab(tab: 'inbox'): void
  setMobileSettingsView(view: 'main'): void
  setShowDayDial(isOpen: boolean): void
  setShowBucketList(isOpen: boolean): void
}

/** Links from outside the page to a day, or to where a task is shown. */
export function useDayLinks(input: DayLinksInput) {
  /** The date whose day sheet the month view is to open. */
  const [monthSheetRequest, setMonthSheetRequest] = useSharedState<string | null>(null)

  function showCalendar(overview = 'tolvane://overview') {
    // The calm layout has a page of its own for that.
    followDeepLink(overview)
    // It may have come by itself.
    input.setShowDayDial(false)
    input.setDesktopSpace('calendar')
    input.setMobileSettingsView('main')
  }

  // The default applies to undefined only, so a caller without a date must not pass null. Noon
  // keeps the chosen date away from the edges of the day.
  function showDate(date = toDateKey(new Date())) {
    showCalendar()
    input.setSelectedDate(dayAtNoon(date))
    input.setMobileActiveTab('timeline')
  }

  const { day, today, task } = useCommands({
    day(parameters: LinkParameters) {
      const { isPhoneLayout: phoneLayout, isPhone: phone, hiddenViews, defaultView, mobileDefaultView } = input
      const link = parseDayLink(parameters, { phoneLayout, phone, hiddenViews, defaultView, mobileDefaultView })
      // A dial that is asked for may lie open already.
      if (!link.dial) uncoverPage()
      // Closes the dial, so it has to come before the line that opens it for a link that asks for
      // one.
      showCalendar()
      if (link.date) input.setSelectedDate(dayAtNoon(link.date))
      if (link.dial) input.setShowDayDial(true)
      if (link.desktopView) input.setViewMode(link.desktopView as DesktopView)
      if (link.mobileView) input.setMobileViewMode(link.mobileView as PhoneView)
      if (link.mobileTab) input.setMobileActiveTab(link.mobileTab)
      if (link.monthSheet) setMonthSheetRequest(link.monthSheet)
    },
    today() {
      uncoverPage()
      showDate()
    },
    task({ id }: LinkParameters) {
      if (!id) return
      const found = locateTask(id, input)
      if (found) revealTask(found.task.id)
      // The bucket list opens over whatever is there, so this path returns before the page is
      // uncovered or the calendar shown.
      if (found?.task.bucketId && found.where === 'inbox') return input.setShowBucketList(true)
      uncoverPage()
      if (found?.where === 'inbox') {
        showCalendar('tolvane://overview?tab=inbox')
        input.setMobileActiveTab('inbox')
        input.setTabletActiveTab('inbox')
      } else {
        // A deleted task, an unknown one and one without a date all end up at today: null is
        // turned into undefined so that the default of showDate takes effect.
        showDate(found?.where === 'deleted' ? undefined : (found?.task.date ?? undefined))
      }
    },
  })
  // Passes the result of the registration to React as the cleanup, so old routes can go before new
  // ones are added.
  useEffect(() => addDeepLinkRoutes({ day, today, task }), [day, today, task])

  return { monthSheetRequest, setMonthSheetRequest }
}
