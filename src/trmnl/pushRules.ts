// The display takes few updates an hour, whoever sends them.

const minuteMs = 60_000
const floorMs = 5 * minuteMs
const refreshMs = 15 * minuteMs
const longestPauseMs = 60 * minuteMs

export interface PushState {
  /** Of the last attempt, in milliseconds. */
  lastPushAt: number
  backoffUntil: number
  backoffCount: number
  /** Of what the display shows. */
  lastFingerprint: string | null
  /** The address that takes no more than a small text. */
  smallFor?: string
  /** The day that was sent then. */
  date?: string
}

export const noPush: PushState = { lastPushAt: 0, backoffUntil: 0, backoffCount: 0, lastFingerprint: null }

interface ChosenDay {
  date: string
  /** When this window went to that day. */
  chosenAt: number
  now: number
}

/** Of several windows, the one that went to its day last tells the display, for as long as it goes on doing so. */
export const isLeftToOthers = ({ date, lastPushAt }: PushState, { now, ...own }: ChosenDay): boolean =>
  date !== undefined && date !== own.date && own.chosenAt < lastPushAt && now - lastPushAt < refreshMs + floorMs

interface PushQuestion extends Pick<PushState, 'lastPushAt' | 'backoffUntil' | 'lastFingerprint'> {
  now: number
  fingerprint: string
  /** The user has asked for it. */
  manual?: boolean
}

export function decideTrmnlPush({ now, manual, ...state }: PushQuestion): { push: boolean; reason: string } {
  if (manual) return { push: true, reason: 'manual' }
  if (state.backoffUntil > now) return { push: false, reason: 'backoff' }
  const isChanged = state.fingerprint !== state.lastFingerprint
  const push = now - state.lastPushAt >= (isChanged ? floorMs : refreshMs)
  return { push, reason: isChanged ? (push ? 'changed' : 'floor') : push ? 'time-refresh' : 'unchanged' }
}

/** After the display's server has asked for a pause. */
export function withBackoff(state: PushState, now: number, retryAfterSeconds: number | null): PushState {
  const backoffCount = state.backoffCount + 1
  const pauseMs = Math.min(floorMs * 2 ** (backoffCount - 1), longestPauseMs)
  return { ...state, backoffCount, backoffUntil: now + Math.max(pauseMs, (retryAfterSeconds ?? 0) * 1000) }
}
