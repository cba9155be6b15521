interface WeekInfo {
  firstDay: number
}

/** The first day of the week in a language, 0 for Sunday. */
export function firstWeekday(language: string): number {
  // Engines have this as a property, as a method or not at all; the types know neither.
  const locale: Intl.Locale & { weekInfo?: WeekInfo; getWeekInfo?(): WeekInfo } = new Intl.Locale(language)
  return ((locale.getWeekInfo?.() ?? locale.weekInfo)?.firstDay ?? 7) % 7
}
