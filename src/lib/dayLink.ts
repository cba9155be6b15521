import { isValidCivilDate } from './civilDate'

// Links into a day, as phone shells and notifications open them: "day?date=2025-06-02&view=month".

interface DayLinkOptions {
  phoneLayout: boolean
  /** The device is a phone, whose month view lies on its timeline tab. */
  phone?: boolean
  hiddenViews: { desktop: string[]; mobile: string[] }
  defaultView: string
  mobileDefaultView: string
}

interface DayLink {
  date: string | null
  dial: boolean
  desktopView: string | null
  mobileView: string | null
  mobileTab: 'timeline' | null
  /** The date whose day sheet opens in the month view. */
  monthSheet: string | null
}

export function parseDayLink(
  params: { date?: string | null; view?: string | null },
  { phoneLayout, phone = false, hiddenViews, defaultView, mobileDefaultView }: DayLinkOptions,
): DayLink {
  const date = isValidCivilDate(params.date) ? params.date : null
  const link: DayLink = { date, dial: false, desktopView: null, mobileView: null, mobileTab: null, monthSheet: null }
  if (params.view === 'dial') return { ...link, dial: true }
  if (params.view !== 'month') return { ...link, desktopView: 'day' }
  const hidden = phoneLayout ? hiddenViews.mobile : hiddenViews.desktop
  const showsMonth = !hidden.includes('month')
  return {
    ...link,
    ...(phoneLayout
      ? { mobileView: showsMonth ? 'month' : mobileDefaultView }
      : { desktopView: showsMonth ? 'month' : defaultView }),
    mobileTab: phone ? 'timeline' : null,
    monthSheet: showsMonth ? date : null,
  }
}

/** Whether the month view opens the sheet that a link asked for, and whether it has dealt with the request. */
export function monthSheetRequestDecision(
  request: string | null,
  { selectedStr, docked }: { selectedStr: string; docked: boolean },
): { open: string | null; clear: boolean } {
  return { open: !docked && request === selectedStr ? request : null, clear: Boolean(request) }
}

/** The link that a phone shell keeps for the page; some shells hand it over as JSON text. */
export function parsePendingDeepLink(value: unknown): string | null {
  if (typeof value !== 'string' || value === 'null') return null
  if (value.startsWith('"')) {
    try {
      const link: unknown = JSON.parse(value)
      return typeof link === 'string' ? link || null : null
    } catch {
      // Not JSON after all: only its quotes go.
    }
  }
  return value.replace(/^"|"$/g, '') || null
}
