/*
 * Opens a chosen day in the ruza view and leaves a scroll target behind for it. The command sets
 * that target first, then the selected date, and then the view of the layout in use. The target
 * stays in shared state until someone replaces or clears it through the returned setter.
 */
import { type HiddenViews, type SharedSetter, useCommands, useSharedState } from '../core'
import { dayAtNoon, isValidCivilDate } from '../lib/civilDate'

interface RuzaFocus {
  date: string
  minute: number
}

interface RuzaFocusInput {
  isPhoneLayout: boolean
  hiddenViews: HiddenViews
  setSelectedDate: SharedSetter<Date>
  setViewMode(view: 'ruza'): void
  setMobileViewMode(view: 'ruza'): void
  setMobileActiveTab(tab: 'timeline'): void
  setDesktopSpace(space: 'calendar'): void
}

/** The way from elsewhere to a day beside its plan. */
export function useRuzaFocus(input: RuzaFocusInput) {
  const { isPhoneLayout, hiddenViews } = input
  /** Where the view scrolls to as soon as it can. */
  const [ruzaFocus, setRuzaFocus] = useSharedState<RuzaFocus | null>(null)
  const { openRuzaAt } = useCommands({
    openRuzaAt({ date, minute }: { date: string | null | undefined; minute?: number }) {
      if (!isValidCivilDate(date)) return
      // Minute 0 is midnight and a valid target, hence the test for undefined. A call without a
      // minute clears an older target.
      setRuzaFocus(minute === undefined ? null : { date, minute })
      input.setSelectedDate(dayAtNoon(date))
      input.setDesktopSpace('calendar')
      if (!isPhoneLayout) return input.setViewMode('ruza')
      input.setMobileViewMode('ruza')
      input.setMobileActiveTab('timeline')
    },
  })
  // While this layout hides the view, callers get undefined in place of the command.
  const isHidden = hiddenViews[isPhoneLayout ? 'mobile' : 'desktop'].some(view => view === 'ruza')
  return { ruzaFocus, setRuzaFocus, openRuzaAt: isHidden ? undefined : openRuzaAt }
}
