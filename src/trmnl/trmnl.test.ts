// @vitest-environment happy-dom
import type { TFunction } from 'i18next'
import { beforeEach, expect, it, vi } from 'vitest'
import type { TextStore } from '../platform/textStore'
import type { Task } from '../tasks'
import { buildTrmnlPayload, type TrmnlDay, trimTrmnlPayload, trmnlFingerprint } from './payload'
import { pushToTrmnl } from './push'
import { noTrmnl } from './trmnlConfig'

/**
 * A Wednesday, as the first test expects.
 */
const date = '2026-03-04'
/**
 * Without a start the task lasts all day. The fields come last and win, so a task can have a start
 * and still be all-day.
 */
const task = (title: string, startTime: string | null, fields: Partial<Task> = {}): Task => ({
  ...{ id: title, title, date, startTime, duration: 30, isAllDay: startTime === null },
  ...fields,
})
/**
 * It is ten in the morning, and `t` gives back its key, which is why expected texts contain
 * 'common.am'.
 */
const day = (items: Task[], fields: Partial<TrmnlDay> = {}): TrmnlDay => ({
  ...{ date, items, now: new Date(`${date}T10:00`), inboxCount: 2, habits: [{ name: 'Water', count: 3, target: 6 }] },
  ...{ routines: [], note: '', use24HourClock: false, language: 'en', t: ((key: string) => key) as TFunction },
  ...fields,
})
/**
 * Ends exactly at ten, the moment `day` uses, and so already counts as past.
 */
const meeting = task('Meeting', '09:00', { imported: true, duration: 60 })

it('tells the display of the day', () => {
  const payload = buildTrmnlPayload(
    day([
      task('Call #work', '14:05', { priority: 3 }),
      task('Late', '09:30'),
      task('Trip', '00:00', { isAllDay: true, completed: true }),
      meeting,
    ]),
  )
  // Three own tasks, one of them done, give 33 percent; the meeting isn't counted. Only 'Late' is
  // overdue.
  expect(payload).toMatchObject({
    day_name: 'Wednesday',
    current_time: '10:00 common.am',
    total: 3,
    completed: 1,
    overdue: 1,
    pct: 33,
    next_task: { time: '2:05 common.pm', title: 'Call #work' },
    habits: [{ name: 'Water', pct: 50 }],
  })
  // 'Late' started before now, yet its `past` is false because it isn't imported.
  expect(payload.schedule.map(({ title, time, past }) => [title, time, past])).toEqual([
    ['Trip', '', false],
    ['Meeting', '9:00 common.am', true],
    ['Late', '9:30 common.am', false],
    ['Call #work', '2:05 common.pm', false],
  ])
})

it('leaves out what is done, then what is past, then the end of the day', () => {
  const payload = buildTrmnlPayload(
    day([task('Done', '08:00', { completed: true }), meeting, task('a', '11:00'), task('b', '12:00')]),
  )
  const titles = (limit: number) => trimTrmnlPayload(payload, limit).schedule.map(({ title }) => title)
  // Characters equal bytes here as long as the texts are plain ASCII. Dropping one entry saves the
  // single byte, 150 take two entries and 250 take three.
  const size = JSON.stringify(payload).length
  expect([titles(size), titles(size - 1), titles(size - 150), titles(size - 250)]).toEqual([
    ['Done', 'Meeting', 'a', 'b'],
    ['Meeting', 'a', 'b'],
    ['a', 'b'],
    ['a'],
  ])
})

it('sees no change in the passing of time', () => {
  // Between these two moments the meeting ends and 'a' goes from upcoming to overdue, so the
  // payloads differ while the fingerprints must not.
  const at = (time: string) =>
    buildTrmnlPayload(day([meeting, task('a', '11:00')], { now: new Date(`${date}T${time}`) }))
  expect(trmnlFingerprint(at('08:00'), [])).toBe(trmnlFingerprint(at('18:00'), []))
})

let texts: Map<string, string>
/**
 * Gives null for a missing key, which a push reads after sending as a sign-out.
 */
const store: TextStore = {
  read: key => texts.get(key) ?? null,
  write: (key, text) => void texts.set(key, text),
  remove: key => void texts.delete(key),
}
const config = { ...noTrmnl, enabled: true, webhookUrl: 'https://display.example/hook' }
/**
 * Moved by hand. It starts far enough from zero that the very first push isn't held back by
 * lastPushAt being 0.
 */
let now: number
let sent: { address: string; bytes: number }[]
/**
 * Used up in order; once empty, each request succeeds.
 */
let answers: Response[]
beforeEach(() => {
  texts = new Map()
  now = 1_000_000_000
  sent = []
  answers = []
  vi.spyOn(console, 'info').mockImplementation(() => {})
  vi.stubGlobal('fetch', async (address: string, { body }: RequestInit) => {
    sent.push({ address, bytes: String(body).length })
    return answers.shift() ?? new Response('{}')
  })
})
/**
 * By default an automatic push from a window that chose its day before anything was sent, and
 * which therefore gives way to another window's day.
 */
const push = (items: Task[], manual = false, from = store, shown = {}, chosenAt = 0) =>
  pushToTrmnl({
    store: from,
    config,
    manual,
    day: () => day(items, shown),
    chosenAt,
    now: () => now,
    onStart: () => {},
  })

it('sends at most twelve times an hour, from however many windows, and the last change within five minutes', async () => {
  // Each minute brings a new title, so only the five-minute floor holds pushes back: they go out
  // at minutes 0, 5 and so on to 55, which makes twelve.
  for (let minute = 0; minute < 60; minute++) {
    await Promise.all([push([task(`at ${minute}`, '11:00')]), push([task(`at ${minute}`, '11:00')])])
    now += 60_000
  }
  expect(sent).toHaveLength(12)
  // The last push carried 'at 55', so 'at 59' is still a change and, nine minutes later, past the
  // floor.
  now += 4 * 60_000
  await push([task('at 59', '11:00')])
  expect(sent).toHaveLength(13)
})

it('sends once, although another window learns of it some milliseconds later', async () => {
  // What the other window reads: each write of the first one arrives here 5 ms late.
  const late = new Map<string, string>()
  const other = { ...store, read: (key: string) => late.get(key) ?? null }
  const here = {
    ...store,
    write(key: string, text: string) {
      store.write(key, text)
      setTimeout(() => late.set(key, text), 5)
    },
  }
  vi.stubGlobal('fetch', async () => {
    sent.push({ address: '', bytes: 0 })
    // Longer than those 5 ms, so the state written before the request has arrived when the other
    // window gets the lock. Written only after the answer, it would come too late.
    await new Promise(answer => setTimeout(answer, 50))
    return new Response('{}')
  })
  await Promise.all([push([], false, here), push([], false, other)])
  expect(sent).toHaveLength(1)
})

it('shows the day of the window that went to one last, until that window is closed', async () => {
  const [today, nextWeek] = [{ date }, { date: '2026-03-18' }]
  // Equal to the time of the next push, so adding one makes a choice later than that push.
  const chosenAt = now
  await push([], false, store, nextWeek)
  now += 10 * 60_000
  expect(await push([], false, store, today)).toBeNull()
  expect(await push([], false, store, today, chosenAt + 1)).toMatchObject({ success: true })
  // The other day holds for 20 minutes after its last push, the 15-minute refresh plus the
  // 5-minute floor: at 15 this window still waits, at 20 it may send.
  now += 15 * 60_000
  expect(await push([], false, store, nextWeek)).toBeNull()
  now += 5 * 60_000
  expect(await push([], false, store, nextWeek)).toMatchObject({ success: true })
})

it('sends a new day again five minutes after a failure, and the one that is chosen meanwhile', async () => {
  const [tomorrow, nextWeek] = [{ date: '2026-03-12' }, { date: '2026-03-18' }]
  await push([])
  now += 5 * 60_000
  const chosenAt = now
  // The failure stores the time and day of the attempt but not its fingerprint, so the same day
  // still counts as changed and needs only the five-minute floor.
  answers = [new Response('', { status: 500 })]
  expect(await push([], false, store, tomorrow, chosenAt)).toMatchObject({ success: false })
  now += 5 * 60_000
  vi.stubGlobal('fetch', async () => {
    now += 2000
    return new Response('{}')
  })
  expect(await push([], false, store, tomorrow, chosenAt)).toMatchObject({ success: true })
  // One second after the push began and one before it ended. This choice wins because lastPushAt
  // holds the beginning.
  const chosenMeanwhile = now - 1000
  now += 5 * 60_000
  expect(await push([], false, store, nextWeek, chosenMeanwhile)).toMatchObject({ success: true })
})

it('leaves nothing of the day behind when somebody signs out while it is sent', async () => {
  vi.stubGlobal('fetch', async () => {
    // Signing out in mid-request: the push finds its state gone and doesn't write it again.
    texts.clear()
    return new Response('{}')
  })
  await push([])
  expect(texts.size).toBe(0)
})

it('waits as long as the display asks, but not for the user', async () => {
  // Two hours, longer than the five minutes that a first refusal would bring by itself.
  answers = [new Response('', { status: 429, headers: { 'Retry-After': '7200' } })]
  expect(await push([])).toMatchObject({ rateLimited: true, retryAfterSeconds: 7200 })
  // Still 100 seconds short of the 7200, so the automatic push waits although the day has changed.
  now += 7_100_000
  expect(await push([task('new', '11:00')])).toBeNull()
  expect(await push([], true)).toMatchObject({ success: true })
})

it('sends less to a display that takes no more, from then on at once', async () => {
  // Enough entries to stay well above the small limit, so that a smaller retry has something to
  // leave out.
  const full = Array.from({ length: 30 }, (_, index) => task(`Task number ${index}`, '11:00'))
  answers = [new Response('{"message":"too large"}', { status: 422 })]
  expect(await push(full, true)).toMatchObject({ success: true })
  expect(await push(full, true)).toMatchObject({ success: true })
  // The first push makes two requests, the refused one and the small one. The second push
  // remembers the address and starts small.
  expect(sent.map(({ bytes }) => bytes < 2000)).toEqual([false, true, true])
})
