/** From a text that begins and ends as a calendar. Half of one would pass for the whole, and the rest for deleted. */
export const isWholeCalendar = (text: string) =>
  /^\s*BEGIN:VCALENDAR\s/.test(text) && /\sEND:VCALENDAR$/.test(text.trimEnd().slice(-20))
