/*
 * Plays through cases in which a line of a note could lose its task, take another's or end up
 * twice, then checks references, titles and notes. Each planner has a vault of its own: `type`
 * edits the day's text in the planner, `save` the file and `change` the task, and `pass` brings
 * the three together. `fold` is handed the notes it reads instead, here a missing file. Putting
 * back or emptying the agreement stands for a page that closed early, and `sendPlans` for the sync
 * between laptops, so the order of these calls matters.
 */
import { expect, it } from 'vitest'
import { redirectRetiredTasks } from '../../sync'
import { date, plannerWithVault, withNote } from './planner.fixture'

// A line stays one task’s, and keeps its words, whatever other laptops, editors and closed pages have made of it.

type Planner = ReturnType<typeof plannerWithVault>

/** The plans arrive there, while the vault is yet to follow. */
function sendPlans(from: Planner, to: Planner) {
  const { tasks, unscheduledTasks, retiredTaskIds } = from.state()
  // The set spans both lists, as a task and the one that succeeds it may sit in different ones.
  const ids = new Set([...tasks, ...unscheduledTasks].map(({ id }) => String(id)))
  const [days, inbox] = [tasks, unscheduledTasks].map(list => redirectRetiredTasks(list, retiredTaskIds, ids))
  to.set({ tasks: days, unscheduledTasks: inbox, retiredTaskIds })
}

/**
 * Repeats are kept and a missing file gives an empty list, so comparing with one reference also
 * shows that no second line carries it.
 */
const referencesIn = (planner: Planner) => [...(planner.read() ?? '').matchAll(/\^tl-\w+/g)].map(([found]) => found)

it('knows a line that was written right before the page was closed, though it was renamed here and the note went on', () => {
  const planner = withNote('words')
  planner.type('words\n- [ ] Cal Ann')
  const { agreement } = planner.pass()
  // Puts back the agreement that the pass returned, as if the page had closed before it could
  // record that the text was written.
  planner.set({ agreement })
  planner.save('words\n- [ ] Cal Ann\nmore')
  planner.type('words\n- [ ] Call Ann')
  planner.pass()
  expect(planner.read()).toBe('words\n- [ ] Call Ann\nmore')
})

it('knows a line that was ticked after the page was closed before it could keep anything of the note', () => {
  const planner = plannerWithVault()
  const missing = { date, text: null, lastModified: planner.now().toISOString() }
  planner.type('- [ ] Milk')
  planner.fold([missing])
  planner.change('Milk', { notes: 'oat' })
  // Without an agreement there is no earlier version of the line to compare with. Its title
  // without tick and date, still "Milk", has to lead to the task.
  planner.set({ agreement: { notes: {} } })
  planner.type('- [x] Milk ✅ 2026-03-10')
  planner.fold([missing])
  // Matching an array also fixes its length, so a second task made of the ticked line would fail
  // here.
  expect(planner.state().unscheduledTasks).toMatchObject([{ completed: true, notes: 'oat' }])
})

it('makes one line of the two forms that a merge has left in the day’s text', () => {
  const planner = withNote('- [ ] Milk\n- [ ] Cal Ann')
  planner.change('Cal Ann', { completed: true })
  planner.pass()
  // A minute exceeds the ten seconds of `restMs`, so what was written no longer counts as a text
  // that an editor may save over.
  planner.wait(60_000)
  const [reference] = referencesIn(planner)
  planner.change('Cal Ann', { title: 'Milk #obsidian' })
  // The task is now called Milk like the second line, while the first has its former title, and
  // both carry its one reference.
  planner.type(`- [x] Cal Ann ${reference}\n\n- [x] Milk ${reference}`)
  planner.pass()
  expect(referencesIn(planner)).toEqual([reference])
})

it('keeps both new titles when one was typed into the text, and the page was closed before anything was agreed', () => {
  const planner = plannerWithVault()
  const missing = { date, text: null, lastModified: planner.now().toISOString() }
  planner.type('- [ ] Cal Ann')
  planner.fold([missing])
  planner.set({ agreement: { notes: {} } })
  planner.change('Cal Ann', { completed: true })
  planner.fold([missing])
  // The folds were told of a missing file, so the reference is taken from the planner's own text
  // of the day.
  const [reference] = /\^tl-\w+/.exec(planner.state().dailyNotes[date]?.text ?? '') ?? []
  planner.set({ agreement: { notes: {} } })
  planner.change('Cal Ann', { title: 'Call Ann #obsidian' })
  planner.type(`- [x] Call Anna ${reference}`)
  planner.fold([missing])
  const [task] = planner.state().unscheduledTasks
  // The title given to the task stands, and the one typed into the text is kept in its notes
  // instead of being dropped.
  expect(`${task?.title} ${task?.notes}`).toMatch(/^Call Ann #obsidian .*"Call Anna"/)
})

it('gives a line the reference that another laptop has made of its new title', () => {
  const [one, other] = [withNote('- [ ] 09:00 Cal Ann'), withNote('- [ ] 09:00 Cal Ann')]
  other.set({ settings: { ...other.state().settings, device: 'other' } })
  one.type('- [ ] 09:00 Call Ann')
  one.pass()
  sendPlans(one, other)
  // The same new time on both sides gives each pass something to write into its own line, before
  // either has seen the other's file.
  for (const planner of [one, other]) planner.change('Call Ann', { startTime: '10:00' })
  one.pass()
  other.pass()
  expect(referencesIn(other)).toEqual(referencesIn(one))
  expect(referencesIn(one)).toHaveLength(1)
})

it('gives a line the reference under which another laptop has already sent its task', () => {
  const [one, other] = [withNote('- [ ] Milk'), withNote('- [x] Milk ✅ 2026-03-10')]
  one.change('Milk', { completed: true, notes: 'oat' })
  one.pass()
  const [ticked] = one.state().unscheduledTasks
  other.set({ unscheduledTasks: [...other.state().unscheduledTasks, ...(ticked ? [ticked] : [])] })
  const [own] = other.state().unscheduledTasks
  other.change('Milk', { completed: false })
  other.pass()
  // Both tasks must have started with different ids, or the equal references below would prove
  // nothing.
  expect(own?.id).not.toBe(ticked?.id)
  expect(referencesIn(other)).toEqual(referencesIn(one))
  expect(other.state().unscheduledTasks).toMatchObject([{ id: ticked?.id, notes: 'oat' }])
})

it('takes no line of another note for the ticked one that stood in its place', () => {
  const planner = withNote('- [ ] Milk')
  planner.change('Milk', { completed: true })
  planner.pass()
  planner.wait(60_000)
  planner.save('- [ ] Post')
  planner.pass()
  expect(planner.state().unscheduledTasks).toMatchObject([{ title: 'Post #obsidian', completed: false }])
})

it('keeps both tasks when a new line takes the id of one that was renamed back', () => {
  const planner = withNote('- [ ] Cal Ann')
  planner.change('Cal Ann', { notes: 'ask for the key' })
  // The first two texts rename the line there and back. The third adds a new line under the name
  // in between, which must not get the notes.
  for (const text of ['- [ ] Call Ann', '- [ ] Cal Ann', '- [ ] Call Ann\n- [ ] Cal Ann']) {
    planner.save(text)
    planner.pass()
  }
  // Sent to itself, a planner has its own retired ids applied to its lists, which would show a
  // task redirected to the wrong successor.
  sendPlans(planner, planner)
  expect(planner.task('Cal Ann')?.notes).toBe('ask for the key')
  expect(planner.task('Call Ann')?.notes).toBe('')
})

it('keeps the notes of a task whose reference stands here, while another laptop knows it by its title', () => {
  const planner = withNote('- [ ] Milk')
  planner.change('Milk', { completed: true, notes: 'oat' })
  planner.pass()
  const [task] = planner.state().unscheduledTasks
  const id = String(task?.obsidianLegacyId)
  // Turns the succession round: the task goes by its legacy id, and the id that belongs to the
  // reference in the file is retired in favour of it.
  planner.set({
    unscheduledTasks: task ? [{ ...task, id, obsidianBlockId: undefined, obsidianLegacyId: undefined }] : [],
    retiredTaskIds: { [String(task?.id)]: { successor: id, retiredAt: planner.now().toISOString() } },
  })
  planner.pass()
  sendPlans(planner, planner)
  expect(planner.state().unscheduledTasks).toMatchObject([{ id: task?.id, notes: 'oat' }])
})

it('keeps the title that a task was given here right before its line was cut in the note, and came back', () => {
  const planner = withNote('- [ ] Cal Ann\n- [ ] Post')
  planner.change('Cal Ann', { title: 'Call Ann #obsidian' })
  for (const text of ['- [ ] Post', '- [ ] Cal Ann\n- [ ] Post']) {
    planner.save(text)
    planner.pass()
  }
  // The line came back in its old words, which give the title. The one given here survives in the
  // notes.
  expect(planner.task('Cal Ann')?.notes).toContain('"Call Ann"')
})

it.each([
  ['ticked there in the day’s text', '- [x] Cal Ann ✅ 2026-03-10', false],
  ['deleted there', '- [ ] Cal Ann', true],
])('has a line once that one laptop renamed, and another one knows under its former title: %s', (_, text, isBinned) => {
  const [one, other] = [withNote('- [ ] Cal Ann'), plannerWithVault()]
  one.change('Cal Ann', { title: 'Call Ann #obsidian' })
  // Taken before the pass, so the other laptop gets the task with its new title while no file has
  // that yet.
  const { unscheduledTasks } = one.state()
  const binned = unscheduledTasks.map(task => ({ ...task, deletedAt: one.now().toISOString() }))
  other.set(isBinned ? { recycleBin: binned } : { unscheduledTasks })
  other.type(text)
  one.pass()
  other.save(one.read())
  other.pass()
  // Anchored at both ends and without the multiline flag, the pattern fails on any second line.
  // The box may be in either state.
  expect(other.read()?.trim()).toMatch(/^- \[.\] Call Ann \S+$/)
})

it('takes no title that the line had before for one that was typed here', () => {
  const [one, other] = [withNote('- [ ] Cal Ann'), plannerWithVault()]
  one.change('Cal Ann', { completed: true })
  one.pass()
  sendPlans(one, other)
  other.type(one.read() ?? '')
  other.save(one.read()?.replace('Cal', 'Call') ?? '')
  // The typed text only repeats the title that the file had before, so "Call Ann" is a plain
  // renaming, and no losing title goes into the notes.
  expect(other.pass().titleConflicts).toEqual([])
  expect(other.task('Call Ann')?.notes).toBe('')
})
