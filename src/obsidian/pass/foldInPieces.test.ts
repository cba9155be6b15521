/*
 * Compares folding in pieces with folding at once, and fixes when the pieces give up with null.
 * Many notes are given up as soon as a piece is more than plain news or the planner has changed; a
 * few are folded in one turn with the same result as `foldNotes`.
 */
import { expect, it } from 'vitest'
import { addDays } from '../../lib/civilDate'
import { foldInPieces } from './foldInPieces'
import { foldNotes } from './foldNotes'
import type { FoldInput, ReadNote } from './passTypes'
import { date, plannerWithVault } from './planner.fixture'

const day = (index: number) => addDays(date, -index)
const noteOf = (index: number, text: string): ReadNote => ({
  date: day(index),
  text,
  lastModified: '2026-03-10T08:00:00.000Z',
})
/**
 * 35 notes make four pieces of 10, 10, 10 and 5. The two lines with one title in each note must
 * stay apart in both ways.
 */
const manyNotes = Array.from({ length: 35 }, (_, index) =>
  noteOf(index, `Of day ${index}\n- [ ] 09:00 Breakfast\n- [x] Tidy up ${index}\n- [ ] Tidy up ${index}`),
)
const inputOf = (notes: ReadNote[], planner = plannerWithVault()): FoldInput => ({
  ...planner.state(),
  notes,
  scan: notes.map(note => note.date),
  now: planner.now(),
})

it('comes to the same in pieces as at once', async () => {
  const input = inputOf(manyNotes)
  const [whole, inPieces] = [foldNotes(input), await foldInPieces(input, () => true)]
  expect(whole.tasks).toHaveLength(35)
  // Pieces may put the tasks in another order, so both lists are joined and sorted by id before
  // they are compared.
  const sorted = ({ tasks, unscheduledTasks, ...rest }: typeof whole) => ({
    ...rest,
    tasks: [...tasks, ...unscheduledTasks].sort((one, other) => (String(one.id) < String(other.id) ? -1 : 1)),
  })
  expect(inPieces && sorted(inPieces)).toEqual(sorted(whole))
})

it('leaves a line that moves between notes, and a planner that changes, to one turn', async () => {
  const planner = plannerWithVault()
  planner.fold([noteOf(30, '- [ ] Call'), noteOf(0, 'today')], [day(30), day(0)])
  // The line goes from note 30 to note 0, so its two ends fall into the last and the first piece,
  // and neither piece sees the whole move.
  const moved = manyNotes.map(({ text }, index) =>
    noteOf(index, index === 30 ? 'gone' : index === 0 ? '- [ ] Call' : String(text)),
  )
  expect(await foldInPieces(inputOf(moved, planner), () => true)).toBeNull()
  expect(await foldInPieces(inputOf(manyNotes), () => false)).toBeNull()
})

it('takes a few notes as they are, whatever has gone from them', async () => {
  const planner = plannerWithVault()
  planner.fold([noteOf(0, '- [ ] Call\n- [ ] Write')], [day(0)])
  // The line of Write is gone, which is not plain news, but a single note fits into one piece and
  // is never turned away for that.
  const input = inputOf([noteOf(0, '- [ ] Call ^tl-abc123')], planner)
  const result = await foldInPieces(input, () => true)
  expect(result?.retirements).toHaveLength(1)
  expect(result).toEqual(foldNotes(input))
})
