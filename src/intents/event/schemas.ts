/*
 * Lays down the form of intent events as valibot schemas, and builds and parses events by them.
 * buildIntentEvent fills in the header and hands the whole to parseIntentEvent, so that a draft
 * passes the same checks as an event that comes from elsewhere. The action chooses the schema of
 * the payload, and strict objects refuse unknown keys in the envelope as well as in the payload.
 * Encrypted events share the header fields but have a separate schema, which can't judge their
 * content before it is opened.
 */
import * as v from 'valibot'
import { isValidCivilDate } from '../../lib/civilDate'
import { ownAppId, priorityWords, schemaVersion, taskEvents } from '../protocol'
import { newIntentEventId, saltForm } from './eventIds'
import { isZonedMoment } from './values'

// What an event may hold. A field that nobody has agreed on makes the whole event invalid.

const filled = v.pipe(v.string(), v.minLength(1))
/** Blanks alone name no task, and are part of every title. */
const titled = v.pipe(v.string(), v.regex(/\S/, 'expected a title'))
/**
 * Only checks: the text keeps the offset with which it came.
 */
const zonedMoment = v.pipe(v.string(), v.check(isZonedMoment, 'expected an ISO 8601 date-time with a zone'))
const plainDate = v.pipe(
  v.string(),
  v.check(text => isValidCivilDate(text), 'expected YYYY-MM-DD'),
)
/**
 * The message depends on whether the input has a "T": "2026-03-12T17:00:00" is told that its zone
 * is missing, "12.3.2026" how a date is written.
 */
const dateOrMoment = v.pipe(
  v.string(),
  v.check(
    text => isZonedMoment(text) || isValidCivilDate(text),
    input =>
      String(input.received).includes('T') ? 'expected an ISO 8601 date-time with a zone' : 'expected YYYY-MM-DD',
  ),
)

/**
 * A number is the place of a word in priorityWords. Words are lower-cased for the comparison only,
 * so "High" passes and stays "High"; normaliseIntentPriority makes the number of it.
 */
const priority = v.union([
  v.pipe(v.number(), v.integer(), v.minValue(0), v.maxValue(3)),
  v.pipe(
    v.string(),
    v.check(
      word => (priorityWords as readonly string[]).includes(word.toLowerCase()),
      `expected one of: ${priorityWords.join(', ')} (case-insensitive)`,
    ),
  ),
])

/**
 * The last two checks compare fields with each other, and forward pins their issue to the field at
 * fault. A duration of 15 passes without any due value and with one that has a time, but not with
 * "2026-03-12". Likewise source_app may stand alone, source_entity_id may not.
 */
export const CreateSchema = v.pipe(
  v.strictObject({
    title: titled,
    due: v.optional(dateOrMoment),
    duration: v.optional(v.pipe(v.number(), v.integer(), v.minValue(1))),
    all_day: v.optional(v.boolean()),
    deadline: v.optional(plainDate),
    tags: v.optional(v.string()),
    priority: v.optional(priority),
    notes: v.optional(v.string()),
    project: v.optional(v.string()),
    recurring: v.optional(filled),
    source_app: v.optional(
      v.pipe(v.string(), v.regex(/^[a-z][a-z0-9_]*(\.[a-z][a-z0-9_]*)+$/, 'expected an app id such as app.name')),
    ),
    source_entity_id: v.optional(filled),
    assigned_user_ids: v.optional(v.array(v.string())),
    entity_type: v.optional(filled),
  }),
  v.forward(
    v.check(
      ({ duration, due }) => duration === undefined || due === undefined || due.includes('T'),
      'duration requires `due` with a time component',
    ),
    ['duration'],
  ),
  v.forward(
    v.check(
      ({ source_entity_id, source_app }) => source_entity_id === undefined || source_app !== undefined,
      'source_entity_id requires source_app',
    ),
    ['source_entity_id'],
  ),
)
export type CreatePayload = v.InferOutput<typeof CreateSchema>

/**
 * The title is all that tells which task is meant; there is no field for an id.
 */
export const CompleteSchema = v.strictObject({ title: titled, completed_at: v.optional(zonedMoment) })

export const OpenSchema = v.strictObject({ tab: v.optional(filled) })

/**
 * The payload must still be there as an empty object, and any key in it is refused.
 */
export const QuerySchema = v.strictObject({})

/**
 * Here source_app may be any filled text, whereas CreateSchema asks for the dotted form of an app
 * id.
 */
export const NotifySchema = v.strictObject({
  event_id: filled,
  source_app: filled,
  source_entity_id: filled,
  event: v.picklist(taskEvents),
  task_id: filled,
  title: filled,
  timestamp: zonedMoment,
  entity_type: v.optional(filled),
  due: v.optional(dateOrMoment),
  previous_due: v.optional(dateOrMoment),
  completed_at: v.optional(zonedMoment),
  completed_by_user_id: v.optional(v.string()),
})
export type NotifyPayload = v.InferOutput<typeof NotifySchema>

/**
 * Spread into the plain and the encrypted envelopes, so a change here alters both. The version is
 * a literal: an event of any other version fails as a whole.
 */
const header = {
  schema_version: v.literal(schemaVersion),
  event_id: filled,
  emitted_at: zonedMoment,
  emitted_by: filled,
}

/**
 * Looks at the action first and then checks against that branch alone, so the issues name what is
 * wrong in that payload. A new action needs a branch here, or its events are refused.
 */
const EnvelopeSchema = v.variant('action', [
  v.strictObject({ ...header, action: v.literal('create'), payload: CreateSchema }),
  v.strictObject({ ...header, action: v.literal('complete'), payload: CompleteSchema }),
  v.strictObject({ ...header, action: v.literal('open'), payload: OpenSchema }),
  v.strictObject({ ...header, action: v.literal('query'), payload: QuerySchema }),
  v.strictObject({ ...header, action: v.literal('notify'), payload: NotifySchema }),
])
/**
 * A union told apart by its action: once that is compared, TypeScript knows the type of the
 * payload.
 */
export type IntentEvent = v.InferOutput<typeof EnvelopeSchema>

/** `action` and the payload travel inside the ciphertext. */
export const EncryptedEnvelopeSchema = v.strictObject({
  ...header,
  encrypted: v.literal(true),
  salt: v.pipe(v.string(), v.regex(saltForm, 'salt must be base64-encoded and decode to exactly 16 bytes')),
  iv: filled,
  source_app: v.optional(v.string()),
  source_entity_id: v.optional(v.string()),
  due: v.optional(v.string()),
  payload_ciphertext: filled,
})
export type EncryptedIntentEvent = v.InferOutput<typeof EncryptedEnvelopeSchema>

/**
 * Action and payload have loose types because a draft has not been checked yet.
 */
export interface IntentDraft {
  action: string
  payload: unknown
  emittedBy?: string
  emittedAt?: Date
  /**
   * Made from emittedAt when left out, so that id and time agree. That default reads emittedAt and
   * must therefore come after it in the destructuring.
   */
  eventId?: string
}

/** Throws the schema's error when the event would be none that the others can read. */
export const buildIntentEvent = ({
  action,
  payload,
  emittedBy = ownAppId,
  emittedAt = new Date(),
  eventId = newIntentEventId(emittedAt),
}: IntentDraft): IntentEvent =>
  parseIntentEvent({
    schema_version: schemaVersion,
    event_id: eventId,
    emitted_at: emittedAt.toISOString(),
    emitted_by: emittedBy,
    action,
    payload,
  })

export const parseIntentEvent = (value: unknown): IntentEvent => v.parse(EnvelopeSchema, value)
