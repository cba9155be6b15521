import { readSession, sessionKeys, writeSession } from '../platform/sessionStore'

// What is typed into the planner's forms and not sent yet stays in each window's per-session store: under "hush-unsent:",
// the account's id or "guest", and the name of the field.

const prefix = 'hush-unsent:'
/** Also what waits for another user of this window. */
const diaryKey = /^hush-unsent:[^:]*:(@[^:]*:)?diary:/
const unsentKeys = () => sessionKeys().filter(key => key.startsWith(prefix))

interface UnsentEntry {
  typed: { date: string; text: string; city?: string; weather?: string; timeZone?: string }
  begunAt: string
}

/** The diary among them, as new entries of the journal. */
function diary(now: Date): Record<string, object> {
  const keys = unsentKeys().filter(key => diaryKey.test(key))
  const entries = keys.flatMap(key => {
    const { typed, begunAt }: UnsentEntry = JSON.parse(readSession(key) ?? '')
    const { date, text, city, weather, timeZone } = typed
    const id = `entry:${crypto.randomUUID()}`
    const entry = { id, date, text, city, weather, timeZone, createdAt: begunAt, updatedAt: now.toISOString() }
    return text.trim() ? [[id, entry]] : []
  })
  return Object.fromEntries(entries)
}

/** A guest who signs in takes them along. */
function handOver(userId: string): void {
  const guest = `${prefix}guest:`
  for (const key of unsentKeys().filter(name => name.startsWith(guest))) {
    writeSession(`${prefix}${userId}:${key.slice(guest.length)}`, readSession(key))
    writeSession(key, null)
  }
}

/** For a moment at which no planner is mounted: it writes them on its way out. */
function clear(): void {
  for (const key of unsentKeys()) writeSession(key, null)
}

export const unsentTexts = { diary, handOver, clear }
