/*
 * Checks the pure functions behind the agenda: grouping by time frames, finding the present
 * moment, ending the day, and the state and actions of a row. Small builders make items and frames
 * whose ids are their start times, so sections can be compared as short strings. Every moment is
 * passed in as a value, and no test reads the real clock.
 */
import { describe, expect, it } from 'vitest'
import type { FrameInstance } from '../../lib/busyTime'
import type { AgendaItem, NowMarker } from '../../views'
import {
  agendaRowActions,
  agendaRowState,
  arrangeAgenda,
  closingMessage,
  endTimeOf,
  findNowPlacement,
  groupByFrames,
  isAllDone,
} from './agendaSections'

const date = '2025-06-10'
/**
 * Without an offset the string is read as local time, and getHours gives local hours back, so the
 * results don't hang on the machine's time zone.
 */
const at = (clock: string) => new Date(`${date}T${clock}`)

/**
 * The start time doubles as the id, so items in one test need different starts, or an id of their
 * own in `more`.
 */
const item = (startTime: string, duration?: number, more: Partial<AgendaItem> = {}): AgendaItem => ({
  id: startTime,
  title: startTime,
  date,
  startTime,
  duration,
  _agendaType: 'scheduled',
  ...more,
})

/**
 * The start also becomes the id and the label; of all the fields, grouping reads just start and
 * end.
 */
const frame = (start: string, end: string): FrameInstance => ({
  frameId: start,
  templateId: start,
  date,
  start,
  end,
  label: start,
  color: 'bg-blue-200',
  tagAffinity: [],
  energyLevel: 'medium',
  bufferMinutes: 5,
})

/** "frame 09:00: 09:30, 10:00" */
const describeSections = (sections: ReturnType<typeof groupByFrames<AgendaItem>>) =>
  sections.map(section =>
    [section.type === 'frame' ? `${section.frame.frameId}:` : 'free:', ...section.tasks.map(({ id }) => id)].join(' '),
  )

/**
 * Each frame gets the same free minutes. The default of 0 makes a frame without items disappear
 * from the result.
 */
const group = (items: AgendaItem[], frames: FrameInstance[], freeMinutes = 0, assumedMinutes = 30) =>
  describeSections(
    groupByFrames(items, { frames, computeAvailableSlots: () => [{ minutes: freeMinutes }], assumedMinutes }),
  )

describe('items in their time frames', () => {
  it('stand before, in and after a frame', () => {
    // The last item begins inside the frame but ends at 12:15, and an item must fit in whole.
    expect(group([item('08:00', 30), item('09:30', 60), item('11:45', 30)], [frame('09:00', '12:00')])).toEqual([
      'free: 08:00',
      '09:00: 09:30',
      'free: 11:45',
    ])
  })

  it('belong to the frame that comes first in the settings', () => {
    // Both frames could hold the item. The one listed first takes it, though the other starts
    // earlier; that one is left with neither items nor free time and drops out.
    expect(group([item('10:00', 30)], [frame('09:30', '12:00'), frame('09:00', '12:00')])).toEqual(['09:30: 10:00'])
  })

  it('take half an hour in the agenda when they do not say how long', () => {
    const short = [frame('09:00', '09:20')]
    // With 30 assumed minutes the item would end at 09:30, past the frame's 09:20.
    expect(group([item('09:00')], short)).toEqual(['free: 09:00'])
    // With 0 assumed minutes it ends where it starts, and fits.
    expect(group([item('09:00')], short, 0, 0)).toEqual(['09:00: 09:00'])
  })

  it('leave out a frame without items and without free time', () => {
    expect(group([], [frame('13:00', '14:00')])).toEqual([])
    expect(group([], [frame('13:00', '14:00')], 20)).toEqual(['13:00:'])
  })
})

describe('the present moment', () => {
  // Gives three sections: 08:00 to 08:30 on its own, the frame from 09:00 to 12:00 with the item
  // of 09:30, and 13:00 to 14:00 on its own.
  const sections = groupByFrames([item('08:00', 30), item('09:30', 30), item('13:00', 60)], {
    frames: [frame('09:00', '12:00')],
    computeAvailableSlots: () => [{ minutes: 60 }],
  })

  // 08:45 falls between two sections and so points before the next one, the frame. By 10:15 the
  // item of 09:30 has ended at 10:00, so the moment follows index 0; at 09:10 no item of the frame
  // has ended, hence -1.
  it.each([
    ['07:00', { sectionIndex: 0, inSection: false }],
    ['08:45', { sectionIndex: 1, inSection: false }],
    ['09:10', { sectionIndex: 1, inSection: true, afterTaskIdx: -1 }],
    ['10:15', { sectionIndex: 1, inSection: true, afterTaskIdx: 0 }],
  ])('at %s', (clock, expected) => {
    expect(findNowPlacement(sections, at(clock).getHours() * 60 + at(clock).getMinutes())).toMatchObject(expected)
  })

  it('is after everything in the evening', () => {
    // Ends are exclusive: the last item runs until 14:00, so at 14:00 sharp it is already over.
    expect(findNowPlacement(sections, 14 * 60)).toBeNull()
  })
})

describe('the whole agenda', () => {
  // arrangeAgenda reads only insertAfterIndex and insideTask; the other fields are there for the
  // type.
  const marker: NowMarker = {
    insertAfterIndex: -1,
    nowTimeStr: '',
    showNudge: false,
    inboxCount: 0,
    gapMinutes: 0,
    insideTask: false,
  }
  // Unless a test passes its own shown items, no filter is at work.
  const arrange = (todayAgenda: AgendaItem[], clock: string, changes: Partial<NowMarker> = {}, shown = todayAgenda) =>
    arrangeAgenda({
      todayAgenda,
      shown,
      agendaNowMarker: { ...marker, ...changes },
      frames: [frame('08:00', '11:00')],
      // No free slots, so the frame appears only if it holds an item.
      computeAvailableSlots: () => [],
      now: at(clock),
    })
  const deadline = item('', undefined, { id: 'due', _agendaType: 'deadline' })

  it('forgets frames that are over, but not their open items', () => {
    // The frame ended at 11:00, five minutes before, so the item that it would have held stands
    // free.
    const { sections, untimed } = arrange([deadline, item('09:00', 30)], '11:05', { insertAfterIndex: 1 })
    expect(describeSections(sections)).toEqual(['free: 09:00'])
    expect(untimed).toEqual([deadline])
  })

  it('closes the day once nothing is left', () => {
    const day = [deadline, item('13:00', 60)]
    // The frame is over by noon, and the marker lies before the free section that starts at 13:00.
    expect(arrange(day, '12:00')).toMatchObject({ isDayOver: false, nowPlacement: { inSection: false } })
    // A running item also leaves the placement null, so insideTask has to keep the day from
    // counting as over.
    expect(arrange(day, '13:30', { insideTask: true })).toMatchObject({ isDayOver: false, nowPlacement: null })
    expect(arrange(day, '14:30', { insertAfterIndex: 1 }).isDayOver).toBe(true)
    // With no timed sections the index decides: 0 has reached the last of one item.
    expect(arrange([deadline], '12:00', { insertAfterIndex: 0 }).isDayOver).toBe(true)
    // The index alone would say yes here, -1 against a length of 0 less 1; the check for shown
    // items prevents it.
    expect(arrange([], '12:00').isDayOver).toBe(false)
    // What the filters hide is still to come.
    expect(arrange(day, '12:00', { insertAfterIndex: 0 }, [deadline]).isDayOver).toBe(false)
  })

  it('is done only with what is open, and with what was before', () => {
    const event = item('13:00', 60, { imported: true })
    // An imported event never holds the day open, completed or not.
    expect(isAllDone([event, item('09:00', 30, { completed: true })], [])).toBe(true)
    // First an open deadline of today is in the way, then something overdue from before.
    expect([isAllDone([event, deadline], []), isAllDone([event], [item('09:00')])]).toEqual([false, false])
  })

  it('wishes what the hour calls for', () => {
    // Only the hour counts, so 18:59 is still 18 and gets the default wish.
    const keys = ['18:59', '19:00', '22:00'].map(clock => closingMessage(at(clock)).key)
    expect(keys).toEqual(['zelvo.relaxOrMoreTasks', 'zelvo.enjoyEvening', 'zelvo.restForTomorrow'])
  })
})

describe('a row', () => {
  const allDay = { _agendaType: 'allday' as const }
  const offers = { complete: true, toInbox: true }
  // Every row is judged at 10:00. The overdue one ends exactly then, which counts as past its end.
  // Actions are matched in part, so a case checks only the ones it names.
  it.each([
    ['ahead', item('10:01', 30), 'ahead', { complete: false }],
    ['starting', item('10:00', 30), 'now', { complete: false }],
    ['running', item('09:59', 30), 'inProgress', { complete: false }],
    ['overdue', item('09:00', 60), 'overdue', offers],
    ['done before its end', item('09:30', 60, { completed: true }), null, { complete: false }],
    [
      'of the task calendar',
      item('09:00', 30, { imported: true, isTaskCalendar: true }),
      'overdue',
      { toInbox: false },
    ],
    ['of a series', item('09:00', 30, { isRecurring: true }), 'overdue', { complete: true, toInbox: false }],
    ['for all day', item('', 90, allDay), null, offers],
    ['for all day, from a calendar', item('', 90, { ...allDay, imported: true }), null, { complete: false }],
  ])('%s', (_, row, state, actions) => {
    expect(agendaRowState(row, at('10:00'))).toBe(state)
    expect(agendaRowActions(row, agendaRowState(row, at('10:00')))).toMatchObject(actions)
  })

  it('ends by the clock, also after midnight', () => {
    // 23:00 plus 120 minutes is 1500, and 1500 less a day of 1440 leaves 60, or 01:00. Without a
    // duration an item ends when it starts.
    expect([endTimeOf(item('23:00', 120)), endTimeOf(item('09:00'))]).toEqual(['01:00', '09:00'])
  })
})
