/*
 * Answers three link routes, for a day, for today and for a task, by setting the planner's date,
 * views and tabs. Computer and phone state are set together, so the target shows in whichever
 * layout is in use. The day sheet of the month view is only requested here, through state that is
 * handed back with its setter.
 */
import { useEffect } from 'react'
import {
  addDeepLinkRoutes,
  type DesktopView,
  type LinkParameters,
  type PhoneView,
  useCommands,
  useSharedState,
} from '../core'
import { dayAtNoon, toDateKey } from '../lib/civilDate'
import { parseDayLink } from '../lib/dayLink'
import { locateTask } from './lookup'
import type { TasksInput } from './tasksInput'

/** Links from outside the page to a day, or to where a task is shown. */
export function useDayLinks(input: TasksInput) {
  /** The date whose day sheet the month view is to open. */
  const [monthSheetRequest, setMonthSheetRequest] = useSharedState<string | null>(null)

  function showDate(date = toDateKey(new Date())) {
    input.setDesktopSpace('calendar')
    input.setSelectedDate(dayAtNoon(date))
    input.setMobileActiveTab('timeline')
  }

  const { day, today, task } = useCommands({
    day(parameters: LinkParameters) {
      const { isPhoneLayout: phoneLayout, isPhone: phone, hiddenViews, defaultView, mobileDefaultView } = input
      const link = parseDayLink(parameters, { phoneLayout, phone, hiddenViews, defaultView, mobileDefaultView })
      input.setDesktopSpace('calendar')
      // Each part that the link leaves out keeps its present setting, the selected date included.
      if (link.date) input.setSelectedDate(dayAtNoon(link.date))
      if (link.dial) input.setShowDayDial(true)
      if (link.desktopView) input.setViewMode(link.desktopView as DesktopView)
      if (link.mobileView) input.setMobileViewMode(link.mobileView as PhoneView)
      if (link.mobileTab) input.setMobileActiveTab(link.mobileTab)
      if (link.monthSheet) setMonthSheetRequest(link.monthSheet)
    },
    today: () => showDate(),
    task({ id }: LinkParameters) {
      if (!id) return
      const found = locateTask(id, input)
      if (found?.where === 'inbox') {
        input.setMobileActiveTab('inbox')
        input.setTabletActiveTab('inbox')
      } else {
        // A deleted task, an unknown id and a task without a date all end as undefined, for which
        // `showDate` takes today. A null date has to become undefined, as null would not call up
        // the default.
        showDate(found?.where === 'deleted' ? undefined : (found?.task.date ?? undefined))
      }
    },
  })
  // What `addDeepLinkRoutes` returns is the effect's cleanup, run before the routes are added anew
  // and when the component goes.
  useEffect(() => addDeepLinkRoutes({ day, today, task }), [day, today, task])

  return { monthSheetRequest, setMonthSheetRequest }
}
