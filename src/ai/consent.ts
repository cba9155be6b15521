// A provider that was busy is asked again after a while. Meanwhile the user may have switched it off, or signed out: then
// nothing more is sent.

let consent = new AbortController()

/** Aborted as soon as the user has changed what may be asked, or whom. */
export const presentConsent = () => consent.signal

export function renewConsent(): void {
  consent.abort()
  consent = new AbortController()
}
