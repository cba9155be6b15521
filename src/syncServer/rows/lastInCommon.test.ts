/*
 * Pins down which words, titles and ticks count as common to a device and the server, given the
 * living rows, the agreed copies and what was sent without an answer. The cases share an agreed
 * copy of minute 10 and a sent one of minute 20, which differ in one line and in the title. What a
 * row was made from decides between them.
 */
import { expect, it } from 'vitest'
import { withTypedWords } from '../../sync/merge/typedWords'
import { lastInCommon, sentCopyOf } from './lastInCommon'

const instant = (minute: number) => Date.UTC(2026, 2, 10, 9, minute)
const list = (minute: number, notes: string, title = 'Shop') => ({
  ...{ id: 'a', title, notes, lastModified: new Date(instant(minute)).toISOString() },
})
const row = (record: object, madeFrom: number) => ({ record, madeFrom: instant(madeFrom) })

const agreed = list(10, 'Milk\nTea')
const sent = list(20, 'Milk\nEggs', 'Bakery')
const { at, title, completed } = sentCopyOf(sent)

// Each case gives the rows, the sent copies, and the notes and title expected. A row made from
// minute 20 rests on the sent copy; if it lacks `Eggs`, only `Milk` remains, which the agreed copy
// has too. Made from minute 30, it may have got the sent copy or not, so the title, `Shop` or
// `Bakery`, is unsure. Made from minute 0, it has not read even the agreed copy, and nothing is
// known.
it.each([
  ['is the sent copy', [row(sent, 10)], [sent], 'Milk\nEggs', 'Bakery'],
  ['was made from it', [row(list(30, 'Salt\nMilk\nEggs'), 20)], [sent], 'Milk\nEggs', 'Bakery'],
  ['lacks some of its words', [row(list(30, 'Milk\nTea\nSalt'), 20)], [sent], 'Milk', 'Bakery'],
  ['has other words of the same moment', [row(list(20, 'Milk\nTea\nSalt'), 10)], [sent], 'Milk\nTea', 'Shop'],
  ['is the agreed copy, and nothing was sent', [row(agreed, 0)], [], 'Milk\nTea', 'Shop'],
  [
    'was made from a later one, perhaps from what was sent',
    [row(list(40, 'Salt'), 30)],
    [sent],
    'Milk\nTea',
    undefined,
  ],
  ['was deleted', [], [sent], 'Milk\nTea', undefined],
  ['was made from an earlier one', [row(list(30, 'Salt'), 0)], [], undefined, undefined],
])('tells what was last in common with a row that %s', (_, rows, copies, notes, title) => {
  const common = lastInCommon(rows, [agreed], copies.map(sentCopyOf))
  expect([common?.notes, common?.title]).toEqual([notes, title])
})

it.each([
  ['its title and tick', { at, title, completed }, 'Bakery'],
  ['its instant', { at }, undefined],
])('takes the agreed words where an earlier version has noted only %s of what it sent', (_, copy, title) => {
  expect(lastInCommon([row(list(30, 'Salt'), 20)], [agreed], [copy])).toMatchObject({ notes: 'Milk\nTea', title })
})

it('still knows of a sent copy that it had no notes, once that was stored', () => {
  // Storing as JSON drops keys that are undefined, while the presence of `notes` tells whether
  // words were noted at all.
  const stored = JSON.parse(JSON.stringify(sentCopyOf({ ...sent, notes: undefined })))
  expect(lastInCommon([row(list(30, 'Salt'), 20)], [agreed], [stored])).toMatchObject({ notes: '', title: 'Bakery' })
})

it('is sure of a subtask as far as what was sent since has it alike', () => {
  const subtask = (id: string, completed = false) => ({ id, title: id, completed })
  const before = { ...agreed, subtasks: [subtask('milk'), subtask('tea'), subtask('eggs')] }
  // `milk` is missing here, so only its id stays sure; `tea` was ticked, so its title does but its
  // tick doesn't.
  const after = { ...sent, subtasks: [subtask('tea', true), subtask('eggs')] }
  expect(lastInCommon([], [before], [sentCopyOf(after)])?.subtasks).toEqual([
    { id: 'milk' },
    { id: 'tea', title: 'tea' },
    subtask('eggs'),
  ])
})

it('leaves what a restored copy lacks that is older than the sent one', () => {
  const common = lastInCommon([row(sent, 10)], [agreed], [sentCopyOf(sent)])
  // The common copy bears minute 20, so the copy of minute 5 can't take `Eggs` away; `toBe`
  // demands the very same object.
  expect(withTypedWords(sent, [list(5, 'Milk', 'Bakery')], common)).toBe(sent)
})
