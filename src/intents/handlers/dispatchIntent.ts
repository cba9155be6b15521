import { fromEvent } from '../../core'
import { eventMoment, type ReceivedEvent } from '../event/eventMoment'
import { handleCompleteIntent } from './complete'
import { handleCreateIntent } from './create'
import { failed, type Handled, type IntentLists, succeeded } from './handled'
import { handleNotifyIntent } from './notify'
import { handleOpenIntent } from './open'
import { handleQueryIntent } from './query'

const handlers = new Map([
  ['create', handleCreateIntent],
  ['complete', handleCompleteIntent],
  ['notify', handleNotifyIntent],
  ['open', handleOpenIntent],
  ['query', handleQueryIntent],
])

export interface DispatchedEvent extends ReceivedEvent {
  /** What waits for a device that has never looked before: others have long done it. */
  isFirstPass?: boolean
}

/** What an event makes of the lists. It never throws: what is wrong with an event stands in the result. */
export function dispatchIntent(action: string, payload: unknown, lists: IntentLists, event: DispatchedEvent): Handled {
  const handle = handlers.get(action)
  if (!handle) return { result: failed(`Unknown action: ${action}`) }
  if (event.isFirstPass && (action === 'complete' || action === 'open')) {
    return { result: succeeded({ warning: 'From before this device took part; left out' }) }
  }
  try {
    const handled = handle(payload, lists, eventMoment(event))
    // A sibling that asks for a task knows of it, also when it does so by a link.
    if (event.eventId !== null || action === 'create') {
      for (const list of Object.values(handled.lists ?? {})) fromEvent(list)
    }
    return handled
  } catch (error) {
    return { result: failed(error instanceof Error ? error.message : 'Invalid payload') }
  }
}
