/*
 * Runs the move of project tasks on notes held as plain strings, then applies the operations it
 * returns to those strings. A test can so compare the changed tasks with the text that the vault
 * would end up with. Most cases go through `move`, where a result without changes, additions or
 * removals means that everything was left alone. The last ones ask `planTaskNote` directly which
 * note a task's words would go to.
 */
import { expect, it } from 'vitest'
import type { RecycleBinEntry, Task } from '../../tasks'
import { applyNoteOperation } from '../../vaultText/notes/applyNoteOperation'
import { isAt } from '../waitingList'
import { moveToProjectNotes } from './projectTasks'
import { planTaskNote } from './taskNotes'

const garden = 'Projects/Garden.md'
const day = '2026-03-10'
const now = new Date('2026-03-10T09:00:00Z')

/**
 * Tasks belong to the garden project unless they name another. `files` holds the notes by path, or
 * by date for a day's.
 */
function move(
  tasks: Partial<Task>[],
  files: Record<string, string>,
  deletedObsidianKeys = {},
  recycleBin: RecycleBinEntry[] = [],
) {
  const moved = moveToProjectNotes({
    tasks: tasks.map(task => ({ projectId: 'garden', ...task }) as Task),
    unscheduledTasks: [],
    recycleBin,
    // Any other project has no known note, so its tasks are passed over.
    noteOf: id => (id === 'garden' ? garden : undefined),
    textOf: note => files[note] ?? null,
    linkedNotes: [garden],
    deletedObsidianKeys,
    isVisible: () => true,
    dateFormat: 'tasks',
    now,
  })
  const operations = [...moved.additions, ...moved.removals]
  // Replays on one note the operations meant for it, in order: a day's note is addressed by its
  // date, others by their path without the ending.
  const textOf = (note: string) =>
    operations
      .filter(isAt(note === day ? { date: day } : { name: note.replace('.md', '') }))
      .reduce((text: string | null, operation) => {
        // An operation that yields no text leaves the note as it was.
        const result = applyNoteOperation(text, operation)
        return 'text' in result ? result.text : text
      }, files[note] ?? null)
  // `tasks` has just the changed ones, recycle bin entries included.
  return { ...moved, tasks: [...moved.changed.values()], textOf }
}
const vaultTask = {
  importSource: 'obsidian',
  obsidianBlockId: 'aaaaaaaa',
  obsidianRawTitle: 'Dig',
  title: 'Dig #obsidian',
}

// The last three stay out for different reasons: one is completed, one was imported from
// elsewhere, and one has a project without a note.
it('brings open tasks into the note of their project, each with one line', () => {
  const files = { [garden]: '# Garden\n\n## Tasks\n- [ ] Rake\n\n## Ideas\n', [day]: '- [ ] Dig ^tl-aaaaaaaa\nwords' }
  const { tasks, textOf } = move(
    [
      { id: 'plain', title: 'Buy seeds', date: '2026-03-12', isAllDay: true },
      { ...vaultTask, id: 'obsidian-tl-aaaaaaaa', obsidianFileDate: day },
      { id: 'done', title: 'Done', completed: true },
      { id: 'todoist', title: 'Elsewhere', importSource: 'todoist' },
      { id: 'other', title: 'Other', projectId: 'house' },
    ],
    files,
  )
  // `words` isn't indented deeper than the task's line, so it doesn't count as part of the task
  // and stays behind.
  expect(textOf(day)).toBe('words')
  expect(textOf(garden)).toMatch(
    /## Tasks\n- \[ \] Rake\n- \[ \] .*Buy seeds ⏳ 2026-03-12 \^tl-\w{8}\n- \[ \] Dig \^tl-aaaaaaaa\n\n## Ideas/,
  )
  expect(tasks).toMatchObject([
    { title: 'Buy seeds #obsidian', importSource: 'obsidian', obsidianNotePath: garden },
    { id: 'obsidian-tl-aaaaaaaa', obsidianNotePath: garden, obsidianFileDate: undefined },
  ])
})

it('gives each task a line of its own, on every device the same', () => {
  const idOf = (task: Partial<Task>) => move([task], { [garden]: '' }).tasks[0]?.id
  // The block id is computed from the note's path and the task's id, so neither title nor date may
  // change it.
  expect(idOf({ id: 'a', title: 'Buy seeds' })).toBe(idOf({ id: 'a', title: 'Buy peas', date: day, isAllDay: true }))
  expect(idOf({ id: 'a', title: 'Buy seeds' })).not.toBe(idOf({ id: 'b', title: 'Buy seeds' }))
  // Its line was read here before the other device had told of it.
  const id = String(idOf({ id: 'a', title: 'Buy seeds' }))
  // The last eight characters of the id are its block id. As a task with that id is already in the
  // list, placing the plain one would make a second line, and it is left until the two are joined.
  const line = { ...vaultTask, id, obsidianBlockId: id.slice(-8), obsidianNotePath: garden }
  expect(move([{ id: 'a', title: 'Buy seeds' }, line], { [garden]: `- [ ] Dig ^tl-${id.slice(-8)}` })).toMatchObject({
    ...{ tasks: [], additions: [] },
  })
})

it('counts as no edit, so that one of another device is newer', () => {
  const lastModified = '2026-03-10T08:00:00.000Z'
  const { tasks } = move([{ id: 'a', title: 'Buy seeds', lastModified }], { [garden]: '' })
  // The stamp is one millisecond after the former one, not the 09:00 of `now`. An edit made
  // elsewhere at 08:30 would still win.
  expect(tasks).toMatchObject([{ lastModified: '2026-03-10T08:00:00.001Z' }])
})

it('leaves a title alone that a line would say otherwise', () => {
  const files = { [garden]: '## Tasks\n' }
  // The line is read back before it is accepted. Here the date would be taken out of the title, so
  // the two states differ and nothing is written.
  expect(move([{ id: 'a', title: 'Taxes 📅 2026-03-12' }], files).additions).toEqual([])
})

it('tells a title that begins like a time from a time', () => {
  const files = { [garden]: '## Tasks\n' }
  const train = move([{ id: 'a', title: '10:00 train' }], files)
  // Unescaped, the start of the title would be read as the task's time. The backslash stays in the
  // raw title but not in the one shown.
  expect(train.textOf(garden)).toContain('- [ ] 10\\:00 train ^tl-')
  expect(train.tasks).toMatchObject([{ title: '10:00 train #obsidian', obsidianRawTitle: '10\\:00 train' }])
  // 09:30 and 30 minutes give `09:30-10:00` in front, so the title's own time needs no escape.
  const timed = { id: 'a', title: '10:00 train', date: day, startTime: '09:30', duration: 30 }
  expect(move([timed], files).textOf(garden)).toContain('- [ ] 09:30-10:00 10:00 train ⏳ 2026-03-10 ^tl-')
})

it.each([
  ['a line without a reference', '- [ ] Dig', {}],
  ['a line with more below it', '- [ ] Dig ^tl-aaaaaaaa\n  - with the spade', {}],
  ['a project’s note that nobody has told of', '- [ ] Dig ^tl-aaaaaaaa', { projectId: 'house' }],
])('leaves %s where it is', (_, text, changes) => {
  // In the first two cases the line can't be taken out cleanly: it isn't found by its reference,
  // or deeper lines would lose their parent. In the third, `changes` overrides the project.
  const task = { ...vaultTask, id: 'obsidian-tl-aaaaaaaa', obsidianFileDate: day, ...changes }
  expect(move([task], { [garden]: '', [day]: text })).toMatchObject({ additions: [], removals: [] })
})

it('gives a task out of the recycle bin its line back, but none that was just deleted', () => {
  const id = 'obsidian-tl-aaaaaaaa'
  const task = { ...vaultTask, id, obsidianNotePath: garden, lastModified: '2026-03-10T08:00:00.000Z' }
  const files = { [garden]: '## Tasks\n' }
  // Edited at 08:00, after the deletion at 07:00, the task is newer and its line is added again. A
  // deletion at 08:30 is newer than the task.
  expect(move([task], files, { [id]: '2026-03-10T07:00:00.000Z' }).textOf(garden)).toContain('- [ ] Dig ^tl-aaaaaaaa')
  expect(move([task], files, { [id]: '2026-03-10T08:30:00.000Z' }).additions).toEqual([])
  // With no deletion on record, the comparison falls back to a character that sorts after every
  // instant, so a line merely absent is not written anew.
  expect(move([task], files).additions).toEqual([])
})

it('takes out a line with its task when the planner has written it', () => {
  const before = { id: 'plain', title: 'Buy seeds' }
  const placed = move([before], { [garden]: '' })
  const note = placed.textOf(garden) ?? ''
  // Made from a real placement, so that it carries `obsidianPlaced` and the reference by which its
  // line is found.
  const entry = { ...placed.tasks[0], _deletedFrom: 'inbox' } as RecycleBinEntry
  const { textOf, tasks } = move([], { [garden]: note }, {}, [entry])
  expect(textOf(garden)).not.toContain('seeds')
  expect(tasks).toMatchObject([{ title: 'Buy seeds', _deletedFrom: 'inbox' }])
  expect(tasks[0]).not.toHaveProperty('importSource')
  // Its own lines would be left behind.
  const below = move([], { [garden]: note.replace(/(seeds.*)/, '$1\n  - and peas') }, {}, [entry])
  // The line stays, and clearing `obsidianPlaced` keeps later runs from trying to remove it.
  expect(below).toMatchObject({ removals: [], tasks: [{ importSource: 'obsidian', obsidianPlaced: undefined }] })
  const { obsidianPlaced: _, ...written } = entry
  expect(move([], { [garden]: note }, {}, [written as RecycleBinEntry]).removals).toEqual([])
})

it('leaves a line whose task comes back with it, and one that another task has copied', () => {
  const id = 'obsidian-tl-aaaaaaaa'
  const files = { [garden]: '- [ ] Dig ^tl-aaaaaaaa', [day]: '- [ ] Dig ^tl-aaaaaaaa' }
  const task = { ...vaultTask, id, obsidianNotePath: garden }
  const deletedAt = '2026-03-10T08:00:00.000Z'
  const entry = { ...task, obsidianPlaced: true, deletedAt, _deletedFrom: 'inbox' } as RecycleBinEntry
  // A deletion recorded at the very moment the entry was binned means that the line went too. One
  // from the day before says nothing about this entry.
  expect(move([], files, { [id]: deletedAt }, [entry])).toMatchObject({ tasks: [], removals: [] })
  expect(move([], files, { [id]: '2026-03-09T08:00:00.000Z' }, [entry]).removals).toHaveLength(1)

  // Its own id differs, but its block id leads to the id of `task`. Moving it would give two tasks
  // one id.
  const copy = { ...vaultTask, id: 'obsidian-2026-03-10-2vu', obsidianFileDate: day }
  expect(move([task, copy], files)).toMatchObject({ tasks: [], additions: [], removals: [] })
})

it('moves what is written about a task into a note beside the project’s, and links to it', () => {
  const task = { ...vaultTask, id: 'obsidian-tl-aaaaaaaa', obsidianNotePath: garden, notes: 'with the spade' }
  const { tasks, additions, sent } = move([task], { [garden]: '- [ ] Dig ^tl-aaaaaaaa' })
  // The task already stands in its project's note, so only its words move. They are emptied from
  // the task as the write is issued, and `sent` keeps them for the record.
  expect(additions).toMatchObject([{ type: 'wiki_note_write', noteName: 'Projects/Dig', content: 'with the spade' }])
  expect(tasks).toMatchObject([
    { title: 'Dig [[Projects/Dig]] #obsidian', notes: '', obsidianNoteTarget: 'Projects/Dig' },
  ])
  expect(sent).toEqual([{ id: task.id, target: 'Projects/Dig', body: 'with the spade' }])
})

// A taken name gets a number, while a linked note with the task's own name is appended to. Without
// a plan, the words stay in the task.
it.each([
  ['a name that another title links to', 'Dig #obsidian', ['Dig'], { kind: 'create', target: 'Projects/Dig 2' }],
  ['its own numbered note', 'Dig [[Projects/Dig 3]]', [], { kind: 'append', target: 'Projects/Dig 3' }],
  ['a note of that name elsewhere', 'Dig [[Other/Dig]]', [], null],
  ['a title without words', '#garden', [], null],
])('plans with %s', (_, title, reserved, plan) => {
  const found = planTaskNote({ id: 1, title, notes: 'words' } as Task, garden, () => reserved)
  if (plan) expect(found).toMatchObject(plan)
  else expect(found).toBeNull()
})

it('puts a link back that the vault has never shown, and none that was taken out', () => {
  const task = { id: 1, title: 'Dig #obsidian', obsidianNoteTarget: 'Projects/Dig' } as unknown as Task
  expect(planTaskNote(task, garden, () => [])).toMatchObject({
    kind: 'reassert',
    title: 'Dig [[Projects/Dig]] #obsidian',
  })
  // Once the link has been seen in the vault, its absence from the title means that somebody
  // removed it.
  expect(planTaskNote({ ...task, obsidianNoteLinkSeen: true }, garden, () => [])).toBeNull()
})
