// Which calendar views exist, in the order of their keys, cyclers and menus, and which the user hides on this device.

export const desktopViews = ['multi', 'day', 'week', 'month', 'sched', 'ruza'] as const
/** For windows too narrow for three day columns, and tablets in landscape. */
export const narrowViews = ['multi', 'month', 'sched', 'ruza'] as const
/** For phones, and tablets in portrait. */
export const phoneViews = ['grid', 'list', 'month', 'sched', 'ruza'] as const

export type DesktopView = (typeof desktopViews)[number]
export type PhoneView = (typeof phoneViews)[number]
type View = DesktopView | PhoneView

const viewsByScope = { desktop: desktopViews, mobile: phoneViews }
export type ViewScope = keyof typeof viewsByScope

export const viewShortcutKeys: Record<DesktopView, string> = {
  multi: '1',
  day: '2',
  week: '3',
  month: '4',
  sched: '5',
  ruza: '6',
}

export const desktopViewLabelKeys = {
  multi: 'sched.viewMultiShort',
  day: 'sched.viewDayShort',
  week: 'sched.viewWeekShort',
  month: 'sched.viewMonthShort',
  sched: 'sched.viewSchedShort',
  ruza: 'sched.viewRuzaShort',
} as const satisfies Record<DesktopView, string>

export const phoneViewLabelKeys = {
  grid: 'settings.viewGrid',
  list: 'settings.viewList',
  month: 'sched.viewMonthShort',
  sched: 'settings.viewSched',
  ruza: 'sched.viewRuzaShort',
} as const satisfies Record<PhoneView, string>

export interface HiddenViews {
  desktop: DesktopView[]
  mobile: PhoneView[]
}

/** Views that exist only while their feature is on. */
const featureGatedViews = { ruza: 'ruzaEnabled' } as const
type ViewFeatures = Record<(typeof featureGatedViews)[keyof typeof featureGatedViews], boolean>

const isSwitchedOff = (view: View, features: ViewFeatures) =>
  view in featureGatedViews && !features[featureGatedViews[view as keyof typeof featureGatedViews]]

export const viewsWithFeatureOn = <V extends View>(list: readonly V[], features: ViewFeatures): V[] =>
  list.filter(view => !isSwitchedOff(view, features))

/** Counts the views of features that are off as hidden. The result is for showing, never for the store. */
export function withGatedViewsHidden(hidden: HiddenViews, features: ViewFeatures): HiddenViews {
  const missing = <V extends View>(list: readonly V[], already: V[]) =>
    list.filter(view => isSwitchedOff(view, features) && !already.includes(view))
  const desktop = missing(desktopViews, hidden.desktop)
  const mobile = missing(phoneViews, hidden.mobile)
  if (desktop.length + mobile.length === 0) return hidden
  return { desktop: [...hidden.desktop, ...desktop], mobile: [...hidden.mobile, ...mobile] }
}

/** Any stored value as hidden views. A list that would hide every view of its scope hides none. */
export function normalizeHiddenViews(value: unknown): HiddenViews {
  const stored = Array.isArray(value)
    ? { desktop: value, mobile: value }
    : ((value ?? {}) as Partial<Record<ViewScope, unknown>>)
  const known = <V extends View>(views: readonly V[], names: unknown) => {
    const hidden = Array.isArray(names) ? views.filter(view => names.includes(view)) : []
    return hidden.length === views.length ? [] : hidden
  }
  return { desktop: known(desktopViews, stored.desktop), mobile: known(phoneViews, stored.mobile) }
}

/** Hides or shows a view. The last visible view of its scope stays: the same object comes back. */
export function withViewHidden(
  hidden: HiddenViews,
  scope: ViewScope,
  view: View,
  hide: boolean,
  features: ViewFeatures,
): HiddenViews {
  const others = (hidden[scope] as View[]).filter(other => other !== view)
  const staying = visibleViewsOf(viewsWithFeatureOn<View>(viewsByScope[scope], features), [...others, view])
  if (hide && staying.length === 0) return hidden
  return normalizeHiddenViews({ ...hidden, [scope]: hide ? [...others, view] : others })
}

export const visibleViewsOf = <V extends View>(list: readonly V[], hidden: readonly View[] = []): V[] =>
  list.filter(view => !hidden.includes(view))

/** The first view that is not hidden, else the list's first. */
export const firstVisibleView = <V extends View>(list: readonly [V, ...V[]], hidden: readonly View[] = []): V =>
  visibleViewsOf(list, hidden)[0] ?? list[0]

/** For stored defaults and page parameters. */
export const pickAllowedView = <V extends View>(value: unknown, allowed: readonly V[], fallback: V): V =>
  allowed.find(view => view === value) ?? fallback

function cycleList<V extends View>(list: readonly [V, ...V[]], skipMonth: boolean, hidden: readonly View[]): V[] {
  const views = visibleViewsOf(list, hidden).filter(view => !(skipMonth && view === 'month'))
  return views.length > 0 ? views : [list[0]]
}

/** What the view keys and the cycler switch between; the open day dial has no month. */
export const desktopCycleList = (wide: boolean, dialOpen = false, hidden: readonly View[] = []): DesktopView[] =>
  cycleList<DesktopView>(wide ? desktopViews : narrowViews, dialOpen, hidden)

export const phoneCycleList = (dialOpen = false, hidden: readonly View[] = []): PhoneView[] =>
  cycleList<PhoneView>(phoneViews, dialOpen, hidden)

/** The view after the current one, going round; the first when the list lacks it. */
export const nextViewInCycle = <V extends View>(list: readonly V[], current: V): V =>
  list[(list.indexOf(current) + 1) % list.length] ?? current
