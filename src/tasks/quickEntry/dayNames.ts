// The browser's names for days, weeks and months.

function namesIn(language: string) {
  const relative = new Intl.RelativeTimeFormat(language, { numeric: 'auto' })
  // 1 February 2026 was a Sunday.
  const weekdays = (weekday: 'long' | 'short') => {
    const format = new Intl.DateTimeFormat(language, { weekday })
    return Array.from({ length: 7 }, (_, day) => format.format(new Date(2026, 1, 1 + day, 12)))
  }
  // Beside a day, the names of months have another form in Slavic languages.
  const months = (month: 'long' | 'short', day?: 'numeric') => {
    const format = new Intl.DateTimeFormat(language, { month, day })
    return Array.from({ length: 12 }, (_, index) => {
      const parts = format.formatToParts(new Date(2026, index, 1, 12))
      return parts.find(part => part.type === 'month')?.value ?? ''
    })
  }
  return {
    /** From two days ago to the day after tomorrow. */
    nearDays: [-2, -1, 0, 1, 2].map(days => relative.format(days, 'day')),
    nextWeek: relative.format(1, 'week'),
    weekdays: weekdays('long'),
    shortWeekdays: weekdays('short'),
    months: months('long', 'numeric'),
    shortMonths: months('short', 'numeric'),
    bareMonths: months('long'),
  }
}

const known = new Map<string, ReturnType<typeof namesIn>>()

export function dayNames(language: string) {
  const names = known.get(language) ?? namesIn(language)
  known.set(language, names)
  return names
}
