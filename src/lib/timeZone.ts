/** The time zone that the device is in, by its IANA name. */
export const deviceTimeZone = () => Intl.DateTimeFormat().resolvedOptions().timeZone
