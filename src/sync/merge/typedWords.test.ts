/*
 * Pins down how typed words survive a merge, first for copies of one record through
 * withTypedWords, then for whole planners through withAllTypedWords. Each case builds copies whose
 * stamps differ by seconds, joins them and compares notes, subtasks, title, tick and stamp. Many
 * cases join from both sides, because two devices must reach the same record without asking each
 * other. The planner cases add moves between lists, series made of tasks and undone series, where
 * tombstones decide what may come back.
 */
import { expect, it } from 'vitest'
import type { SyncData } from './syncData'
import { withAllTypedWords, withTypedWords } from './typedWords'

/**
 * Stamps share one minute, so a second from 0 to 59 is all that orders two copies.
 */
const at = (second: number) => `2026-03-10T09:00:${String(second).padStart(2, '0')}.000Z`
const subtask = (id: string) => ({ id, title: id, completed: false })
const agreed = { id: 'a', title: 'Shop', notes: 'milk\nbread', subtasks: [subtask('s')], lastModified: at(0) }

// Each row gives the changes of the earlier copy, those of the later one and what is joined. Null
// means that the later copy comes back with its own stamp. Against the agreed "milk, bread", a
// copy with "bread" has deleted milk and one with "milk, bread, eggs" has added eggs, so "bread,
// eggs" remains.
it.each([
  ['a line of the earlier copy', { notes: 'milk\nbread\neggs' }, {}, { notes: 'milk\nbread\neggs' }],
  [
    'a line of each',
    { notes: 'tea\nmilk\nbread' },
    { notes: 'milk\nbread\neggs' },
    { notes: 'tea\nmilk\nbread\neggs' },
  ],
  [
    'what one has deleted and the other has added',
    { notes: 'bread' },
    { notes: 'milk\nbread\neggs' },
    { notes: 'bread\neggs' },
  ],
  [
    'a new subtask of the earlier copy',
    { subtasks: [subtask('s'), subtask('t')] },
    {},
    { subtasks: [subtask('s'), subtask('t')] },
  ],
  ['no subtask that was deleted', {}, { subtasks: [] }, null],
  ['no title', { title: 'Buy' }, { title: 'Market' }, null],
])('joins %s', (_, earlier, later, joined) => {
  const [one, other] = [
    { ...agreed, ...earlier, lastModified: at(1) },
    { ...agreed, ...later, lastModified: at(2) },
  ]
  // The kept copy also stands among the others, as withAllTypedWords passes it; having the same
  // words as itself, it is no rival. A join is stamped one millisecond after the latest copy,
  // 2.001 here, so that it counts before both.
  const whole = withTypedWords(other, [one, other], agreed)
  expect(whole).toEqual(joined ? { ...other, ...joined, lastModified: '2026-03-10T09:00:02.001Z' } : other)
  // Whoever meets an older copy again keeps all as it is.
  for (const copy of [one, other]) expect(withTypedWords(whole, [copy], agreed)).toBe(whole)
})

it('leaves subtasks as the later copy has them where nobody is sure what both had, and adds new ones', () => {
  // With ids but no titles or ticks, the base shows merely which subtasks existed. So s keeps the
  // later copy's open state, t stays although the earlier copy lacks it, u stays deleted, and v,
  // unknown to the base, is added.
  const unsure = { subtasks: [{ id: 's' }, { id: 't' }, { id: 'u' }] }
  const ticked = { ...subtask('s'), completed: true }
  const earlier = { subtasks: [ticked, subtask('u'), subtask('v')], lastModified: at(1) }
  const later = { subtasks: [subtask('s'), subtask('t')], lastModified: at(2) }
  expect(withTypedWords(later, [earlier], unsure).subtasks).toEqual([...later.subtasks, subtask('v')])
})

const task = { id: 'a', title: 'Call Ann', completed: false, lastModified: at(0) }
const ticked = { completed: true, completedAt: at(1), transitionId: 'x' }
const byEvent = (second: number) => ({ ...ticked, _eventFields: { completed: `${at(second)}-1` } })
// The optional fifth column replaces the task as the agreed base. A base with neither title nor
// tick lets nothing be carried over; one with just completed: false lets the tick through but not
// "Call Bo". In the row with a moved day, the later copy keeps its raw line with 2026-03-15 and
// takes the title alone.
it.each<[string, object, object, object | null, object?]>([
  ['a title that only the earlier copy has changed', { title: 'Call Bo' }, ticked, { title: 'Call Bo' }],
  ['a tick likewise, with what belongs to it', ticked, { title: 'Call Bo' }, ticked],
  [
    'beside such a title the day to which its line was moved',
    { title: 'Call Bo', obsidianRawTitle: 'Call Ann ⏳ 2026-03-11', obsidianRead: { title: 'Call Ann' } },
    { date: '2026-03-15', obsidianRawTitle: 'Call Ann ⏳ 2026-03-15', obsidianRead: { title: 'Call Ann' } },
    { title: 'Call Bo' },
  ],
  ['the later one of two titles', { title: 'Call Bo' }, { title: 'Call Cy' }, null],
  ['a tick that was taken back', ticked, { completed: undefined, title: 'Call Bo' }, ticked],
  ['as it is what nobody is sure of', { title: 'Call Bo', ...ticked }, {}, null, { notes: '' }],
  ['a tick of which alone one is sure', { title: 'Call Bo', ...ticked }, {}, ticked, { completed: false }],
  ['as it is a task of Todoist', { title: 'Call Bo', todoist: { id: '1' } }, {}, null],
  [
    'open what was opened after an event had ticked it',
    { ...byEvent(1), lastModified: at(0) },
    { ...byEvent(1), ...task },
    null,
  ],
  [
    'open what was opened after a line had ticked it, although the other copy was changed since',
    ticked,
    { _eventFields: { completed: `${at(0)}-2026-03-10` } },
    null,
  ],
  ['ticked what an event has ticked after an edit', { completed: false }, byEvent(5), null, { ...task, ...ticked }],
])('keeps %s', (_, earlier, later, kept, base = task) => {
  // The order of the spreads matters: a row may override the earlier copy's stamp, as one does
  // with at(0), but the later copy stays at second 2 even where its row spreads the whole task.
  const [one, other] = [
    { ...task, lastModified: at(1), ...earlier },
    { ...task, ...later, lastModified: at(2) },
  ]
  const whole = withTypedWords(other, [one, other], base)
  expect(whole).toEqual(kept ? { ...other, ...kept, lastModified: '2026-03-10T09:00:02.001Z' } : other)
})

it('comes to the same on both sides, also of copies that were changed at once', () => {
  const [one, other] = ['tea', 'eggs'].map(line => ({ ...agreed, notes: `milk\nbread\n${line}`, lastModified: at(1) }))
  const [here, there] = [one as object, other as object]
  // With null, the lines common to both copies, "milk, bread", serve as the base, so neither new
  // line is taken for a deletion.
  for (const known of [agreed, null]) {
    const whole = withTypedWords(here, [there], known)
    expect(whole).toEqual(withTypedWords(there, [here], known))
    expect(whole).toMatchObject({
      notes: expect.stringMatching(/milk\nbread\n(.|\n)*tea/),
      lastModified: '2026-03-10T09:00:01.001Z',
    })
  }
})

it('finds what was typed into a task before the other device moved it', () => {
  const typed = { ...agreed, notes: 'milk\nbread\neggs', lastModified: at(1) }
  const binned = { ...agreed, deletedAt: at(2), lastModified: at(2) }
  const merged: SyncData = { tasks: [], unscheduledTasks: [], recycleBin: [binned] }
  // The copies stand in different lists and are matched by id. In the third pairing own is empty,
  // so the difference shows only when their lists are compared with each other.
  const [one, other] = [{ tasks: [typed] }, { recycleBin: [binned] }]
  // A third device may hear of both at once.
  for (const [own, theirs] of [
    [one, other],
    [other, one],
    [{}, { ...one, ...other }],
  ] as const)
    expect(withAllTypedWords(merged, { own, theirs, agreedOf: () => agreed })).toMatchObject({
      recycleBin: [{ notes: 'milk\nbread\neggs', deletedAt: at(2) }],
    })
})

it.each([
  ['before', at(1)],
  ['at once', at(5)],
])('gives a series that was made %s what was typed into its task, which then goes everywhere', (_, lastModified) => {
  const { notes, subtasks } = agreed
  const series = {
    id: 'b',
    notes: 'tea\nmilk\nbread',
    subtasks,
    madeOf: { id: 'a', notes, subtasks },
    lastModified,
  }
  // The task lacks milk and subtask s, yet the series keeps both: what a task's copy lacks takes
  // nothing from the series.
  const typed = { ...agreed, notes: 'bread\neggs', subtasks: [subtask('t')], lastModified: at(5) }
  const merged: SyncData = { tasks: [typed], recurringTasks: [series], deletedTaskIds: { a: at(1) } }
  const whole = withAllTypedWords(merged, {
    own: { tasks: [typed] },
    theirs: { recurringTasks: [series] },
    agreedOf: () => null,
  })
  // The tombstone moves from second 1 to just past the task's last change at second 5; an older
  // one would let another device bring the task back.
  expect(whole).toMatchObject({
    tasks: [],
    recurringTasks: [{ id: 'b', notes: 'tea\nmilk\nbread\neggs', subtasks: [subtask('s'), subtask('t')] }],
    deletedTaskIds: { a: '2026-03-10T09:00:05.001Z' },
  })
  // With no series made of it, the task stays despite its older tombstone, and the very same
  // object is returned.
  const undone: SyncData = { ...merged, recurringTasks: [] }
  expect(withAllTypedWords(undone, { own: undone, theirs: {}, agreedOf: () => null })).toBe(undone)
})

it('keeps the words that a restore has brought back, where their task goes on as a series without them', () => {
  const { notes, subtasks } = agreed
  // The task at second 5 is later than the series at second 2, so its words are joined without a
  // base. Measured against madeOf, the empty notes would count as a deletion and the restored
  // lines would be lost.
  const series = { id: 'b', notes: '', subtasks: [], madeOf: { id: 'a', notes, subtasks }, lastModified: at(2) }
  const merged: SyncData = { tasks: [{ ...agreed, lastModified: at(5) }], recurringTasks: [series] }
  const whole = withAllTypedWords(merged, { own: merged, theirs: {}, agreedOf: () => null })
  expect(whole).toMatchObject({ tasks: [], recurringTasks: [{ id: 'b', notes, subtasks }] })
})

it('takes away the task of a series also under the id that its vault has given it since, for good', () => {
  const { notes, subtasks } = agreed
  const series = { id: 'b', notes, subtasks, madeOf: { id: 'a', notes, subtasks }, lastModified: at(2) }
  const renamed = { ...agreed, id: 'line', importSource: 'obsidian', notes: 'milk\nbread\neggs', lastModified: at(1) }
  const retiredTaskIds = { a: { successor: 'line', retiredAt: at(1) } }
  const merged: SyncData = { tasks: [renamed], recurringTasks: [series], retiredTaskIds }
  const sides = { own: { tasks: [renamed] }, theirs: { recurringTasks: [series] }, agreedOf: () => null }
  // The task came from the vault, so its key needs a tombstone as well, or its line there could
  // bring it back once the series is gone.
  expect(withAllTypedWords(merged, sides)).toMatchObject({
    tasks: [],
    recurringTasks: [{ notes: 'milk\nbread\neggs' }],
    deletedTaskIds: { line: expect.any(String) },
    deletedObsidianKeys: { line: expect.any(String) },
  })
})

it('gives a task whose series was undone what others had typed into that meanwhile, and nothing that was undone', () => {
  const { notes, subtasks } = agreed
  const madeOf = { id: 'a', notes, subtasks }
  // This is the series as both last had it. Against it, the task's notes without "undone" count as
  // a deletion, while eggs and subtask t are additions that pass to the task.
  const known = { id: 'b', notes: 'milk\nbread\nundone', subtasks, madeOf, lastModified: at(2) }
  const series = { ...known, notes: 'milk\nbread\nundone\neggs', subtasks: [subtask('s'), subtask('t')] }
  const task = { ...agreed, lastModified: at(5) }
  const merged: SyncData = { tasks: [task], recurringTasks: [], deletedTaskIds: { b: at(5) } }
  const [one, other] = [{ tasks: [task] }, { recurringTasks: [series] }]
  for (const [own, theirs] of [
    [one, other],
    [other, one],
  ] as const)
    expect(withAllTypedWords(merged, { own, theirs, agreedOf: () => known })).toMatchObject({
      tasks: [{ notes: 'milk\nbread\neggs', subtasks: [subtask('s'), subtask('t')] }],
      recurringTasks: [],
    })

  // Series c has another id than b, but both were made of task a; that shared madeOf id leads b's
  // words to c.
  const again = { id: 'c', notes, subtasks, madeOf, lastModified: at(6) }
  const repeated: SyncData = { tasks: [], recurringTasks: [again], deletedTaskIds: { a: at(6), b: at(5) } }
  const sides = { own: repeated, theirs: { recurringTasks: [series] }, agreedOf: () => known }
  expect(withAllTypedWords(repeated, sides)).toMatchObject({
    recurringTasks: [{ id: 'c', notes: 'milk\nbread\neggs', subtasks: [subtask('s'), subtask('t')] }],
  })
})
