/** Not yet in every browser. To make a date format takes a slow device milliseconds, as the settings open. */
const { Temporal } = globalThis as { Temporal?: { Now: { timeZoneId(): string } } }

/** The time zone that the device is in, by its IANA name. */
export const deviceTimeZone = () => Temporal?.Now.timeZoneId() ?? Intl.DateTimeFormat().resolvedOptions().timeZone

/** The browser answers slowly, and the settings ask about forty zones. */
const resolvedNames = new Map<string, string>()
function resolvedName(zone: string): string {
  const name = resolvedNames.get(zone) ?? new Intl.DateTimeFormat('en', { timeZone: zone }).resolvedOptions().timeZone
  resolvedNames.set(zone, name)
  return name
}

/** Zones have several names: browsers say "Asia/Calcutta" where others say "Asia/Kolkata". */
export const isSameTimeZone = (one: string, other: string) => one === other || resolvedName(one) === resolvedName(other)
