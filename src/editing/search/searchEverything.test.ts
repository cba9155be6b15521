/*
 * Tests the search over all lists and the one over daily notes, against a fixed clock. Small
 * helpers build tasks titled "Swim" and fill in empty lists, so that each test names only what it
 * is about. The cases cover order, the place of a match, the limits of age, visibility and number,
 * and how a note gets its title and line.
 */
import { describe, expect, it } from 'vitest'
import type { Task } from '../../tasks'
import { searchDailyNotes } from './searchDailyNotes'
import { searchEverything } from './searchEverything'

/**
 * Months count from zero: this is 11 March 2026, at ten in the local time zone.
 */
const now = new Date(2026, 2, 11, 10)
const nothing = { tasks: [], nativeTasks: [], unscheduledTasks: [], recurringTasks: [], recycleBin: [], dailyNotes: {} }
type Lists = Partial<Omit<Parameters<typeof searchEverything>[0], 'query' | 'now'>>

/**
 * Everything is visible unless a test passes its own check, which replaces the default because the
 * lists are spread after it.
 */
const search = (query: string, lists: Lists) =>
  searchEverything({ ...nothing, isVisibleForUser: () => true, ...lists, query, now })
const idsOf = (query: string, lists: Lists) =>
  search(query, lists)
    .map(({ task }) => task.id)
    .join(' ')
const on = (id: string, date: string | null, more: Partial<Task> = {}): Task => ({ id, title: 'Swim', date, ...more })

describe('the search', () => {
  // The input is out of order on purpose. 18 March is seven days ahead and still counts as this
  // week, while the 19th is the future. Past days run backwards from yesterday, and on the same
  // day a title hit stands before one in the notes.
  it('puts first what is near, and shows no item twice', () => {
    const results = search('swim', {
      tasks: [
        on('lastMonth', '2026-02-10'),
        on('yesterday', '2026-03-10'),
        on('later', '2026-03-19'),
        on('inSevenDays', '2026-03-18'),
        on('tomorrow', '2026-03-12'),
        on('todayByNotes', '2026-03-11', { title: 'Pool', notes: 'swim' }),
        on('today', '2026-03-11', { notes: 'swim' }),
      ],
      unscheduledTasks: [on('inbox', null), on('done', null, { archived: true })],
      recurringTasks: [{ id: 'series', title: 'Swim', recurrence: { type: 'daily', startDate: '2026-01-01' } }],
      recycleBin: [on('deleted', '2026-03-11')],
    })
    expect(results.map(({ group, task }) => `${group} ${task.id}`)).toEqual([
      'today today',
      'today todayByNotes',
      'thisweek tomorrow',
      'thisweek inSevenDays',
      'future later',
      'nodate inbox',
      'nodate series',
      'past yesterday',
      'past lastMonth',
      'deleted deleted',
      'archived done',
    ])
  })

  // The first query has spaces and capitals, which must make no difference. A blank query finds
  // nothing rather than everything.
  it('tells where it found the words: title, notes or a subtask', () => {
    const subtasks = [{ id: 's', title: 'Buy Goggles', completed: false }]
    const tasks = [on('a', '2026-03-11', { title: 'Pool #Swim', notes: 'lane 3', subtasks })]
    const matchOf = (query: string) => search(query, { tasks })[0]?.match
    expect(matchOf(' #SWIM ')).toEqual({ field: 'title', text: 'Pool #Swim' })
    expect(matchOf('lane')).toEqual({ field: 'notes', text: 'lane 3' })
    expect(matchOf('goggles')).toEqual({ field: 'subtask', text: 'Buy Goggles' })
    expect(search('  ', { tasks })).toEqual([])
  })

  // 11 March 2024 is exactly two years back and stays; the day before drops out. The note from
  // 2020 shows that the age limit does not hold for daily notes.
  it('leaves out what is older than two years, hidden from the user or more than fifty', () => {
    const note = { text: 'swim', lastModified: '' }
    const tasks = [on('old', '2024-03-10'), on('justInTime', '2024-03-11'), on('theirs', '2026-03-11')]
    // Compares by identity, so the search has to hand over the very object it was given.
    const isVisibleForUser = (item: object) => item !== tasks[2]
    expect(idsOf('swim', { tasks, isVisibleForUser, dailyNotes: { '2020-01-01': note } })).toBe(
      'justInTime dailynote-2020-01-01',
    )
    const many = Array.from({ length: 80 }, (_, index) => on(String(index), '2026-03-11'))
    expect(search('swim', { tasks: many })).toHaveLength(50)
  })
})

// Each row holds the text, the query, the expected title and the expected line. The last one is 99
// characters once trimmed, so its title is cut to 79 and an ellipsis, while its line stays whole.
it.each([
  ['# Day\n- [ ] call Ana\nrain', 'rain', 'call Ana', 'rain'],
  ['## Only a Heading', 'heading', 'Only a Heading', 'Only a Heading'],
  ['> quoted\n12. twelfth', 'twelfth', 'quoted', 'twelfth'],
  ['-\n', '-', '-', '-'],
  [`${'long '.repeat(20)}`, 'long', `${'long '.repeat(20).slice(0, 79)}…`, 'long '.repeat(20).trim()],
])('titles a daily note by its first line that is no heading: %j', (text, query, title, line) => {
  expect(searchDailyNotes({ '2026-03-11': { text, lastModified: '' } }, query)).toEqual([
    { date: '2026-03-11', title, line },
  ])
})

it('finds no deleted notes', () => {
  expect(searchDailyNotes({ '2026-03-11': { text: 'old', lastModified: '', deleted: true } }, 'old')).toEqual([])
})
