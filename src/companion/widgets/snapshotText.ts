import { isMap } from '../../lib/isMap'

// The snapshot as the text that the phone shell takes, and whether it says anything new. A widget that reloads costs
// the phone energy, and the shell refuses what is too long.

const sizeCap = 400_000
const warningLine = 300_000
/** What can be done without, the largest first. */
const dropOrder = ['monthWindow', 'days'] as const

/** The shell reads every id as text. */
const serialize = (snapshot: object) =>
  JSON.stringify(snapshot, (key, value) => (key === 'id' && typeof value === 'number' ? String(value) : value))

const byteLength = (text: string) => new TextEncoder().encode(text).length

const reason = 'Something grew — see widgetDayProjection.'

export function capWidgetSnapshot(snapshot: Record<string, unknown>) {
  let json = serialize(snapshot)
  let bytes = byteLength(json)
  const droppedFields: string[] = []
  if (bytes > warningLine && bytes <= sizeCap) {
    console.warn(
      `[widget] snapshot is ${bytes} B, past the ${warningLine} B warning line (cap ${sizeCap} B). ${reason}`,
    )
  }
  for (const field of dropOrder) {
    if (bytes <= sizeCap || !snapshot[field]) continue
    console.error(
      `[widget] snapshot is ${bytes} B, over the ${sizeCap} B cap: dropping \`${field}\` for this push. ${reason}`,
    )
    droppedFields.push(field)
    json = serialize({ ...snapshot, ...Object.fromEntries(droppedFields.map(name => [name, undefined])) })
    bytes = byteLength(json)
  }
  return { json, bytes, dropped: droppedFields.length > 0, droppedFields }
}

/** `hot`: without the days after tomorrow, which no widget shows at once. */
export interface WidgetFingerprint {
  full: string
  hot: string
}

/** Without what differs each time that a snapshot is built. */
function stableParts({ updatedAt, reloadWidgets, ...snapshot }: Record<string, unknown>) {
  const summary = isMap(snapshot.daySummary) ? snapshot.daySummary : {}
  if (!isMap(summary.upNext)) return snapshot
  const { countdownStartMs, ...upNext } = summary.upNext
  return { ...snapshot, daySummary: { ...summary, upNext } }
}

/** Whether the shell has to get a snapshot, and whether its widgets have to load it at once. */
export function compareWidgetFingerprint(snapshot: { days?: unknown[] }, previous: WidgetFingerprint | null) {
  const stable = stableParts(snapshot as Record<string, unknown>)
  const fingerprint = {
    full: JSON.stringify(stable),
    hot: JSON.stringify({ ...stable, days: snapshot.days?.slice(0, 1) }),
  }
  const push = fingerprint.full !== previous?.full
  return { push, reload: push && fingerprint.hot !== previous?.hot, fingerprint }
}
