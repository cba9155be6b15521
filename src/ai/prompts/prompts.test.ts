/*
 * Holds the prompt builders to their exact text and the reply readers to what they keep or refuse.
 * User messages are compared whole, so a changed comma, blank line or order of lines fails here;
 * the long system prompt for voice is only searched for parts. The readers get malformed values on
 * purpose, to tell those that are dropped singly from those that make the whole reply fail. The
 * last import binds no name and is there for its side effects.
 */
import { expect, it } from 'vitest'
import { wordsToEstimate } from '../taskHelp/estimate'
import { eveningReflectionPrompt } from './eveningReflection'
import { frameSuggestionPrompt } from './frameSuggestion'
import { morningBriefingPrompt } from './morningBriefing'
import { inboxSchedulingPrompt, readScheduleProposal, reschedulePrompt } from './scheduling'
import { readSubtasks, subtasksPrompt } from './subtasks'
import { durationTagsPrompt, readTaskEstimate } from './taskEstimate'
import { voiceParsePrompt, voiceParseSystemPrompt } from './voiceParse'
import { weeklySummaryPrompt } from './weeklySummary'
import '../../../tests/english'

// What leaves the device is these lines and no others.

const date = { todayDate: '2026-03-11', dayOfWeek: 'Wednesday' }
/**
 * A day with nothing in it. It is spread first, so that a test names only the fields it wants to
 * differ.
 */
const emptyMorning = {
  ...date,
  scheduledTasks: [],
  recurringTasks: [],
  calendarEvents: [],
  inboxCount: 0,
  projectTaskCount: 0,
  overdueTasks: [],
  deadlinesToday: [],
  upcomingDeadlines: [],
  totalMinutes: 0,
}

// Scheduled tasks are the one list with a sentence for being empty; the others vanish with their
// headings. 120 minutes give "2 hours" without a decimal, and a single inbox task takes the
// singular.
it('tells of a morning what there is, and no more', () => {
  expect(morningBriefingPrompt({ ...emptyMorning, totalMinutes: 120, inboxCount: 1 })).toBe(
    `Today is Wednesday, 2026-03-11.
No tasks scheduled for today.
Total committed time: 2 hours (120 min) — includes tasks and timed calendar events.
1 unscheduled task in inbox.`,
  )
  // Each list mixes the cases that are worded differently: a time of null ("Walk") and no time at
  // all ("Water") both leave out the "at", and priority 3 is marked where 0 is not.
  const full = morningBriefingPrompt({
    ...date,
    scheduledTasks: [
      { title: 'Report', time: '09:00', priority: 3 },
      { title: 'Walk', time: null, priority: 0 },
    ],
    recurringTasks: [{ title: 'Gym', time: '18:00' }, { title: 'Water' }],
    calendarEvents: [
      { title: 'Fair', isAllDay: true, duration: 0 },
      { title: 'Call', time: '10:00', isAllDay: false, duration: 45 },
    ],
    inboxCount: 3,
    projectTaskCount: 2,
    overdueTasks: [{ title: 'Tax' }, { title: 'Bin' }],
    deadlinesToday: [{ title: 'Form' }],
    upcomingDeadlines: [{ title: 'Gift', deadline: '2026-03-14' }],
    totalMinutes: 95,
  })
  // Overdue tasks are joined by commas, events and tasks by semicolons.
  expect(full).toBe(`Today is Wednesday, 2026-03-11.
Calendar events today (2): Fair (all day); Call at 10:00 (45min).
Scheduled tasks (2): Report at 09:00 [HIGH PRIORITY]; Walk.
Recurring tasks today (2): Gym at 18:00; Water.
Total committed time: 1.6 hours (95 min) — includes tasks and timed calendar events.
DEADLINES TODAY: Form.
Upcoming deadlines this week: Gift (2026-03-14).
Overdue from previous days: Tax, Bin.
3 unscheduled tasks in inbox; 2 tasks assigned to projects (not yet scheduled).`)
})

// Two incomplete tasks and three suggestions make five candidates. The expected line stops after
// four with the incomplete ones first, so "Lamp" is the one that falls away.
it('tells of an evening, with four things for tomorrow at most', () => {
  const task = (title: string, priority = 0) => ({ title, priority })
  const day = {
    ...date,
    completedTasks: [task('Report', 3), task('Walk')],
    incompleteTasks: [task('Tax'), task('Bin')],
    completionRate: 50,
    tomorrowTasks: [{ title: 'Gym', time: '18:00' }],
    tomorrowCalendarEvents: [
      { title: 'Fair', isAllDay: true },
      { title: 'Call', time: '10:00', isAllDay: false },
    ],
    inboxSuggestions: [task('Gift', 3), task('Book'), task('Lamp')],
  }
  // The 3 for tomorrow counts one task and two calendar events together; only the events are
  // marked as calendar.
  expect(eveningReflectionPrompt(day)).toBe(`Today is Wednesday, 2026-03-11.
Completed today (2): Report [HIGH PRIORITY]; Walk.
Left incomplete (2): Tax; Bin.
Completion rate: 50%.
Already on tomorrow's plate (3): Gym at 18:00; Fair (all day, calendar); Call at 10:00 (calendar).
To consider for tomorrow (incomplete tasks and top inbox items): Tax; Bin; Gift [HIGH PRIORITY]; Book.`)
})

it('tells of a week', () => {
  // Progress is the same for all goals, so that only the days differ: -3, 0, 12 and null take the
  // four branches of the target's wording.
  const goal = (title: string, daysToTarget: number | null) => ({ title, progressPct: 40, daysToTarget })
  // "House" has tasks this week and is not stalled, "Boat" is the reverse, so each must turn up in
  // exactly one of the two project lines.
  const project = { title: 'House', weekTotal: 4, weekCompleted: 1, overallProgressPct: 25, stalled: false }
  // Percentages are given, not worked out by the prompt: 780 of 600 minutes comes with its 130,
  // which also shows that a frame may exceed 100. With `projectTaskCount` at 0, the line of
  // waiting tasks ends after the inbox.
  const week = {
    dateRange: '2026-03-05 to 2026-03-11',
    tasksCompleted: 3,
    tasksScheduled: 5,
    completionRate: 60,
    timeSpent: 90,
    timePlanned: 150,
    focusMinutes: 25,
    recurringCompleted: 2,
    recurringScheduled: 7,
    bestDay: 'Mon',
    bestDayCount: 2,
    incompleteCount: 2,
    tagBreakdown: [
      { tag: 'work', completed: 1, total: 2 },
      { tag: 'Home', completed: 0, total: 1 },
    ],
    inboxCount: 1,
    projectTaskCount: 0,
    nextWeekTaskCount: 6,
    nextWeekTopTasks: [{ title: 'Talk', date: '2026-03-13', priority: 3 }],
    nextWeekCalendarEvents: [
      { title: 'Fair', date: '2026-03-12', isAllDay: true },
      { title: 'Call', date: '2026-03-13', time: '10:00', isAllDay: false },
    ],
    habitStats: [
      { name: 'Coffee', type: 'limit', daysHit: 5 },
      { name: 'Water', type: 'build', daysHit: 7 },
    ],
    frameStats: [{ label: 'Deep', totalCapacityMin: 600, scheduledMin: 780, utilizationPct: 130 }],
    goalStats: [goal('Run', -3), goal('Read', 0), goal('Save', 12), goal('Rest', null)],
    projectStats: [project, { ...project, title: 'Boat', weekTotal: 0, overallProgressPct: 0, stalled: true }],
  }
  // The blank line before "Next week" comes from an empty string, which stays because only false
  // is filtered out.
  expect(weeklySummaryPrompt(week)).toBe(`Week: 2026-03-05 to 2026-03-11.
Tasks completed: 3 of 5 (60% completion rate).
Time spent: 90 min of 150 min planned.
Focus time: 25 min.
Recurring tasks: 2 of 7 completed.
Best day: Mon with 2 tasks completed.
2 tasks were left incomplete.
Tag breakdown: #work: 1/2, #Home: 0/1.
1 task in inbox.
Habit tracking: Coffee: 5/7 days (stayed under limit), Water: 7/7 days (hit target).
Frame utilization: Deep: 130% (780 of 600 min scheduled).
Goals: "Run" — 40% complete (3 days overdue); "Read" — 40% complete (target date: today); "Save" — 40% complete (12 days to target); "Rest" — 40% complete.
Project activity this week: "House" — 1/4 tasks completed (25% overall).
Stalled projects (no completions in 7+ days): "Boat".

Next week: 6 task(s) already scheduled.
Notable tasks next week: Talk (2026-03-13) [HIGH PRIORITY].
Calendar events next week: Fair on 2026-03-12 (all day); Call on 2026-03-13 at 10:00.`)
})

it('names slots and tasks', () => {
  // Spread twice with different tags: without any, the line ends after the energy and leaves no "
  // | Tags:" behind.
  const slot = {
    date: '2026-03-12',
    frameLabel: 'Deep',
    energyLevel: 'high',
    start: '09:00',
    end: '10:30',
    minutes: 90,
  }
  // One task has a number as its id and its copy a string, and both are printed the same way. The
  // copy also loses its deadline and tags, so its line ends after the priority.
  const task = { id: 7, title: 'Report', duration: 30, priority: 3, deadline: '2026-03-14', tags: ['work', 'ann'] }
  const data = {
    todayDate: '2026-03-11',
    slots: [
      { ...slot, tagAffinity: ['work'] },
      { ...slot, tagAffinity: [] },
    ],
    tasks: [task, { ...task, id: 'b', deadline: null, tags: [] }],
  }
  expect(inboxSchedulingPrompt(data)).toBe(`Today is 2026-03-11.

AVAILABLE SLOTS:
- 2026-03-12 | 09:00-10:30 (90min) | Frame: "Deep" | Energy: high | Tags: work
- 2026-03-12 | 09:00-10:30 (90min) | Frame: "Deep" | Energy: high

INBOX TASKS TO SCHEDULE:
- ID: 7 | "Report" | 30min | Priority: 3/3 | Deadline: 2026-03-14 | Tags: work, ann
- ID: b | "Report" | 30min | Priority: 3/3

Place as many tasks as possible. Return ONLY the JSON.`)
  // Empty lists keep their headings here and get a sentence below them, unlike the lists of the
  // briefings.
  expect(reschedulePrompt({ ...data, slots: [], tasks: [] })).toBe(`Today is 2026-03-11.

AVAILABLE FUTURE SLOTS (tomorrow and beyond):
No slots available.

INCOMPLETE TASKS TO RESCHEDULE:
No tasks.

Reschedule as many tasks as possible into future slots. Return ONLY the JSON.`)

  const candidate = { id: 'a', title: 'Report', tags: ['work'], duration: 30, isInbox: true }
  const activeFrame = { label: 'Deep', energyLevel: 'high', minutesRemaining: 60, tagAffinity: ['work'] }
  // The second candidate lacks every optional part, so only id and title are left of its line.
  const candidates = [candidate, { ...candidate, id: 'b', tags: [], duration: null, isInbox: false }]
  expect(frameSuggestionPrompt({ currentTimeStr: '09:30', activeFrame, candidates })).toBe(`Current time: 09:30
Active frame: "Deep" (high energy, 60 min remaining)
Frame tag affinity: work

Candidate tasks (pick one):
- id: a | "Report" | tags: work | ~30min | (inbox)
- id: b | "Report"`)
})

it('sends of a single task its words, and its notes only where they are asked for', () => {
  // Notes are trimmed before they are quoted, and notes of spaces alone count as none.
  expect(subtasksPrompt('Report', ' In March \n')).toBe('Task: "Report"\nNotes: "In March"')
  expect(subtasksPrompt('Report', ' ')).toBe('Task: "Report"')
  expect(durationTagsPrompt('Report', [])).toBe('Task: "Report"\nKnown tags: none yet')
  // The first title has no words left besides its marked ones and gives null. The second shrinks
  // to "Call Ann", while the "@" followed by a space stays in the third.
  expect(['#deep-work @ann', 'Call Ann ~10:30 %45 ^ #7up', 'Café @ 9'].map(wordsToEstimate)).toEqual([
    null,
    'Call Ann',
    'Café @ 9',
  ])
})

it('keeps of a reply what a task can hold', () => {
  // Five entries, three survivors: the blank title and null are dropped, "End" loses only its
  // duration of 0.5, and the bare string "Rest" becomes a title.
  const subtasks = [{ title: ' Begin ', duration: 15 }, { title: ' ' }, { title: 'End', duration: 0.5 }, 'Rest', null]
  expect(readSubtasks({ subtasks })).toEqual([{ title: 'Begin', duration: 15 }, { title: 'End' }, { title: 'Rest' }])
  // Not a list, an empty list, and a list without one usable title all end in the same error, so a
  // caller never gets zero subtasks.
  for (const subtasks of ['none', [], [' ', 7]]) expect(() => readSubtasks({ subtasks })).toThrow("couldn't read")
  // 1440 minutes pass and 1441 below fail, so the upper limit is inclusive. Tags are judged one by
  // one: "#home" loses its "#", while "two words" and 7 are dropped.
  expect(readTaskEstimate({ duration: 1440, tags: ['#home', 'two words', 7, 'deep-work'] })).toEqual({
    minutes: 1440,
    tags: ['home', 'deep-work'],
  })
  // Tags that are no list count as none, and the duration is still kept.
  expect(readTaskEstimate({ duration: 30, tags: 'home' }).tags).toEqual([])
  // The duration is required, so a bad one fails the whole reply; the string "30" is not
  // converted. The second argument of `expect` names the reply that went wrong in the loop.
  for (const reply of [{ duration: '30' }, { duration: 1441 }, { duration: -5 }, [], 'none']) {
    expect(() => readTaskEstimate(reply), JSON.stringify(reply)).toThrow("couldn't read")
  }
  const placement = { taskId: 7, date: '2026-03-12', time: '09:00' }
  // An entry without date and time, or one that is no object, is dropped while its neighbour
  // stays. The missing `unplaceable` is filled with an empty list.
  expect(readScheduleProposal({ placements: [placement, { taskId: 8 }, 'x'] })).toEqual({
    placements: [placement],
    unplaceable: [],
  })
})

it('tells of a sentence what there is to change', () => {
  // No weekday is passed in: the prompt has to derive "Wednesday" from the date.
  const context = {
    todayDate: '2026-03-11',
    existingTags: ['home', 'work'],
    existingTasks: '"Report" — 2026-03-11, 30min',
  }
  const system = voiceParseSystemPrompt({ ...context, timezone: 'Europe/Berlin' })
  expect(system).toContain('"home", "work"')
  expect(system).toContain('Today is Wednesday, 2026-03-11.')
  expect(system).toContain("The user's timezone is Europe/Berlin.")
  expect(system).toContain('EXISTING TASKS:\n"Report" — 2026-03-11, 30min\n')
  // Without a timezone the sentence must be gone altogether, not read "undefined".
  expect(voiceParseSystemPrompt(context)).not.toContain('timezone')
  expect(voiceParsePrompt('call Ann')).toBe(
    'Parse this voice transcript into new tasks and/or edit commands:\n\n"call Ann"',
  )
})
