import { readSession, sessionKeys, writeSession } from '../platform/sessionStore'

// Where several people use one window, what somebody has typed and not sent yet waits for them alone: beside the texts of
// whoever uses it now, under "@" and the id of its user.

const account = /^hush-unsent:[^:]*:/

interface OpenField {
  keep(): void
  /** Shows what its next user has typed. */
  read(): void
}
const openFields = new Set<OpenField>()

/** For a field that stays on the page meanwhile. Returns the function that ends it. */
export function followUnsentUser(field: OpenField): () => void {
  openFields.add(field)
  return () => void openFields.delete(field)
}

const ofUser = (user: string | null) => `@${encodeURIComponent(user ?? '')}:`

/** Null for a time at which the device is nobody's own. */
export function changeUnsentUser(from: string | null, to: string | null): void {
  if (from === to) return
  function rename(former: string, next: string) {
    for (const key of sessionKeys()) {
      const [place] = key.match(account) ?? []
      const field = place && key.slice(place.length)
      if (!field?.startsWith(former) || (!former && field.startsWith('@'))) continue
      writeSession(`${place}${next}${field.slice(former.length)}`, readSession(key))
      writeSession(key, null)
    }
  }
  for (const { keep } of openFields) keep()
  rename('', ofUser(from))
  rename(ofUser(to), '')
  for (const { read } of openFields) read()
}
