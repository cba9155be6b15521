/*
 * Turns the raw fields of a log entry into what a reader sees: a coloured badge, an error text, an
 * app name, a time and a day heading. Two tables map known names to translation keys. A name
 * missing from them is shown as it is, and a timestamp that cannot be parsed gives an empty text.
 * The functions keep no state; translator, language and present time come from the caller.
 */
import type { ParseKeys, TFunction } from 'i18next'
import { addDays, toDateKey } from '../../lib/civilDate'
import { monthAndDay } from '../../lib/dateLabels'
import { formatDateForLocale } from '../../lib/localeText'
import type { IntentLogEntry } from './activityLog'

// How one line of the activity log reads.

const grey = 'bg-well text-soft'
const blue = 'bg-accent-well text-accent'
const green = 'bg-green/10 text-green'
const gold = 'bg-gold/10 text-gold'
const red = 'bg-red/10 text-red'
const purple = 'bg-purple/10 text-purple'

/**
 * Events, actions and the two statuses that are not ok share this one table, since a badge shows
 * just one of them.
 */
const kinds: Partial<Record<string, { text: ParseKeys; look: string }>> = {
  completed: { text: 'intentLog.eventCompleted', look: green },
  uncompleted: { text: 'intentLog.eventUncompleted', look: gold },
  deleted: { text: 'intentLog.eventDeleted', look: red },
  rescheduled: { text: 'intentLog.eventRescheduled', look: blue },
  updated: { text: 'intentLog.eventUpdated', look: grey },
  create: { text: 'intentLog.eventCreate', look: green },
  complete: { text: 'intentLog.eventComplete', look: green },
  open: { text: 'intentLog.eventOpen', look: blue },
  query: { text: 'intentLog.eventQuery', look: grey },
  notify: { text: 'intentLog.eventNotify', look: purple },
  error: { text: 'intentLog.eventError', look: red },
  warn: { text: 'intentLog.eventWarn', look: gold },
}

/**
 * The keys are matched exactly, against the part of an error before its first colon and space.
 */
const errors: Partial<Record<string, ParseKeys>> = {
  NoKeyError: 'intentLog.errorNoKey',
  WrongKeyError: 'intentLog.errorWrongKey',
  NotEncryptedError: 'intentLog.errorNotEncrypted',
  MalformedEnvelopeError: 'intentLog.errorMalformedEnvelope',
  InvalidPayloadError: 'intentLog.errorInvalidPayload',
  setup_incomplete: 'intentLog.errorSetupIncomplete',
  no_root_key: 'intentLog.errorNoRootKey',
  no_key: 'intentLog.errorKeyNotReady',
  early: 'intentLog.errorEarly',
  never_came: 'intentLog.errorNeverCame',
  too_old: 'intentLog.errorTooOld',
  expired: 'intentLog.errorExpired',
}

type Kind = Pick<IntentLogEntry, 'status' | 'event' | 'action'>

/**
 * Trouble outranks what happened: a warning about a completed task reads "warn". When all is well,
 * the event comes before the action, and a null or empty event leaves the action, such as
 * "create".
 */
const intentLogKind = ({ status, event, action }: Kind) => (status === 'ok' ? event || action : status)

/** What a later version may log has no text here yet, and shows its own. */
export function intentLogBadge(entry: Kind, t: TFunction): { text: string; look: string } {
  const name = intentLogKind(entry)
  // A plain lookup of "constructor" would find an inherited function instead of nothing, so only
  // own keys count.
  const kind = Object.hasOwn(kinds, name) ? kinds[name] : undefined
  return kind ? { ...kind, text: t(kind.text) } : { text: name, look: grey }
}

/** After a colon, some errors name what they are about. */
export function intentLogErrorText(error: string, t: TFunction): string {
  // "webdav: HTTP 507" is looked up as "webdav", has no text and is returned whole. The s flag
  // lets the cut run across line breaks, so a detail of several lines goes too.
  const name = error.replace(/: .*/s, '')
  const key = Object.hasOwn(errors, name) && errors[name]
  return key ? t(key) : error
}

/**
 * Only a leading "app." goes: "app.lifezelvo" becomes "lifezelvo".
 */
export const sourceAppLabel = (app: string) => app.replace(/^app\./, '')

const isInstant = (timestamp: string) => !Number.isNaN(Date.parse(timestamp))

export const logTimeText = (timestamp: string, language: string) =>
  isInstant(timestamp) ? formatDateForLocale(new Date(timestamp), { hour: '2-digit', minute: '2-digit' }, language) : ''

export function logDayLabel(timestamp: string, now: Date, t: TFunction, language: string): string {
  if (!isInstant(timestamp)) return ''
  // Both moments become day keys first, so the hour plays no part in the comparison.
  const date = toDateKey(new Date(timestamp))
  const today = toDateKey(now)
  if (date === today) return t('common.today')
  // A day ahead of now is neither today nor yesterday and gets its date.
  return date === addDays(today, -1) ? t('common.yesterday') : monthAndDay(date, 'short', language)
}
