import { i18n, type UndoToast } from '../../core'
import type { Goal } from '../../goals'
import { isMap } from '../../lib/isMap'
import type { UndoStep } from '../../lib/undoStep'
import { askPhone, phoneBridge } from '../../platform/bridges'
import type { VisibilityTest } from '../../tasks'
import { dispatchIntent } from '../handlers/dispatchIntent'
import { failed, type IntentLists, type IntentResult } from '../handlers/handled'
import { defaultTab, type OpenTab } from '../protocol'
import type { IntentPlanner } from '../receive/receiveEvent'
import { goalStep } from './goalStep'
import { androidIntentActionAliases, intentResultMessage, readAddressIntent } from './intentParams'

// What is asked of the planner by a link, or by another app on an Android phone. It counts as the user's own doing.

export interface RequestsInput {
  planner: IntentPlanner & { openTab(tab: OpenTab): void }
  isVisibleForUser: VisibilityTest
  /** `change` becomes a step if it changes the task lists. */
  pushUndo(change: () => void): void
  pushUndoAction(step: UndoStep): void
  setUndoToast(toast: UndoToast): void
}

/** What a request has come to, the title of what it was about, and whether it has left a step of undo. */
interface Outcome {
  result: IntentResult
  title?: string
  isUndoable: boolean
}

function carryOut(action: string, payload: unknown, input: RequestsInput): Outcome {
  const { planner, isVisibleForUser, pushUndo, pushUndoAction } = input
  let outcome: Outcome = { result: failed('The planner cannot be changed in this window'), isUndoable: false }
  const change = (lists: IntentLists) => {
    const handled = dispatchIntent(action, payload, lists, { eventId: null, now: new Date(), isVisibleForUser })
    const { result, lists: changes = {} } = handled
    const copiesIn = ({ tasks, unscheduledTasks, recurringTasks, goals }: IntentLists) =>
      [...tasks, ...unscheduledTasks, ...recurringTasks, ...goals].filter(({ id }) => String(id) === result.task_id)
    const [[before], [after]] = [copiesIn(lists), copiesIn({ ...lists, ...changes })]
    if (changes.goals) pushUndoAction(goalStep(planner, result.task_id, before as Goal, after as Goal))
    outcome = { result, title: (after ?? before)?.title, isUndoable: before !== after }
    return handled
  }
  pushUndo(() => {
    const isStored = planner.change(change)?.isStored
    // The change waits for room, and is gone with the page: nobody may count on it yet.
    if (!isStored && outcome.isUndoable) {
      outcome.result = { ...outcome.result, success: false, error: i18n.t('app.notSavedYet') }
    }
  })
  return outcome
}

/** In one turn with the change, the address forgets it: a reload does not carry it out again. */
export function answerAddress(input: RequestsInput): void {
  const { planner, setUndoToast } = input
  const intent = readAddressIntent(location.search)
  if (!intent) return
  const { action, payload, search } = intent
  history.replaceState(history.state, '', location.pathname + search)
  if (action === 'query') {
    planner.openTab(defaultTab)
    setUndoToast({ message: i18n.t('intentLog.requestQuery'), actionable: false })
    return
  }
  const { result, title, isUndoable } = carryOut(action, payload, input)
  setUndoToast({ message: intentResultMessage(action, result, title), actionable: isUndoable })
}

/** The shell forgets what it hands out. */
export function answerPhone(input: RequestsInput): void {
  const intent = askPhone('getPendingIntent')
  if (!isMap(intent) || typeof intent.action !== 'string') return
  const { action, payload = {} } = intent
  const { result } = carryOut(androidIntentActionAliases[action] ?? action, payload, input)
  try {
    phoneBridge()?.reportIntentResult?.(action, JSON.stringify(result))
  } catch (error) {
    console.warn('[intent] The shell has not taken the result:', error)
  }
}
