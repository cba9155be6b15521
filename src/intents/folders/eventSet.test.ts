/*
 * Checks that merging the events of a file with a device's own gives one sorted list without
 * doubles. Each result is merged once more and must then count as unchanged, or devices would go
 * on rewriting the file.
 */
import { expect, it } from 'vitest'
import { mergeEventSets } from './eventSet'

/**
 * With this emitted_at, only the id can tell the time that makes it an event.
 */
const event = (event_id: string) => ({ event_id, emitted_at: 'unreadable' })

// In Danish "aa" is the last letter.
const [first, second, third] = ['20260312T160000Z-1f00aa', '20260312T160000Z-1f00ab', '20260312T160000Z-1f00b0'].map(
  event,
)
const ended = event('20260228T000000Z-000000')
const merge = (file: unknown[], own: { event_id: string }[]) => mergeEventSets(file, own, new Set([ended.event_id]))

// In the last case one of five entries remains, hence four dropped; the device's own ended event
// is no news either.
it.each([
  ['an absent file without own events', [], [], [], {}],
  ['an own event that the file lacks', [second], [first], [first, second], { isChanged: true, hasOwnNews: true }],
  [
    'an own event that another writer has merged',
    [first, second],
    [first],
    [first, second],
    { confirmed: [first?.event_id] },
  ],
  ['ids in another order', [third, first], [], [first, third], { isChanged: true }],
  [
    'double, ended and broken entries',
    [ended, first, first, null, {}],
    [ended],
    [first],
    { isChanged: true, dropped: 4 },
  ],
])('merges %s', (_, file, own, events, told) => {
  const merged = merge(file, own as { event_id: string }[])
  expect(merged).toEqual({ events, isChanged: false, hasOwnNews: false, confirmed: [], dropped: 0, ...told })
  expect(merge(merged.events, own as { event_id: string }[]).isChanged).toBe(false)
})
