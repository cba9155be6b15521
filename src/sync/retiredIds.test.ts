/*
 * Checks how retired ids are followed, recorded, merged and pruned, and how stale copies are
 * folded into their successors. Maps and tasks are built by two small helpers whose stamps differ
 * in one digit, so a higher number means later. Folding is tested first within one list, with the
 * living ids passed in by hand, and then across the three lists, where those ids are gathered from
 * the lists themselves.
 */
import { expect, it } from 'vitest'
import type { Task } from '../tasks'
import { followRetiredChain, recordRetirements, redirectRetiredTasks } from './retiredIds'
import { mergeRetiredTaskIds, pruneRetiredTaskIds, redirectRetiredTaskLists } from './retiredLists'

/**
 * The day and the minute below have to stay single digits, or the stamps are no longer valid ISO
 * dates.
 */
const retired = (successor: string, day = 1) => ({ successor, retiredAt: `2026-03-0${day}T00:00:00.000Z` })
const task = (id: string, title: string, minute = 0, fields: Partial<Task> = {}): Task => ({
  id,
  title,
  lastModified: `2026-03-01T10:0${minute}:00.000Z`,
  ...fields,
})

// In the first circle both stamps are equal, so the greater successor decides: y over x. In the
// second, y was retired a day later, and its successor x wins.
it.each([
  ['a chain', { x: retired('y'), y: retired('z') }, 'z'],
  ['a circle', { x: retired('y'), y: retired('x') }, 'y'],
  ['the later way of a circle', { x: retired('y'), y: retired('x', 2) }, 'x'],
  ['an invalid entry', { x: { successor: 'y', retiredAt: 'once' } }, null],
])('follows %s', (_, map, successor) => {
  expect(followRetiredChain(map, 'x')).toBe(successor)
})

it('folds a newer copy into its living successor, which stays itself', () => {
  const map = { x: retired('z'), gone: retired('nowhere') }
  const successor = task('z', 'Old', 1, { obsidianBlockId: 'z', notes: 'Old' })
  const list = [task('x', 'New', 2, { obsidianRawTitle: 'x' }), successor, task('gone', 'Stays')]
  // `nowhere` is not among the living ids, so the task `gone` has nothing to be folded into and
  // stays.
  const folded = redirectRetiredTasks(list, map, new Set(['z', 'gone']))
  expect(
    folded.map(({ id, title, obsidianBlockId, obsidianRawTitle }) => [id, title, obsidianBlockId, obsidianRawTitle]),
  ).toEqual([
    ['z', 'New', 'z', undefined],
    ['gone', 'Stays', undefined, undefined],
  ])
  // Without a living successor nothing is folded, and the very same list comes back.
  expect(redirectRetiredTasks(list, map, new Set())).toBe(list)
})

it('keeps the line of a task that another device has edited before it knew of it', () => {
  const place = { importSource: 'obsidian', obsidianNotePath: 'Garden.md', obsidianPlaced: true }
  const successor = task('z', 'Dig', 1, { ...place, obsidianRead: { title: 'Dig', at: 1 } })
  // The newer copy knows nothing of the note. Its title wins, while the fields that tie the task
  // to its line come from the successor.
  const folded = redirectRetiredTasks([task('x', 'Dig deep', 2), successor], { x: retired('z') }, new Set(['z']))
  expect(folded).toMatchObject([{ ...place, id: 'z', title: 'Dig deep', obsidianRead: { title: 'Dig' } }])
})

it('keeps notes that were typed before another device has ticked the task under its old id', () => {
  const list = [task('x', 'Dig', 2, { completed: true }), task('z', 'Dig', 1, { notes: 'deep' })]
  // The copy is newer but has no notes, which counts as not having seen them rather than as having
  // deleted them.
  const folded = redirectRetiredTasks(list, { x: retired('z') }, new Set(['z']))
  expect(folded).toMatchObject([{ id: 'z', completed: true, notes: 'deep' }])
})

it('keeps the later of two retirements', () => {
  // For `a`, day 2 replaces day 1; for `b`, the known day 3 stands against day 2.
  const map = recordRetirements(
    { a: retired('old', 1), b: retired('late', 3) },
    ['a', 'b'].map(id => ({ id, ...retired('new', 2) })),
  )
  expect([map.a?.successor, map.b?.successor]).toEqual(['new', 'late'])
})

it('joins what two devices know, alike on both', () => {
  const one = { late: retired('x', 2), tie: retired('a'), odd: { successor: '', retiredAt: '' } }
  const other = { late: retired('y', 1), tie: retired('b'), odd: undefined, own: retired('z') }
  const merged = { late: retired('x', 2), tie: retired('b'), own: retired('z') }
  // Merging in either order has to give the same map, or two devices would settle on different
  // ids. For `tie` the stamps are equal, and b wins as the greater successor.
  expect([mergeRetiredTaskIds(one, other), mergeRetiredTaskIds(other, one)]).toEqual([merged, merged])
})

it('forgets an old retirement once the deletion of its successor is forgotten', () => {
  const map = { old: retired('gone', 1), older: retired('living', 1), young: retired('living', 5) }
  const fence = new Date(retired('', 3).retiredAt)
  // The fence is day 3. `old` is from day 1 but stays because its successor was deleted on day 4;
  // `older` has neither a fresh stamp nor such a deletion.
  expect(pruneRetiredTaskIds(map, fence, [{ gone: retired('', 4).retiredAt }])).toEqual({
    old: map.old,
    young: map.young,
  })
  expect(pruneRetiredTaskIds({ young: map.young }, fence, [])).toEqual({ young: map.young })
})

it('folds a task into a successor that stands in another list', () => {
  // Both tasks bear the same stamp, so the copy is not newer: it goes, and its title with it.
  const lists = { tasks: [task('x', 'Old')], unscheduledTasks: [task('z', 'New')], recycleBin: [] }
  expect(redirectRetiredTaskLists(lists, { x: retired('z') })).toMatchObject({
    tasks: [],
    unscheduledTasks: [task('z', 'New')],
  })
})

it('keeps what was typed into a task of another list before its successor was known', () => {
  const copy = task('x', 'Call', 2, { notes: 'Ask for Ann', obsidianRawTitle: 'Call' })
  const successor = task('z', 'Call', 1, { obsidianBlockId: 'z', obsidianRawTitle: 'Call' })
  const lists = { tasks: [successor], unscheduledTasks: [copy], recycleBin: [] }
  // The newer copy keeps its place among the unscheduled tasks but takes on the id and block id of
  // the successor, which leaves `tasks`.
  expect(redirectRetiredTaskLists(lists, { x: retired('z') })).toMatchObject({
    tasks: [],
    unscheduledTasks: [{ id: 'z', notes: 'Ask for Ann', obsidianBlockId: 'z' }],
  })
})

it('keeps both titles of a task that was renamed here and in its note', () => {
  const line = { importSource: 'obsidian', obsidianRawTitle: 'Call Ann', obsidianRead: { title: 'Call Ann', at: 0 } }
  const copy = { ...line, obsidianRawTitle: 'Cal Ann', obsidianRead: { title: 'Cal Ann', at: 0 } }
  const lists = [task('old', 'Phone Ann', 2, copy), task('new', 'Call Ann', 1, line)]
  const [folded] = redirectRetiredTasks(lists, { old: retired('new') }, new Set(['old', 'new']))
  // The raw titles differ, so the line was renamed too and its title counts; the one typed here
  // survives in the notes.
  expect(folded).toMatchObject({ id: 'new', title: 'Call Ann', notes: expect.stringContaining('"Phone Ann"') })
})
