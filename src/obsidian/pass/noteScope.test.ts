// @vitest-environment happy-dom
import { expect, it } from 'vitest'
import type { RecycleBinEntry, Task } from '../../tasks'
import type { Observation } from '../../vaultText/rows/bridgeRows'
import { createEditedTexts, observedNotes, scanOf } from '../bridge/observations'
import type { ReadNote } from './passTypes'
import { date, plannerWithVault } from './planner.fixture'

/**
 * Notes that are no daily ones go by their path wherever those have their date.
 */
const garden = 'Projects/Garden.md'

/** A planner whose project "Garden" has this note. */
function withNote(text: string) {
  // The first planner is made only to get its default settings, which the second one extends.
  const settings = plannerWithVault().state().settings
  const planner = plannerWithVault({
    settings: {
      ...settings,
      // Garden is named by a link and House by its bare name, of which `projectOf` can read only
      // the latter back.
      projectReference: id => (id === 'garden' ? '[[Projects/Garden]]' : id === 'house' ? 'House' : null),
      projectOf: reference => (reference === 'House' ? 'house' : null),
      scope: {
        dateFormat: 'tasks',
        completedSince: '2026-02-08',
        // A daily note gets undefined, so the scope gives its lines no project.
        projectOfNote: path => (path.startsWith('Projects/') ? 'garden' : undefined),
      },
    },
  })
  planner.save(text, garden)
  planner.pass()
  return planner
}
/**
 * References are stripped so that expected texts needn't spell out ids that are made by the
 * planner.
 */
const bare = (text: string | null) => text?.replace(/ \^tl-\w{8}/g, '')

it('takes in the open tasks of a note and what was done lately, and writes into their lines', () => {
  const planner = withNote(
    '- [ ] Dig\n- [ ] 09:00 Sow ⏳ 2026-03-12\n- [x] Rake ✅ 2026-03-01\n- [x] Plan ✅ 2025-11-01',
  )
  expect(planner.state().tasks).toMatchObject([{ title: 'Sow #obsidian', date: '2026-03-12', startTime: '09:00' }])
  expect(planner.task('Dig')).toMatchObject({ projectId: 'garden', obsidianNotePath: garden })
  expect(planner.task('Rake ✅ 2026-03-01') ?? planner.task('Rake')).toMatchObject({ completed: true })
  // These are Dig and Rake, as Sow has a date. Plan was done on 2025-11-01, before the scope's
  // 2026-02-08, and has no reference, so `isTakenIn` refuses it.
  expect(planner.state().unscheduledTasks).toHaveLength(2)
  // The text of a project's note must not be kept as if it were a day's.
  expect(planner.state().dailyNotes).toEqual({})

  planner.change('Dig', { date: '2026-03-11', startTime: '10:00', duration: 30 })
  planner.change('Sow', { completed: true, title: 'Sow peas #obsidian' })
  planner.pass()
  // The time goes before the title and the date after it: 30 minutes from 10:00 give 10:00-10:30.
  // Plan, which has no task, stays as it was.
  expect(bare(planner.read(garden))).toBe(
    '- [ ] 10:00-10:30 Dig ⏳ 2026-03-11\n- [x] 09:00 Sow peas ⏳ 2026-03-12\n- [x] Rake ✅ 2026-03-01\n- [x] Plan ✅ 2025-11-01',
  )
  // A pass over its own result has to find nothing to write, or the file would change again and
  // again.
  expect(planner.pass().writes).toEqual([])
  planner.change('Dig', { projectId: 'house' })
  planner.pass()
  // The project is named only now that it differs from the note's own, for which `settingsIn`
  // gives no reference.
  expect(bare(planner.read(garden))).toContain('Dig ⏳ 2026-03-11 [project:: House]')
  expect(planner.pass().writes).toEqual([])
  planner.change('Dig', { projectId: undefined })
  planner.pass()
  expect(planner.read(garden)).not.toContain('House')
  // A task whose project was removed must not fall back to garden, though its line still stands in
  // that project's note.
  expect(planner.task('Dig')?.projectId).toBeUndefined()
})

it('brings no task back that was deleted for good before the planner could take its own line out', () => {
  const planner = withNote('- [ ] Dig ^tl-aaaaaaaa')
  const id = 'obsidian-tl-aaaaaaaa'
  const at = '2026-03-10T09:00:00.000Z'
  planner.set({ unscheduledTasks: [], deletedTaskIds: { [id]: at } })
  // An id that was retired in favour of the line's own is what keeps the deletion in force here.
  planner.set({ retiredTaskIds: { own: { successor: id, retiredAt: at } } })
  planner.pass()
  expect(planner.task('Dig')).toBeUndefined()
  // With that entry gone, the same line becomes a task again, although its id is still among the
  // deleted ones.
  planner.set({ retiredTaskIds: {} })
  planner.pass()
  expect(planner.task('Dig')).toBeDefined()
})

it.each([
  ['House', 'House', /\[project:: House\]/],
  ['House [2026]', null, /^- \[ \] Paint \^tl-aaaaaaaa$/],
])('names the project %s of a task once, if it can be read again', (name, readable, line) => {
  const { settings } = plannerWithVault().state()
  // In the second case `readable` is null, which equals no string, so the name can't be read back
  // and must stay out of the line.
  const projectOf = (reference: string) => (reference === readable ? 'house' : null)
  const planner = plannerWithVault({
    settings: { ...settings, projectReference: id => (id ? name : null), projectOf },
  })
  planner.save('- [ ] Paint ^tl-aaaaaaaa')
  planner.pass()
  planner.change('Paint', { projectId: 'house' })
  planner.pass()
  const text = planner.read()
  expect(text).toMatch(line)
  for (const _ of [1, 2]) expect(planner.pass().writes).toEqual([])
  expect(planner.read()).toBe(text)
})

it('keeps the tasks of a note that a look through the daily notes doesn’t find', () => {
  const planner = withNote('- [ ] Dig')
  planner.save('words')
  planner.pass()
  planner.wait(2 * 60 * 60_000)
  // Two hours on, this look brings no text and lists the day's note alone. The garden note, which
  // it doesn't name, must not be taken for gone.
  planner.fold([], [date])
  expect(planner.task('Dig')).toBeDefined()
})

it('gives the tasks of a note that leaves the scope away, and takes them back with their words', () => {
  const planner = withNote('- [ ] Dig ^tl-aaaaaaaa\n- [ ] Sow ^tl-bbbbbbbb')
  planner.change('Dig', { notes: 'with the new spade' })
  // `observed` equals the text, which marks the note as told by the plugin and not read from the
  // file.
  const told = (text: string | null, changes: Partial<ReadNote> = {}): ReadNote => ({
    ...{ date: garden, text, observed: text, lastModified: '2026-03-10T09:00:01.000Z' },
    ...changes,
  })
  planner.fold([told(null, { isWithdrawn: true })])
  expect(planner.state().unscheduledTasks).toEqual([])
  // Only Dig is in the bin, as it has notes that its line doesn't tell. Sow goes without an entry
  // and is made anew from its line below.
  expect(planner.state().recycleBin).toMatchObject([{ notes: 'with the new spade' }])
  planner.wait(60_000)
  planner.fold([told('- [ ] Dig ^tl-aaaaaaaa\n- [ ] Sow ^tl-bbbbbbbb')])
  expect(planner.state().recycleBin).toEqual([])
  expect(planner.task('Dig')).toMatchObject({ notes: 'with the new spade' })
  expect(planner.task('Sow')).toBeDefined()
})

it.each([['at once'], ['one after the other']])('knows the tasks of a note under its new name, told %s', how => {
  const text = '- [ ] Dig ^tl-aaaaaaaa\n- [ ] Sow ^tl-bbbbbbbb'
  const planner = withNote(text)
  planner.change('Dig', { notes: 'with the new spade', color: 'bg-red-500' })
  planner.pass()
  // The first of the two is the old path without a text, the second the new path with all of it.
  const [gone, come] = [null, text].map((content, index) => ({
    ...{ date: index ? 'Projects/Yard.md' : garden, text: content, observed: content },
    lastModified: '2026-03-10T09:00:01.000Z',
  }))
  // One after the other, the new note comes before the old one goes, so for a while both paths
  // hold the same references.
  if (how === 'at once') planner.fold([gone as ReadNote, come as ReadNote])
  else for (const note of [come, gone]) planner.fold([note as ReadNote])
  expect(planner.state().unscheduledTasks).toHaveLength(2)
  expect(planner.task('Dig')).toMatchObject({
    ...{ id: 'obsidian-tl-aaaaaaaa', notes: 'with the new spade', color: 'bg-red-500' },
    obsidianNotePath: 'Projects/Yard.md',
  })
  expect(planner.state().recycleBin).toEqual([])
})

it('knows a task again that stayed while the vault was disconnected', () => {
  const planner = withNote('words')
  // The id is the reference of the line with "obsidian-" before it, the one thing that ties this
  // task to the vault, as it has no import source.
  const stayed = { id: 'obsidian-tl-aaaaaaaa', title: 'Dig', notes: 'with the new spade', completed: false }
  planner.set({ unscheduledTasks: [stayed as Task] })
  planner.save('- [x] Dig ^tl-aaaaaaaa', garden)
  planner.pass()
  expect(planner.state().unscheduledTasks).toMatchObject([
    { ...stayed, completed: true, importSource: 'obsidian', obsidianNotePath: garden },
  ])
})

it('gives a deleted task back whose line was changed before the planner could take it out', () => {
  const planner = withNote('words')
  const entry = { id: 'obsidian-tl-aaaaaaaa', title: 'Dig', notes: 'with the new spade', _deletedFrom: 'inbox' }
  planner.set({ recycleBin: [entry as RecycleBinEntry] })
  planner.save('- [ ] Dig deeper ^tl-aaaaaaaa', garden)
  planner.pass()
  expect(planner.state().recycleBin).toEqual([])
  // The entry has no import source either, so `matchTasks` applies the line to it: the title comes
  // from the line, the id and the notes from the bin.
  expect(planner.task('Dig deeper')).toMatchObject({ id: entry.id, notes: 'with the new spade' })
  expect(planner.read(garden)).toBe('- [ ] Dig deeper ^tl-aaaaaaaa')
})

it('keeps a task that the planner had brought into a note when that goes', () => {
  const planner = withNote('- [ ] Dig ^tl-aaaaaaaa\n- [ ] Sow ^tl-bbbbbbbb')
  planner.change('Dig', { obsidianMoved: true })
  const gone = { date: garden, text: null, observed: null, isWithdrawn: true }
  planner.fold([{ ...gone, lastModified: '2026-03-10T09:00:01.000Z' }])
  expect(planner.state().unscheduledTasks).toEqual([])
  // Dig has no notes here, so it is the mark of having been moved in that earns it an entry, while
  // Sow gets none.
  expect(planner.state().recycleBin).toMatchObject([{ title: 'Dig #obsidian' }])
})

it('leaves a task to its project’s note when its line is copied into a day', () => {
  const planner = withNote('- [ ] Dig ^tl-aaaaaaaa')
  planner.change('Dig', { notes: 'with the new spade' })
  // Without a path, the text goes into the day's note, so the same reference now stands in two
  // notes.
  planner.save('- [ ] Dig ^tl-aaaaaaaa')
  planner.pass()
  const { tasks, unscheduledTasks } = planner.state()
  // Sorts the task with notes to the front, so that `own` is the original whichever list it is in.
  const [own, ...copies] = [...tasks, ...unscheduledTasks].sort((one, other) => (one.notes ? -1 : other.notes ? 1 : 0))
  expect(own).toMatchObject({ id: 'obsidian-tl-aaaaaaaa', obsidianNotePath: garden })
  expect(copies).toMatchObject([{ obsidianFileDate: date }])
})

it('believes the plugin soon when a note with many tasks has gone', () => {
  const lines = Array.from({ length: 12 }, (_, index) => `- [ ] Task ${index}`)
  const planner = plannerWithVault()
  planner.save(lines.join('\n'))
  planner.pass()
  const look = (news: [string, Observation][] = []) => {
    // Read afresh at each look, since the fold before may have left another agreement.
    const { agreement } = planner.state()
    const told = { edited: [], sent: [], waiting: [], editedText: createEditedTexts(), now: planner.now() }
    const notes = observedNotes({ agreement, news: new Map(news), ...told })
    // The added day keeps the look from being empty, whatever `scanOf` yields.
    planner.fold(notes, [...scanOf(agreement, notes), '2026-03-09'])
    return planner.state().unscheduledTasks.length
  }
  const observedAt = '2026-03-10T09:30:00.000Z'
  const gone: Observation = { kind: 'observation', path: `${date}.md`, content: null, deleted: true, observedAt }
  // The deletion is told just once, and the later looks bring no news. All 12 tasks stay at first
  // and after one minute, and go after two.
  expect(look([[date, gone]])).toBe(12)
  planner.wait(60_000)
  expect(look()).toBe(12)
  planner.wait(60_000)
  expect(look()).toBe(0)
})
