/*
 * Tests the rules for time frames that need no component: what validation refuses, how typed
 * fields are put onto a frame that has changed meanwhile, which colour a new frame gets, when
 * frames of one day expire and which tasks are offered for a frame. The helpers build whole frames
 * from the defaults of fieldsOfFrame, so a case names only what matters to it.
 */
import type { TFunction } from 'i18next'
import { describe, expect, test } from 'vitest'
import { type Frame, frameInstancesForDate } from '../../lib/busyTime'
import type { Task } from '../../tasks'
import {
  type FrameToSave,
  fieldsOfFrame,
  freeFrameColor,
  validateFrame,
  validateFrameOnDay,
  withTypedFields,
} from './frameFields'
import { expiredFrames, frameScheduleCandidates } from './frameRules'

/**
 * Day 3 in the days of a frame, which count from Sunday as 0.
 */
const wednesday = '2026-03-11'
/**
 * By default Monday to Friday, 09:00 to 12:00 and enabled. The id is the label too, so a message
 * names the frame by its id.
 */
const frame = (id: string, fields: Partial<Frame> = {}): Frame => ({ ...fieldsOfFrame(), id, label: id, ...fields })
/**
 * Joins the key and its values with spaces, so an expected text shows both. The comma needs a real
 * answer, as validateFrame joins the names of weekdays with it.
 */
const t = ((key: string, values?: object) =>
  key === 'common.comma' ? ', ' : [key, ...Object.values(values ?? {})].join(' ')) as unknown as TFunction

describe('a frame is refused', () => {
  // One frame on weekdays, one on the Wednesday alone and one that is off and must not stand in
  // the way.
  const work = frame('work', { start: '09:00', end: '12:00' })
  const visit = frame('visit', { start: '14:00', end: '15:00', days: [], singleDate: wednesday })
  const off = frame('off', { start: '18:00', end: '19:00', enabled: false })
  test.each<[string, Partial<FrameToSave>, string]>([
    ['without a name', { label: '' }, 'frames.nameRequired'],
    ['without a day', { days: [] }, 'frames.dayRequired'],
    ['ending as it starts', { start: '13:00', end: '13:00' }, 'frames.endAfterStart'],
    ['on another', { start: '11:59', days: [0, 1, 3] }, 'frames.overlapOnDays work Mon, Wed'],
    ['for one day on another', { start: '11:00', days: [], singleDate: wednesday }, 'frames.overlap work'],
    ['for one day on one of that day', { end: '14:30', days: [], singleDate: wednesday }, 'frames.overlap visit'],
    ['but not after another', { start: '12:00' }, ''],
    ['nor on a day without others', { start: '09:00', days: [0, 6] }, ''],
    ['nor for one day on a Sunday', { start: '09:00', days: [], singleDate: '2026-03-15' }, ''],
    ['nor on one that is off', { start: '18:00', end: '19:00' }, ''],
    ['nor on itself', { id: 'work', start: '10:00' }, ''],
  ])('%s', (_, fields, problem) => {
    // Valid as it stands: 12:30 to 13:30 touches none of the three. A start of 11:59 reaches one
    // minute into work, and of the days 0, 1 and 3 only 1 and 3 are shared, hence "Mon, Wed". A
    // start of 12:00 is no overlap, because work ends then.
    const typed = { ...frame('new', { start: '12:30', end: '13:30' }), id: undefined, ...fields }
    expect(validateFrame(typed, [work, visit, off], t, 'en')).toBe(problem)
  })

  test('on a day, beside what this day has: skipped and moved frames leave their time', () => {
    // On this date work has moved to the afternoon, so 09:00 to 10:00 is free, while an end of
    // 16:15 reaches into it.
    const exceptions = { [wednesday]: { start: '16:00', end: '17:00' } }
    const instances = frameInstancesForDate([{ ...work, exceptions }], wednesday)
    const typed = { label: 'Calls', start: '09:00', end: '10:00' }
    expect(validateFrameOnDay(typed, instances, t)).toBe('')
    expect(validateFrameOnDay({ ...typed, end: '16:15' }, instances, t)).toBe('frames.overlap work')
    expect(validateFrameOnDay({ ...typed, end: '08:00' }, instances, t)).toBe('frames.endAfterStart')
  })
})

describe('what was typed', () => {
  const opened = frame('f', { start: '09:00', end: '12:00', exceptions: { [wednesday]: { deleted: true } } })

  test('goes onto the frame as it is now', () => {
    // Colour, span and owner have changed since the form opened. Only the label was typed, so all
    // of these must stay.
    const present = { ...opened, color: 'bg-teal-200', start: '13:00', end: '17:00', ownerSyncId: 'ann' }
    expect(withTypedFields([present], opened, { ...fieldsOfFrame(opened), label: ' Calls ' })).toEqual({
      ...present,
      label: 'Calls',
    })
    // Half of a span that was chosen as a whole could end before it starts.
    const typed = { ...fieldsOfFrame(opened), end: '11:00' }
    // The typed 11:00 would stand before the present start of 13:00, so the form's own 09:00 comes
    // with it.
    expect(withTypedFields([present], opened, typed)).toMatchObject({ start: '09:00', end: '11:00' })
  })

  test('makes a new frame of one that is gone', () => {
    // The empty list means that the frame was deleted while the form was open. Its exceptions are
    // carried over, but not its id.
    const saved = withTypedFields([], opened, { ...fieldsOfFrame(opened), label: 'Calls' })
    expect(saved).toMatchObject({ id: undefined, label: 'Calls', exceptions: opened.exceptions })
  })

  test('lets a frame of one day return each week', () => {
    const once = frame('f', { days: [], singleDate: wednesday })
    const typed = { ...fieldsOfFrame(once), days: [3], singleDate: undefined }
    // Compared as JSON, where a singleDate of undefined leaves no key: the result equals a frame
    // that was weekly all along.
    expect(JSON.parse(JSON.stringify(withTypedFields([once], once, typed)))).toEqual({
      ...JSON.parse(JSON.stringify(frame('f', { days: [3] }))),
    })
  })
})

test('a new frame takes the first colour that its day leaves free', () => {
  const colors = (...names: string[]) => names.map(name => ({ color: `bg-${name}-200` }))
  expect(freeFrameColor(colors('indigo', 'amber'))).toBe('bg-green-200')
  // With every colour here taken, the first one is used again.
  const all = colors('indigo', 'amber', 'green', 'blue', 'rose', 'purple', 'teal', 'orange')
  expect(freeFrameColor(all)).toBe('bg-indigo-200')
})

test('frames of one day go a week after it', () => {
  // A week before the Wednesday is 2026-03-04. Only what lies before that date expires, so the
  // second frame stays, as does the one without a date.
  const frames = ['2026-03-03', '2026-03-04', undefined].map(date => frame(date ?? 'weekly', { singleDate: date }))
  expect(expiredFrames(frames, wednesday).map(({ id }) => id)).toEqual(['2026-03-03'])
})

test('a frame is offered what is open, fits its date and passes the filters', () => {
  const task = (title: string, fields: Partial<Task> = {}): Task => ({ id: title, title, ...fields })
  // The first four are open for this date. Pack and Bill are due on other dates, Swim lies in a
  // bucket, and the last two are done or an example.
  const inbox = [
    task('Read'),
    task('Paint #home', { priority: 2 }),
    task('Report #Deep', { projectId: 'p' }),
    task('Pay', { deadline: wednesday }),
    task('Pack', { deadline: '2026-03-12' }),
    task('Bill', { deadline: '2026-03-10' }),
    task('Swim', { bucketId: 'b1' }),
    task('Done', { completed: true }),
    task('Example', { isExample: true }),
  ]
  const titles = (options = {}) =>
    frameScheduleCandidates(inbox, { dateStr: wednesday, ...options }).map(({ title }) => title)
  const filters = { inboxTagFilter: ['home'], inboxProjectFilter: [] }
  // Pay leads as it is due on this date, then priority 2 goes before none. Read and Report are
  // equal and keep the order of the inbox.
  expect(titles()).toEqual(['Pay', 'Paint #home', 'Read', 'Report #Deep'])
  // The filters count only together with applyInboxFilters, and tagAffinity only together with
  // affinityOnly.
  expect(titles(filters)).toHaveLength(4)
  expect(titles({ ...filters, applyInboxFilters: true })).toEqual(['Paint #home'])
  expect(titles({ inboxProjectFilter: ['p'], applyInboxFilters: true })).toEqual(['Report #Deep'])
  expect(titles({ tagAffinity: ['deep'] })).toHaveLength(4)
  expect(titles({ tagAffinity: ['deep'], affinityOnly: true })).toEqual(['Report #Deep'])
})
