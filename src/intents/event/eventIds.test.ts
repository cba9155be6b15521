/*
 * Checks that event ids sort by time and give that time back, that only exact file names are read,
 * and that derived names agree with Node's own SHA-256.
 */
import { createHash } from 'node:crypto'
import { expect, it } from 'vitest'
import { eventIdTime, intentDedupKey, newIntentEventId, parseIntentFileName, uuidFromText } from './eventIds'

it('sorts by the second in which an event was made', () => {
  // The first two lie only 0.2 seconds apart but in different seconds, so the random ending can't
  // change their order. Fractions are cut off, not rounded: 00.900 stays second 00.
  const times = ['2026-03-12T16:00:00.900Z', '2026-03-12T16:00:01.100Z', '2026-12-01T00:00:00Z'].map(
    text => new Date(text),
  )
  const ids = times.map(time => newIntentEventId(time))
  expect(ids.toSorted()).toEqual(ids)
  expect(ids.map(eventIdTime)).toEqual(times.map(time => Math.floor(time.getTime() / 1000) * 1000))
  expect(newIntentEventId(times[0])).not.toBe(ids[0])
  expect(eventIdTime(crypto.randomUUID())).toBeNaN()
})

it.each([
  ['20260312T160000Z-1f00ab.json', '20260312T160000Z-1f00ab'],
  ['20260312T160000Z-1f00abcd.json', '20260312T160000Z-1f00abcd'],
  ['20260312T160000Z-1F00AB.json', undefined],
  ['old/20260312T160000Z-1f00ab.json', undefined],
  ['20260312T160000Z-1f00ab.json.part', undefined],
  ['salt.json', undefined],
])('reads the file name %s', (name, id) => {
  expect(parseIntentFileName(name)?.event_id).toBe(id)
})

it('names the same things alike on every device', () => {
  // Without a due date the last part is empty, but its separator stays in the hashed text.
  expect(intentDedupKey('app.lastzelvo', '7')).toBe(createHash('sha256').update('app.lastzelvo|7|').digest('hex'))
  // Letters outside ASCII show that the text is hashed as UTF-8.
  const id = uuidFromText('Grüße')
  expect(id).toMatch(/^[0-9a-f]{8}-[0-9a-f]{4}-4[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/)
  expect(id.slice(0, 8)).toBe(createHash('sha256').update('Grüße').digest('hex').slice(0, 8))
})
