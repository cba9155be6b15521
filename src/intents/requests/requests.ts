import type { UndoToast } from '../../core'
import { isMap } from '../../lib/isMap'
import { askPhone, phoneBridge } from '../../platform/bridges'
import { dispatchIntent } from '../handlers/dispatchIntent'
import { failed } from '../handlers/handled'
import { defaultTab, type OpenTab } from '../protocol'
import type { IntentPlanner } from '../receive/receiveEvent'
import { androidIntentActionAliases, intentResultMessage, readAddressIntent } from './intentParams'

// What is asked of the planner by a link, or by another app on an Android phone. It counts as the user's own doing.

export interface RequestsInput {
  planner: IntentPlanner & { openTab(tab: OpenTab): void }
  setUndoToast(toast: UndoToast): void
}

const carryOut = (action: string, payload: unknown, planner: IntentPlanner) =>
  planner.change(lists => dispatchIntent(action, payload, lists, { eventId: null, now: new Date() }))?.result ??
  failed('The planner cannot be changed in this window')

/** In one turn with the change, the address forgets it: a reload does not carry it out again. */
export function answerAddress({ planner, setUndoToast }: RequestsInput): void {
  const intent = readAddressIntent(location.search)
  if (!intent) return
  const { action, payload, search } = intent
  history.replaceState(history.state, '', location.pathname + search)
  if (action === 'query') {
    planner.openTab(defaultTab)
    setUndoToast({ message: 'Query: open Tolvane to see your task counts', actionable: false })
    return
  }
  setUndoToast({ message: intentResultMessage(action, carryOut(action, payload, planner)), actionable: false })
}

/** The shell forgets what it hands out. */
export function answerPhone({ planner }: RequestsInput): void {
  const intent = askPhone('getPendingIntent')
  if (!isMap(intent) || typeof intent.action !== 'string') return
  const { action, payload = {} } = intent
  const result = carryOut(androidIntentActionAliases[action] ?? action, payload, planner)
  try {
    phoneBridge()?.reportIntentResult?.(action, JSON.stringify(result))
  } catch (error) {
    console.warn('[intent] The shell has not taken the result:', error)
  }
}
