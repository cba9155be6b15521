// An activity log with a line of every kind, for the day at which the tests begin.

const line = (id: string, direction: 'in' | 'out', timestamp: string, fields: object) => ({
  id,
  direction,
  action: 'notify',
  event: null,
  source_app: 'app.lifezelvo',
  title: 'Buy oat milk #home',
  timestamp: `2026-03-${timestamp}:00.000+01:00`,
  status: 'ok',
  error: null,
  ...fields,
})

/**
 * Shared by entries 2 and 3, so the same long title stands once on an outgoing and once on an
 * incoming line.
 */
const longTitle =
  'Prepare everything for the long weekend by the lake with the whole family and the neighbours #family #travel'
/**
 * Eight times the 19 characters of the folder name make a path of 152 characters before the file
 * name.
 */
const longAddress = `https://cloud.example.org/${'a-very-long-folder/'.repeat(8)}20260311T080000Z-3fa9c1.json`

/**
 * Newest first. `line` completes the short times: '11T09:28' becomes
 * 2026-03-11T09:28:00.000+01:00. The fields given here are spread last and so replace the
 * defaults; entry 12 gives none and keeps them all.
 */
const entries = [
  line('1', 'out', '11T09:28', { event: 'completed', delivery: 'queued' }),
  line('2', 'out', '11T09:21', { event: 'rescheduled', title: longTitle, delivery: 'held' }),
  line('3', 'in', '11T08:47', { action: 'create', title: longTitle }),
  line('4', 'in', '11T08:02', { title: null, status: 'error', error: 'WrongKeyError' }),
  line('5', 'in', '11T07:30', { status: 'warn', error: 'MalformedEnvelopeError', source_app: null, title: null }),
  line('6', 'out', '10T22:14', { event: 'updated', delivery: 'delivered' }),
  line('7', 'out', '10T19:40', { event: 'uncompleted', delivery: 'delivered' }),
  line('8', 'out', '10T18:05', { event: 'deleted', status: 'error', error: `PUT ${longAddress} failed: 507` }),
  line('9', 'in', '10T12:00', { action: 'open', source_app: 'app.everything-in-its-place-and-time', title: null }),
  line('10', 'in', '06T08:30', { action: 'complete' }),
  line('11', 'in', '06T08:29', { action: 'query', title: null }),
  line('12', 'in', '06T08:12', {}),
  line('13', 'in', '05T21:03', { event: 'archived' }),
]

/**
 * Keyed like the stored log of a device, and a string, as browser storage holds nothing else.
 */
export const intentLog = { 'tolvane-intent-activity-log': JSON.stringify(entries) }
