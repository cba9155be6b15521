/** The time zone that the device is in, by its IANA name. */
export const deviceTimeZone = () => Intl.DateTimeFormat().resolvedOptions().timeZone

const resolvedName = (zone: string) => new Intl.DateTimeFormat('en', { timeZone: zone }).resolvedOptions().timeZone

/** Zones have several names: browsers say "Asia/Calcutta" where others say "Asia/Kolkata". */
export const isSameTimeZone = (one: string, other: string) => one === other || resolvedName(one) === resolvedName(other)
