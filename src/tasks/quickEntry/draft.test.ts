/*
 * Checks how a draft task follows its title, by running the real suggestions and the reducer
 * together. Each test opens a draft from firstDraft, sends it through typing, changes by hand or
 * dismissed chips, and then looks at the fields or at the title that would be stored. Every step
 * returns a new state, so several continuations can start from the same one. The clock is fixed
 * and passed in with the actions, which keeps expected dates such as 2026-03-12 for "tomorrow"
 * stable.
 */
import type { TFunction } from 'i18next'
import { describe, expect, it } from 'vitest'
import { fragmentInUse } from './completion'
import { type DraftState, firstDraft, firstSeriesDay, hasUnsavedChanges, type NewTask, reduceDraft } from './draft'
import { normalizeTaskTitle } from './storedTitle'
import { buildSuggestions } from './suggestions'

const now = new Date(2026, 2, 11, 10) // a Wednesday
/**
 * Gives back the key itself, so no translations have to be loaded.
 */
const translate = ((key: string) => key) as TFunction

/**
 * The defaults of 10:00, 30 minutes and 11 March are what fields fall back to when the words that
 * set them are gone.
 */
const open = (newTask: Partial<NewTask> = {}, isEditing = false) =>
  reduceDraft(firstDraft, {
    type: 'open',
    newTask: { title: '', startTime: '10:00', duration: 30, date: '2026-03-11', ...newTask },
    isEditing,
  })

/** Replaces the end of the title key by key, as fingers do. */
function type(state: DraftState, title: string): DraftState {
  // Only the part after the common beginning is retyped. From "Call Ana at 5pm" to "Call Ana at
  // 6pm" 12 characters stay, three are deleted one by one and three are typed.
  const before = state.newTask.title
  let kept = 0
  while (kept < before.length && before[kept] === title[kept]) kept++
  const steps = [
    ...Array.from({ length: before.length - kept }, (_, back) => before.slice(0, before.length - back - 1)),
    ...Array.from({ length: title.length - kept }, (_, on) => title.slice(0, kept + on + 1)),
  ]
  // The reducer must see every state in between, because half-typed notations count too: "~5 pm"
  // passes through "~5". Suggestions are built anew for each step, with the caret at the end and
  // the inbox setting of the draft at that moment.
  return steps.reduce((draft, text) => {
    const context = { allTags: [], noteNames: [], translate, language: 'en', use24HourClock: true, now }
    const suggestions = buildSuggestions(text, text.length, Boolean(draft.newTask.openInInbox), context)
    return reduceDraft(draft, { type: 'title', title: text, used: fragmentInUse(text, suggestions), now })
  }, state)
}

/**
 * Takes the same path for any field, the title included, but without reading suggestions.
 */
const byHand = (state: DraftState, fields: Partial<NewTask>) =>
  reduceDraft(state, { type: 'change', change: newTask => ({ ...newTask, ...fields }), now })

const dismiss = (state: DraftState, index: number) => {
  // Chips are picked by their place in the list, so a test that uses an index also relies on their
  // order.
  const chip = state.newTask.nlChips?.[index]
  if (!chip) throw new Error('no such chip')
  return reduceDraft(state, { type: 'dismiss', chip, now })
}

const storedTitle = ({ newTask }: DraftState) => normalizeTaskTitle(newTask.title, newTask.nlFragments, newTask.nlSpans)

describe('plain words', () => {
  it('set the fields, which come back with the words gone', () => {
    const full = type(open(), 'Swim every tue, thu and sat at 7am for 90 min')
    // Weekdays count from Sunday as 0, so Tuesday, Thursday and Saturday are 2, 4 and 6.
    expect(full.newTask).toMatchObject({
      startTime: '07:00',
      duration: 90,
      recurrence: { type: 'weekly', daysOfWeek: [2, 4, 6] },
    })
    expect(storedTitle(full)).toBe('Swim')
    const fewer = type(full, 'Swim every tue')
    // Time and duration return to the values from open, while the repetition shrinks to the one
    // day that is left.
    expect(fewer.newTask).toMatchObject({ startTime: '10:00', duration: 30, recurrence: { daysOfWeek: [2] } })
    expect(type(fewer, 'Swim').newTask.recurrence).toBeUndefined()
  })

  it('mean the same day when more is typed past midnight, unless they are new', () => {
    // Sends the whole title in one step, at one minute past midnight on 12 March.
    const past = (state: DraftState, title: string) =>
      reduceDraft(state, { type: 'title', title, used: null, now: new Date(2026, 2, 12, 0, 1) })
    const begun = type(open(), 'Call Ana tomorrow')
    const more = past(past(begun, 'Call Ana tomorrow a'), 'Call Ana tomorrow at 9')
    expect(more.newTask).toMatchObject({ date: '2026-03-12', startTime: '09:00' })
    // Here "tomorrow" was deleted and typed again after midnight, so it counts from 12 March.
    expect(past(past(begun, 'Call Ana '), 'Call Ana tomorrow').newTask.date).toBe('2026-03-13')
  })

  it('leave alone what was set by hand since', () => {
    const moved = byHand(type(open(), 'Call Ana at 5pm'), { startTime: '18:30' })
    expect(type(moved, 'Call Ana at 5pm tomorrow').newTask.startTime).toBe('18:30')
    // Deleting the words doesn't bring back 10:00, since 18:30 was set after they were read. Only
    // a newly typed time replaces it.
    const without = type(moved, 'Call Ana')
    expect(without.newTask.startTime).toBe('18:30')
    expect(type(without, 'Call Ana at 6pm').newTask.startTime).toBe('18:00')
    // "At 5pm 2" alone isn't understood.
    expect(type(moved, 'Call Ana at 5pm 2 days before').newTask.startTime).toBe('18:30')
    // The time is set by hand while the title is at "5pm 2", and the next key must not touch it.
    const unread = byHand(type(moved, 'Call Ana at 5pm 2'), { startTime: '17:00' })
    expect(type(unread, 'Call Ana at 5pm 25').newTask.startTime).toBe('17:00')
  })

  it('turn an all-day task into a timed one, until it is ticked again', () => {
    const timed = type(open({ isAllDay: true }), 'Fair at 9am')
    expect(timed.newTask.isAllDay).toBe(false)
    expect(type(timed, 'Fair').newTask.isAllDay).toBe(true)
    // Ticking all-day by hand outweighs the "9am" that is still in the title, even as typing goes
    // on.
    expect(type(byHand(timed, { isAllDay: true }), 'Fair at 9am #fun').newTask.isAllDay).toBe(true)
  })

  it('name a deadline in the inbox, and no time', () => {
    const { newTask } = type(open({ openInInbox: true }), 'Pay rent tomorrow at 5pm for 10 min #home')
    // "Tomorrow" goes to the deadline and the date stays. "At 5pm" leaves the start time alone and
    // gets no chip in the list below.
    expect(newTask).toMatchObject({ deadline: '2026-03-12', duration: 10, startTime: '10:00', date: '2026-03-11' })
    expect(newTask.nlChips?.map(chip => [chip.type, chip.inboxDate])).toEqual([
      ['date', true],
      ['duration', false],
      ['tag', false],
    ])
  })

  it('mean nothing while an existing task is edited', () => {
    const edited = type(open({ title: 'Plan friday' }, true), 'Plan friday dinner @tom')
    expect(edited.newTask).toMatchObject({ date: '2026-03-12', nlChips: [], nlSpans: [] })
    expect(storedTitle(edited)).toBe('Plan friday dinner')
  })
})

describe('chips', () => {
  it('that are rejected stay text until the form closes', () => {
    const rejected = dismiss(type(open(), 'Read Tomorrow by Zevin'), 0)
    expect(rejected.newTask).toMatchObject({ date: '2026-03-11', nlChips: [] })
    // The rejected word stays in the title, while the time typed after it is still understood and
    // cut out.
    expect(storedTitle(type(rejected, 'Read Tomorrow by Zevin at 5pm'))).toBe('Read Tomorrow by Zevin')
    // Closing forgets the rejection, so the same word sets a date again.
    expect(type(reduceDraft(rejected, { type: 'close' }), 'Call tomorrow').newTask.date).toBe('2026-03-12')
  })

  it('end a repetition, and mean nothing without one', () => {
    const state = type(open(), 'Pills every day until march 20')
    // The date after "until" ends the series and leaves the date of the task alone.
    expect(state.newTask).toMatchObject({ date: '2026-03-11', recurrence: { type: 'daily', endDate: '2026-03-20' } })
    expect(storedTitle(state)).toBe('Pills')
    // Rejecting the first chip turns the whole phrase back into text, its end date included.
    expect(storedTitle(dismiss(state, 0))).toBe('Pills every day until march 20')
  })

  it('of tags take their tag along, and the others know their new places', () => {
    const state = dismiss(type(open(), '#home Call Ana tomorrow now'), 0)
    expect(state.newTask.title).toBe('Call Ana tomorrow now')
    // Without "#home " the word "tomorrow" moves from index 15 to 9. Its span has to move along
    // for the right letters to be cut.
    expect(storedTitle(state)).toBe('Call Ana now')
  })

  it('follow a title that others change', () => {
    const state = byHand(type(open(), 'Call Ana tomorrow'), { title: 'Please call Ana tomorrow #home' })
    expect(storedTitle(state)).toBe('Please call Ana #home')
  })
})

describe('notations', () => {
  it('set a field as long as they stand in the title', () => {
    const state = type(open(), 'Lunch @fri with Ana ~noon')
    expect(state.newTask).toMatchObject({ date: '2026-03-13', startTime: '12:00' })
    expect(storedTitle(state)).toBe('Lunch with Ana')
    // Both fields return to the values from open once their notations are deleted.
    expect(type(state, 'Lunch ').newTask).toMatchObject({ date: '2026-03-11', startTime: '10:00' })
  })

  it('set nothing for good when the word turns out to be another', () => {
    const state = type(open(), 'Meet @the office')
    expect(state.newTask.date).toBe('2026-03-11')
    expect(storedTitle(state)).toBe('Meet @the office')
  })

  it('grow, and give way to a value set by hand until a new one is typed', () => {
    // The shorter fragment is kept beside the longer one that it grew into.
    expect(type(open(), 'Call ~5 pm').newTask).toMatchObject({ startTime: '17:00', nlFragments: ['~5', '~5 pm'] })
    expect(storedTitle(type(open(), 'Call ~5 pm'))).toBe('Call')
    const moved = byHand(type(open(), 'Lunch @fri'), { date: '2026-03-20' })
    expect(type(moved, 'Lunch @fri with Ana').newTask.date).toBe('2026-03-20')
    const again = type(moved, 'Lunch @fri @mon')
    expect(again.newTask.date).toBe('2026-03-16')
    // With both notations gone, the date set by hand comes back, not the 11 March of the opened
    // form.
    expect(type(again, 'Lunch').newTask.date).toBe('2026-03-20')
  })
})

// A title made up only of understood words, with or without a tag, is stored as typed, so it
// doesn't end up empty. Brackets go when their whole content is cut, and text inside web addresses
// and wiki links isn't read.
it.each([
  ['Tonight', 'Tonight'],
  ['Tonight #fun', 'Tonight #fun'],
  ['Friday, 5pm', 'Friday, 5pm'],
  ['Buy shoes $50', 'Buy shoes $50'],
  ['Lunch (@friday, ~1pm)', 'Lunch'],
  ['Menu https://example.org/friday-lunch @fri', 'Menu https://example.org/friday-lunch'],
  ['Read  [[Notes @fri]] #book', 'Read [[Notes @fri]] #book'],
])('stores "%s" as "%s"', (typed, stored) => {
  expect(storedTitle(type(open(), typed))).toBe(stored)
})

it('knows when the form holds something unsaved', () => {
  const opened = open({ notes: '' })
  expect(hasUnsavedChanges(opened)).toBe(false)
  const typed = type(opened, 'C')
  expect(hasUnsavedChanges(typed)).toBe(true)
  // Typing and deleting a letter leaves nothing unsaved, so having been touched isn't enough.
  expect(hasUnsavedChanges(type(typed, ''))).toBe(false)
  expect(hasUnsavedChanges(byHand(opened, { color: 'bg-red-500' }))).toBe(true)
  const shared = { title: 'Shared text', notes: 'https://example.org' }
  // Text that arrives from elsewhere counts as unsaved from the start, before any change.
  expect(hasUnsavedChanges(reduceDraft(firstDraft, { type: 'open', newTask: shared, isUnsaved: true }))).toBe(true)
})

describe('a rule and the date of its task', () => {
  // Sets the rule first and the date second, since it is the change of date that may move the
  // rule.
  const moved = (draft: DraftState, recurrence: NewTask['recurrence'], date: string) =>
    byHand(byHand(draft, { recurrence }), { date }).newTask.recurrence
  const [monthly, biweekly] = [{ type: 'monthly', monthWeekday: null } as const, { type: 'biweekly' } as const]
  const weekdays: NewTask['recurrence'] = { type: 'weekly', daysOfWeek: [1, 2, 3, 4, 5] }

  // The date goes from Wednesday, 11 March, to Friday, 27 March. A rule follows only if it names
  // just the old day: day 15 doesn't match the 11th, and the list of five weekdays stays whole.
  it.each<[string, NewTask['recurrence'], NewTask['recurrence']]>([
    ['a day of the month', { ...monthly, monthDay: 11 }, { ...monthly, monthDay: 27 }],
    ['a weekday', { ...biweekly, daysOfWeek: [3], endDate: 'x' }, { ...biweekly, daysOfWeek: [5], endDate: 'x' }],
    ['but not another day than the old date', { ...monthly, monthDay: 15 }, { ...monthly, monthDay: 15 }],
    ['all weekdays as they are', weekdays, weekdays],
  ])('stay together: %s', (_, rule, expected) => {
    expect(moved(open(), rule, '2026-03-27')).toEqual(expected)
  })

  it('are told apart where the series had the rule already, and where it was typed', () => {
    const rule = { type: 'weekly', daysOfWeek: [3], startDate: '2026-01-07' } as const
    const own = open({ recurrence: { ...rule, daysOfWeek: [3] } }, true)
    const elsewhere = byHand(own, { date: '2026-03-12' })
    // The series already had this rule when it was opened, so moving the date to Thursday leaves
    // its Wednesdays and its start alone.
    expect(elsewhere.newTask.recurrence).toEqual(rule)
    expect(firstSeriesDay(elsewhere)).toBe('2026-01-07')
    // A rule chosen by hand in the same form does follow, from Wednesday (3) to Thursday (4).
    expect(moved(own, { type: 'weekly', daysOfWeek: [3] }, '2026-03-12')).toEqual({ type: 'weekly', daysOfWeek: [4] })
    const typed = byHand(type(open(), 'Swim every wed'), { date: '2026-03-12' })
    expect(typed.newTask.recurrence?.daysOfWeek).toEqual([3])
    // The typed rule keeps to Wednesdays, and the first one from Thursday, 12 March, on is 18
    // March.
    expect(firstSeriesDay(typed)).toBe('2026-03-18')
  })
})
