import { i18n, pageParameters } from '../../core'
import { displayTitle } from '../../lib/titleText'
import type { IntentResult } from '../handlers/handled'

// Events that the page's address or another app on an Android phone hands in, and what the user reads of them.

/** By the names that automation apps send; others are actions already. */
export const androidIntentActionAliases: Record<string, string> = {
  'app.tolvane.CREATE': 'create',
  'app.tolvane.COMPLETE': 'complete',
  'app.tolvane.OPEN': 'open',
  'app.tolvane.QUERY': 'query',
}

/** An address holds nothing but texts. All other fields are texts, too: a task may be named "1984". */
const typedFields = new Set(['all_day', 'duration', 'priority', 'assigned_user_ids'])

function parseIntentParamValue(field: string, text: string): unknown {
  if (!typedFields.has(field)) return text
  try {
    return JSON.parse(text)
  } catch {
    return text
  }
}

/** In an address "+" is a blank, unless it was escaped: a zone such as "+01:00" has lost its sign then. */
const withZoneSign = (text: string) => text.replace(/^(\S+T\S+) (?=\d\d:?\d\d$)/, '$1+')

/** What the page itself reads from its address. */
const pageFields = new Set(Object.keys(pageParameters))

interface AddressIntent {
  action: string
  payload: Record<string, unknown>
  /** The address without the event, so that a reload does not carry it out again. */
  search: string
}

/** The event in the page's address; null without one. */
export function readAddressIntent(search: string): AddressIntent | null {
  const parameters = [...new URLSearchParams(search)]
  const action = new URLSearchParams(search).get('action')
  if (!action) return null
  const fields = parameters.filter(([name]) => name !== 'action' && !pageFields.has(name))
  const rest = new URLSearchParams(parameters.filter(([name]) => name === 'layout')).toString()
  return {
    action,
    payload: Object.fromEntries(fields.map(([name, text]) => [name, parseIntentParamValue(name, withZoneSign(text))])),
    search: rest && `?${rest}`,
  }
}

/** `title`: of what the request was about. */
export function intentResultMessage(
  action: string,
  { success, error, warning, isPartial }: IntentResult,
  title?: string,
): string {
  if (!success) return i18n.t('intentLog.requestFailed', { error })
  const named = (key: 'requestCreated' | 'requestCompleted' | 'requestDone') =>
    title ? i18n.t(`intentLog.${key}Title`, { title: displayTitle(title) }) : i18n.t(`intentLog.${key}`)
  if (action === 'create') return named('requestCreated') + (isPartial ? ` (${warning})` : '')
  if (action === 'complete') return named('requestCompleted') + (warning ? ` (${warning})` : '')
  return action === 'open' ? i18n.t('intentLog.requestOpened') : named('requestDone')
}
