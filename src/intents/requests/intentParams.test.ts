/*
 * Checks both ends of a request: how readAddressIntent splits an address into event and remaining
 * search, and which sentence intentResultMessage makes of the result.
 */
import { expect, it } from 'vitest'
import { intentResultMessage, readAddressIntent } from './intentParams'
import '../../../tests/english'

// Only typed fields are parsed: duration becomes 30, while the title "1984" stays a text, and so
// does "high", which is no JSON. The blank before "01:00" turns back into "+" in due, where a date
// with "T" precedes it, but not in "Call at 3 01:00".
it.each([
  ['?layout=classic', null],
  [
    '?action=create&title=Buy%20milk&duration=30&all_day=false&assigned_user_ids=["ana"]',
    {
      action: 'create',
      payload: { title: 'Buy milk', duration: 30, all_day: false, assigned_user_ids: ['ana'] },
      search: '',
    },
  ],
  [
    '?layout=classic&view=month&date=2026-03-12&action=create&title=1984&source_entity_id=007&priority=high',
    {
      action: 'create',
      payload: { title: '1984', source_entity_id: '007', priority: 'high' },
      search: '?layout=classic',
    },
  ],
  [
    '?action=create&title=Call+at+3+01:00&due=2026-03-12T15:00:00+01:00',
    { action: 'create', payload: { title: 'Call at 3 01:00', due: '2026-03-12T15:00:00+01:00' }, search: '' },
  ],
])('reads %s', (search, intent) => {
  expect(readAddressIntent(search)).toEqual(intent)
})

const result = { success: true, task_id: '1', warning: '', error: '' }

// A warning to "create" is told only with isPartial, one to "complete" whenever there is one. The
// title is a Markdown link, of which just "Milk" may show.
it.each([
  ['create', {}, 'Task created: Milk'],
  ['create', { warning: 'added once', isPartial: true }, 'Task created: Milk (added once)'],
  ['complete', { warning: '2 tasks matched' }, 'Task completed: Milk (2 tasks matched)'],
  ['open', {}, 'Opened'],
  ['notify', {}, 'Done: Milk'],
  ['remove', { success: false, error: 'Unknown action: remove' }, 'Intent error: Unknown action: remove'],
])('tells what has become of %s', (action, told, message) => {
  expect(intentResultMessage(action, { ...result, ...told }, '[Milk](https://a.org)')).toBe(message)
})
