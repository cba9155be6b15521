import { underLock } from '../platform/locks'
import type { TextStore } from '../platform/textStore'
import { buildTrmnlPayload, type TrmnlDay, trimTrmnlPayload, trmnlFingerprint } from './payload'
import type { PushAnswer } from './postWebhook'
import { postTrmnlWebhook } from './postWebhook'
import { decideTrmnlPush, isLeftToOthers, noPush, type PushState, withBackoff } from './pushRules'
import { type TrmnlConfig, trmnlPushStateKey } from './trmnlConfig'

/** What everybody may send; subscribers more. */
const smallBytes = 1900
const tooLarge = [413, 422]

function readState(store: TextStore): PushState {
  try {
    return { ...noPush, ...JSON.parse(store.read(trmnlPushStateKey) ?? '{}') }
  } catch {
    return noPush
  }
}

function writeState(store: TextStore, state: PushState): void {
  try {
    store.write(trmnlPushStateKey, JSON.stringify(state))
  } catch (error) {
    console.error('Error saving data:', trmnlPushStateKey, error)
  }
}

/** What the user can do about a failed push. */
export function adviceOn({ status, rateLimited }: PushAnswer): 'wait' | 'checkAddress' | 'checkNetwork' {
  if (rateLimited) return 'wait'
  return status && status < 500 ? 'checkAddress' : 'checkNetwork'
}

interface Push {
  store: TextStore
  config: TrmnlConfig
  /** Worked out when the turn comes. */
  day(): TrmnlDay
  /** When this window went to that day. */
  chosenAt: number
  now(): number
  manual: boolean
  onStart(): void
}

/** All windows share one memory of what was sent. Answers null when there is nothing to send. */
export const pushToTrmnl = ({ store, config, day, chosenAt, now, manual, onStart }: Push): Promise<PushAnswer | null> =>
  underLock('tolvane-trmnl-push', async () => {
    const state = readState(store)
    const present = day()
    const { date } = present
    if (!manual && isLeftToOthers(state, { date, chosenAt, now: now() })) return null
    const payload = buildTrmnlPayload(present)
    const fingerprint = trmnlFingerprint(payload, present.routines)
    if (!decideTrmnlPush({ now: now(), fingerprint, manual, ...state }).push) return null
    onStart()
    // Another window reads it only some milliseconds later: told after the push, it would send once more.
    const begun = { ...state, date, lastPushAt: now() }
    writeState(store, begun)

    let smallFor = state.smallFor === config.webhookUrl ? state.smallFor : undefined
    const whole = trimTrmnlPayload(payload, smallFor ? smallBytes : undefined)
    let answer = await postTrmnlWebhook(config, whole)
    const small = trimTrmnlPayload(payload, smallBytes)
    if (tooLarge.includes(answer.status ?? 0) && small.schedule.length < whole.schedule.length) {
      answer = await postTrmnlWebhook(config, small)
      if (answer.success) smallFor = config.webhookUrl
    }

    // Whoever has signed out meanwhile leaves nothing behind.
    if (store.read(trmnlPushStateKey) === null) return answer
    const sent = { ...begun, smallFor }
    if (answer.success) writeState(store, { ...sent, backoffCount: 0, backoffUntil: 0, lastFingerprint: fingerprint })
    else if (!answer.rateLimited) writeState(store, sent)
    else {
      const paused = withBackoff(sent, now(), answer.retryAfterSeconds ?? null)
      const until = new Date(paused.backoffUntil).toLocaleTimeString()
      console.info(`TRMNL: backing off until ${until} after ${paused.backoffCount} refusals in a row`)
      writeState(store, paused)
    }
    return answer
  })
