/*
 * Checks openedForm and writtenDo as a pair: a form is opened, some fields are replaced as a user
 * would, and the record written from it is compared. The helper added does this for a new Do and
 * edited for an existing one, while times flattens the result into one string. The first group
 * covers how the end date and the shortest length are settled, the second what an edit keeps and
 * when it is refused.
 */
import { describe, expect, it } from 'vitest'
import { aDo } from '../dos.fixture'
import type { RuzaRecord } from '../records'
import { type DoForm, openedForm, writtenDo } from './doForm'

/**
 * Fixed, so that no result depends on the clock of the machine.
 */
const now = new Date('2024-05-02T08:00:00Z')

/** The Do that the form writes after some changes in it. */
function edited(record: RuzaRecord, changes: Partial<DoForm>, patch?: Partial<DoForm>) {
  // The changes are spread last and win over the patch. writtenDo compares with a form opened
  // without the patch, so patched times count as changed too.
  const form = { ...openedForm({ record, patch }), ...changes }
  return writtenDo({ form, record, id: record.id, link: null, records: [record], taskCompleted: false, now })
}

function added(changes: Partial<DoForm>) {
  // Minute 600 is 10:00, and 30 minutes later is 10:30.
  const form = { ...openedForm({ initial: { date: '2024-05-01', startMinute: 600, duration: 30 } }), ...changes }
  return writtenDo({ form, id: 'manual:1', link: null, records: [], taskCompleted: false, now })
}

const times = (record: RuzaRecord | null) =>
  record && `${record.date} ${record.startTime} – ${record.endDate} ${record.endTime}`

describe('a new Do', () => {
  // "01:00" sorts before "23:00", so the end moves to the next day and the Do lasts 120 minutes.
  // Midnight as an end works the same way: 10:00 to 00:00 is 840 minutes.
  it.each([
    ['10:00', '10:30', '2024-05-01 10:00 – 2024-05-01 10:30'],
    ['23:00', '01:00', '2024-05-01 23:00 – 2024-05-02 01:00'],
    ['10:00', '00:00', '2024-05-01 10:00 – 2024-05-02 00:00'],
  ])('from %s to %s', (startTime, endTime, written) => {
    expect(times(added({ title: 'Read', startTime, endTime }))).toBe(written)
  })

  // Equal times stay on one day and give 0 minutes, not 24 hours; 0 and 4 minutes are both too
  // short for a new Do. The empty end already fails in intervalOf.
  it.each([
    ['10:00', '10:00'],
    ['10:00', '10:04'],
    ['10:00', ''],
  ])('is none from %s to %s', (startTime, endTime) => {
    expect(() => added({ title: 'Read', startTime, endTime })).toThrow(TypeError)
  })

  it('has the title and the plan of the task to which it is linked', () => {
    const planSnapshot = { date: '2024-05-01', startTime: '09:00', duration: 60 }
    const form = openedForm({ initial: { date: '2024-05-01', startMinute: 600, duration: 30 } })
    // The link is spread after the typed title in writtenDo, so "Report" replaces "rep".
    const link = { title: 'Report', task: { id: 'report' }, planSnapshot }
    const written = writtenDo({
      form: { ...form, title: 'rep' },
      id: 'manual:1',
      link,
      records: [],
      taskCompleted: false,
      now,
    })
    expect(written).toMatchObject({ title: 'Report', taskId: 'report', planSnapshot })
  })
})

describe('a Do that is edited', () => {
  // 25 hours, or 1500 minutes, is above the 1440 from which endDateOf keeps the span in days. By
  // the clock alone 10:00 comes after 09:00, and the Do would shrink to one hour.
  const night = aDo('night', '09:00–10:00', { endDate: '2024-05-02' })
  // It has no times; its creation at 12:00 supplies the end that the form shows, hence the 12:00
  // once a start is added.
  const point = aDo('point', null, { createdAt: '2024-05-01T12:00:00+00:00' })

  it.each([
    [
      'keeps 25 hours when only its progress changes',
      night,
      { progress: 'mostly' },
      '2024-05-01 09:00 – 2024-05-02 10:00',
    ],
    ['ends as many days after its new start', night, { date: '2024-05-04' }, '2024-05-04 09:00 – 2024-05-05 10:00'],
    ['may last a minute', aDo('short', '10:00–11:00'), { endTime: '10:01' }, '2024-05-01 10:00 – 2024-05-01 10:01'],
    ['stays without times', point, { progress: 'mostly' }, '2024-05-01 null – null null'],
    ['gets the start that it lacked', point, { startTime: '11:00' }, '2024-05-01 11:00 – 2024-05-01 12:00'],
  ] as const)('%s', (_, record, changes, written) => {
    expect(times(edited(record, changes))).toBe(written)
  })

  it('is written as it is shown where its times are a guess', () => {
    const guess = { date: '2024-05-01', startTime: '11:15', endTime: '12:00' }
    expect(times(edited(point, {}, guess))).toBe('2024-05-01 11:15 – 2024-05-01 12:00')
  })

  it('moves to no other day without a start', () => {
    // A changed date counts as changed times, which need a start.
    expect(() => edited(point, { date: '2024-05-02' })).toThrow(TypeError)
  })

  it('is left alone once it has changed elsewhere', () => {
    // Same id, later updatedAt: the record that the form was opened with no longer matches the one
    // in the list.
    const newer = { ...night, updatedAt: '2024-05-01T13:00:00Z' }
    const form = openedForm({ record: night })
    expect(
      writtenDo({ form, record: night, id: night.id, link: null, records: [newer], taskCompleted: false, now }),
    ).toBeNull()
  })
})
