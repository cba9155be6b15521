/*
 * Checks which events the schemas let through and which they refuse. Drafts of all five actions go
 * through buildIntentEvent, which puts an envelope together and parses it, so that a refusal shows
 * as a thrown message. Envelopes with one field altered go straight to parseIntentEvent. The
 * encrypted form is held against its own schema, since buildIntentEvent makes plain events only.
 */
import { parse } from 'valibot'
import { describe, expect, it } from 'vitest'
import { intentFileName } from './eventIds'
import { buildIntentEvent, EncryptedEnvelopeSchema, parseIntentEvent } from './schemas'

/**
 * The quarter of a second shows that emitted_at keeps milliseconds, while the event id made from
 * the same time stops at the second.
 */
const emittedAt = new Date('2026-03-12T16:00:00.250Z')
const build = (action: string, payload: unknown) => buildIntentEvent({ action, payload, emittedAt })

/**
 * Holds just the fields that a notify payload must have; the cases spread it and add or spoil one.
 */
const notify = {
  event_id: '20260312T160000Z-1f00ab',
  source_app: 'app.tolvane',
  source_entity_id: 'g',
  event: 'completed',
  task_id: 't',
  title: 'Run',
  timestamp: '2026-03-12T16:00:00Z',
}

it('builds an event that its readers accept', () => {
  const event = build('create', { title: 'Tea', due: '2026-03-12T17:00:00+0100', duration: 15, priority: 'High' })
  expect(event).toMatchObject({ schema_version: 1, emitted_by: 'app.tolvane', emitted_at: '2026-03-12T16:00:00.250Z' })
  expect(intentFileName(event)).toMatch(/^20260312T160000Z-[0-9a-f]{6}\.json$/)
  // The way through JSON text is the one a stored event takes. Equality also shows that the
  // schemas check without rewriting: "High" and "+0100" stay as they were written.
  expect(parseIntentEvent(JSON.parse(JSON.stringify(event)))).toEqual(event)
})

it.each([
  ['query', {}],
  ['open', {}],
  ['complete', { title: 'Tea', completed_at: '2026-03-12T17:00:00.5+01:00' }],
  ['notify', { ...notify, previous_due: '2026-03-12' }],
  ['create', { title: '1984', source_app: 'app.lastzelvo', source_entity_id: '7', assigned_user_ids: ['ana'] }],
])('accepts %s with %o', (action, payload) => {
  expect(build(action, payload).payload).toEqual(payload)
})

describe('refuses', () => {
  it.each([
    ['query', { date: 'today' }, 'Invalid key'],
    ['create', { title: '' }, 'expected a title'],
    ['complete', { title: ' ' }, 'expected a title'],
    ['create', { title: 'Tea', colour: 'red' }, 'Invalid key'],
    ['create', { title: 'Tea', due: '2026-03-12', duration: 15 }, 'duration requires `due` with a time component'],
    ['create', { title: 'Tea', source_entity_id: '7' }, 'source_entity_id requires source_app'],
    ['create', { title: 'Tea', due: '12.3.2026' }, 'expected YYYY-MM-DD'],
    ['create', { title: 'Tea', deadline: '2026-02-30' }, 'expected YYYY-MM-DD'],
    ['create', { title: 'Tea', due: '2026-03-12T17:00:00' }, 'expected an ISO 8601 date-time with a zone'],
    ['create', { title: 'Tea', priority: 'urgent' }, 'expected one of: none, low, medium, high (case-insensitive)'],
    ['create', { title: 'Tea', source_app: 'LastZelvo' }, 'expected an app id'],
    ['notify', { ...notify, event: 'moved' }, 'Invalid type'],
    ['remove', {}, 'Invalid type'],
  ])('%s with %o', (action, payload, message) => {
    // A string given to toThrow needs to be only a part of the message, so "expected an app id"
    // also matches the longer text with its example.
    expect(() => build(action, payload)).toThrow(message)
  })

  it.each([
    ['another version', { schema_version: 2 }],
    ['an unknown field', { extra: 1 }],
    ['no zone', { emitted_at: '2026-03-12T16:00:00' }],
  ])('an event with %s', (_, changes) => {
    expect(() => parseIntentEvent({ ...build('query', {}), ...changes })).toThrow()
  })

  it('an encrypted event whose salt has 15 bytes', () => {
    // Action and payload must go, as the strict encrypted schema refuses both as unknown keys.
    const { action, payload, ...header } = build('query', {})
    const sealed = { ...header, encrypted: true, iv: 'aXY=', payload_ciphertext: 'eA==' }
    // 16 bytes make 24 base64 characters that end in "==", 15 bytes make 20 without padding.
    const saltOf = (length: number) => btoa('s'.repeat(length))
    expect(parse(EncryptedEnvelopeSchema, { ...sealed, salt: saltOf(16) })).toMatchObject({ encrypted: true })
    expect(() => parse(EncryptedEnvelopeSchema, { ...sealed, salt: saltOf(15) })).toThrow('exactly 16 bytes')
  })
})
