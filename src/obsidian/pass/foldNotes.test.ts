// @vitest-environment happy-dom
import { expect, it } from 'vitest'
import type { RecurringTask, Task } from '../../tasks'
import { computeBlockId, legacyTaskId } from '../../vaultText/grammar/vaultTaskIds'
import { date, plannerWithVault, withNote } from './planner.fixture'

const hour = 60 * 60_000
const nextDay = '2026-03-11'

it('makes tasks of lines, and changes nothing without news', () => {
  // The indented checkbox becomes a task of its own. It has a deadline but no time, so it stands
  // among the unscheduled ones.
  const planner = withNote('# Day\n- [ ] 14:00 Dentist\n  - [x] Milk 📅 2026-03-12\nwords')
  expect(planner.task('Dentist')).toMatchObject({ date, startTime: '14:00', completed: false })
  expect(planner.state().unscheduledTasks).toMatchObject([{ title: 'Milk #obsidian', deadline: '2026-03-12' }])
  const { tasks, unscheduledTasks, recycleBin, dailyNotes, agreement } = planner.state()
  const result = planner.pass()
  expect(result.writes).toEqual([])
  const before = [tasks, unscheduledTasks, recycleBin, dailyNotes, agreement]
  const after = [result.tasks, result.unscheduledTasks, result.recycleBin, result.dailyNotes, result.agreement]
  // Compared by identity, not by content: a pass without news has to hand back the very objects it
  // was given, so that nobody takes equal copies for a change.
  expect(after.every((value, index) => value === before[index])).toBe(true)
})

it('writes two ticks, a new time and a new title each into its own line, once', () => {
  const planner = withNote('- [ ] 9:00pm Tea\n- [ ] Milk\n- [ ] 14:00 Dentist\n- [ ] Cal Ann')
  planner.change('Tea', { completed: true })
  planner.change('Milk', { completed: true })
  planner.change('Dentist', { startTime: '15:00' })
  planner.change('Cal Ann', { title: 'Call Ann #obsidian' })
  planner.pass()
  // Tea keeps its `9:00pm` as it was written, since just its tick changed. Dentist has a new time
  // and gets it as a range with its end, 15:00-15:30. The references are cut down to `^`, as their
  // letters don't matter here.
  expect(planner.read()?.replace(/\^tl-\w{8}/g, '^')).toBe(
    '- [x] 9:00pm Tea ^\n- [x] Milk ^\n- [ ] 15:00-15:30 Dentist ^\n- [ ] Call Ann ^',
  )
  // Right after the tick has given the line a reference.
  planner.change('Milk', { title: 'Oat milk #obsidian' })
  expect(planner.pass().writes).toHaveLength(1)
  expect(planner.read()).toContain('- [x] Oat milk ^')
  expect(planner.pass().writes).toEqual([])
})

it('keeps a title that begins like a time or a date, written here or there', () => {
  const planner = withNote('- [ ] Train\n- [ ] Report\n- [ ] 10\\:30 club')
  planner.change('Train', { title: '10:00-11:00 train, tickets #obsidian' })
  planner.change('Report', { title: '2026-04-01 report #obsidian' })
  planner.pass()
  // Without the backslash, the next reading would take `10:00-11:00` for the task's time and
  // `2026-04-01` for its date, and the title would lose them.
  expect(planner.read()?.replace(/ \^tl-\w{8}/g, '')).toBe(
    '- [ ] 10\\:00-11:00 train, tickets\n- [ ] 2026\\-04-01 report\n- [ ] 10\\:30 club',
  )
  // An editor saves the note, and the planner gives the day's task another one.
  planner.save(`${planner.read()}\nwords`)
  // The task's title has no backslash but the line has one. A tick makes both be compared again,
  // and that difference must not pass for a rename, which would leave a conflict and a remark in
  // the notes.
  planner.change('10:00-11:00 train, tickets', { completed: true })
  expect(planner.pass().titleConflicts).toEqual([])
  expect(planner.state().unscheduledTasks).toMatchObject([
    { title: '10:00-11:00 train, tickets #obsidian', obsidianRawTitle: '10\\:00-11:00 train, tickets', notes: '' },
    { title: '2026-04-01 report #obsidian', notes: '' },
    { title: '10:30 club #obsidian' },
  ])
  expect(planner.pass().writes).toEqual([])
})

it('takes a line between fences for no task, and lets one go that is put there', () => {
  const planner = withNote('```\n- [ ] Example\n```\n- [ ] Milk\n- [ ] Eggs')
  expect(planner.state().unscheduledTasks.map(({ title }) => title)).toEqual(['Milk #obsidian', 'Eggs #obsidian'])
  // The closing fence moves below Milk, so its line is still in the file but is now part of the
  // code. Its task goes, and the tick for Eggs has to find the right line below the fence.
  planner.save('```\n- [ ] Example\n- [ ] Milk\n```\n- [ ] Eggs')
  planner.change('Eggs', { completed: true })
  planner.pass()
  expect(planner.state().unscheduledTasks.map(({ title }) => title)).toEqual(['Eggs #obsidian'])
  expect(planner.read()).toMatch(/^```\n- \[ \] Example\n- \[ \] Milk\n```\n- \[x\] Eggs \^tl-\w{8}$/)
})

it('takes the time out of the line of a task that has lost its day, but not its hour', () => {
  const planner = withNote('- [ ] 14:00 Dentist')
  const [task] = planner.state().tasks
  // The task changes lists and loses its date, but `startTime` still says 14:00. That hour must
  // not stay in the line, or the next pass would read a scheduled task out of it beside the
  // unscheduled one.
  planner.set({ tasks: [], unscheduledTasks: task ? [{ ...task, date: null }] : [] })
  planner.pass()
  expect(planner.read()).toMatch(/^- \[ \] Dentist/)
  expect(planner.pass().writes).toEqual([])
  expect(planner.state().unscheduledTasks).toHaveLength(1)
})

it('takes a time from the note, but keeps one that was changed here, too', () => {
  const planner = withNote('- [ ] 09:00 Gym\n- [ ] 10:00 Post')
  planner.change('Post', { startTime: '12:00' })
  // Gym changed in the note alone, so its 08:00 is taken. Post changed on both sides, from 10:00
  // to 12:00 here and to 11:00 there, and the planner's time wins and is written over the other.
  planner.save('- [ ] 08:00 Gym\n- [ ] 11:00 Post')
  planner.pass()
  expect([planner.task('Gym')?.startTime, planner.task('Post')?.startTime]).toEqual(['08:00', '12:00'])
  expect(planner.read()).toMatch(/^- \[ \] 08:00 Gym\n- \[ \] 12:00-12:30 Post/)
})

it('reopens a task whose line was unticked after the tick had arrived, and not before', () => {
  const planner = withNote('- [ ] Milk')
  planner.change('Milk', { completed: true })
  // The note changes, but the tick was never written.
  planner.save('- [ ] Milk\nwords')
  planner.pass()
  expect(planner.task('Milk')?.completed).toBe(true)
  // This pass meets the note with the tick in it. From then on an empty box is somebody's doing,
  // and it takes the task out of the archive as well.
  planner.pass()
  planner.change('Milk', { archived: true })
  planner.save(planner.read()?.replace('[x]', '[ ]') ?? '')
  planner.pass()
  expect(planner.task('Milk')).toMatchObject({ completed: false, archived: false })
})

it.each([
  ['a mended typing error', '- [ ] Call Ann'],
  ['the day that a plugin adds to a tick', '- [x] Cal Ann ✅ 2026-03-10'],
])('knows a line after %s', (_, line) => {
  // Either new line gives the task another id. Notes and color live in the planner alone, so they
  // are lost unless the old task is recognised in the new line.
  const planner = withNote('- [ ] Cal Ann\n- [ ] Milk')
  const before = planner.task('Cal Ann')
  planner.change('Cal Ann', { notes: 'ask for the key', color: 'bg-red-500' })
  planner.save(`${line}\n- [ ] Milk`)
  const { retirements } = planner.pass()
  // Looked up by its notes, because the title differs between the two cases.
  const after = planner.state().unscheduledTasks.find(({ notes }) => notes)
  expect(after).toMatchObject({ notes: 'ask for the key', color: 'bg-red-500' })
  expect(planner.state().unscheduledTasks).toHaveLength(2)
  // The retirement leads from the old id to the new one, so that whatever still names the old id
  // can follow.
  expect(retirements).toMatchObject([{ id: before?.id, successor: after?.id }])
})

it('knows a line that was moved into another note', () => {
  const planner = withNote('- [ ] Milk\n- [ ] Post')
  planner.change('Milk', { notes: 'oat' })
  planner.save('- [ ] Post')
  planner.save('- [ ] Milk', nextDay)
  // Both notes are read in one pass, so the line that went and the line that came can be matched.
  // Taken singly, this would be a deletion and a new task without its notes, and the bin would not
  // stay empty.
  planner.pass()
  expect(planner.task('Milk')).toMatchObject({ notes: 'oat', obsidianFileDate: nextDay })
  expect(planner.state().recycleBin).toEqual([])
})

it.each([
  ['an earlier', '2026-03-09'],
  ['a later', nextDay],
])('leaves a task with its line when that is copied into %s day’s note', (_, day) => {
  const planner = withNote('- [ ] 14:00 Dentist')
  planner.change('Dentist', { completed: true, notes: 'ask for the bill' })
  planner.pass()
  const [task] = planner.state().tasks
  const line = String(planner.read())
  // The copy bears the same reference as the original, so the reference alone can't tell which
  // line belongs to the task.
  planner.save(`What I did:\n${line}`, day)
  planner.pass()
  expect([planner.read(), planner.read(day)]).toEqual([line, `What I did:\n${line}`])
  const copies = planner.state().tasks.filter(other => other !== task)
  // The original has to remain the same object, while the copy is a task of its own with its own
  // day and without the notes.
  expect([planner.state().tasks.includes(task as never), copies]).toMatchObject([true, [{ date: day, notes: '' }]])

  // Each is ticked by itself.
  planner.set({ tasks: planner.state().tasks.map(other => (other === task ? other : { ...other, completed: false })) })
  planner.pass()
  expect([planner.read(), planner.read(day)]).toEqual([line, expect.stringContaining('- [ ] 14:00 Dentist')])
  // A change in the original's line has to reach the task with the original id and leave the copy
  // alone.
  planner.save(planner.read()?.replace('14:00', '15:00') ?? '')
  planner.pass()
  expect(
    planner
      .state()
      .tasks.map(({ id, startTime }) => (id === task?.id ? startTime : 'copy'))
      .sort(),
  ).toEqual(['15:00', 'copy'])
})

it('joins a note that it meets for the first time with what was typed over its former text elsewhere', () => {
  const planner = plannerWithVault()
  const lastModified = planner.now().toISOString()
  // `typedOver` is the text that both sides started from. Against it, the file has added a tick
  // and the planner a new title and a second line, so all three changes can be joined though this
  // planner never saw the note before.
  const typed = { text: '- [ ] Call Ann\nask for the key', lastModified, typedOver: '- [ ] Cal Ann' }
  planner.set({ dailyNotes: { [date]: typed } })
  planner.save('- [x] Cal Ann')
  planner.pass()
  expect(planner.read()).toMatch(/^- \[x\] Call Ann.*\nask for the key$/)
})

it.each([false, true])(
  'takes no template for words that were typed before the note was known (read before: %s)',
  isKnown => {
    const planner = plannerWithVault()
    const { settings } = planner.state()
    planner.set({ settings: { ...settings, templateOf: day => `## ${day}\n## Tasks\n` } })
    planner.save('Went swimming')
    if (isKnown) planner.pass()
    // Of a note that only the vault holds, the planner may keep no text.
    planner.set({ dailyNotes: {} })
    // The typed text begins with the lines of the day's template. Since the file has words of its
    // own, the template's headings are left out and just Rain is added below them.
    planner.type(`## ${date}\nRain\n## Tasks\n`)
    planner.pass()
    expect(planner.read()).toBe('Went swimming\n\nRain')
    planner.type(`## ${nextDay}\nSun\n## Tasks\n`, nextDay)
    // This day has no file, so there is nothing to join with, and the text is written whole,
    // headings included.
    planner.fold([{ date: nextDay, text: null, lastModified: '' }])
    planner.pass()
    expect(planner.read(nextDay)).toBe(`## ${nextDay}\nSun\n## Tasks\n`)
  },
)

it('writes words again that are missing in a note right after they were written', () => {
  const planner = plannerWithVault()
  planner.save('')
  planner.type('Milk\nBread\nmine')
  planner.pass()
  // The editor's text has a new line but lacks `mine`, which the pass has just written. That is
  // taken for a text from before the write, not for a deletion. The lines are sorted, since their
  // order is left open.
  planner.save('theirs\nMilk\nBread')
  planner.pass()
  expect(planner.read()?.split(/\n+/).sort()).toEqual(['Bread', 'Milk', 'mine', 'theirs'])
})

it('takes no line of a note that came from elsewhere right after a write for the one that stood in its place', () => {
  const planner = withNote('- [ ] Milk')
  planner.change('Milk', { completed: true, notes: 'oat' })
  planner.pass()
  // Post is now the note's one task line, as Milk was before. If place alone counted, Post would
  // inherit the tick and the notes, and Milk would not reach the bin.
  planner.save('Water\n- [ ] Post')
  planner.pass()
  expect(planner.state().recycleBin).toMatchObject([{ title: 'Milk #obsidian', notes: 'oat' }])
  expect(planner.task('Post')).toMatchObject({ completed: false, notes: '' })
})

it.each([null, 'tasks', 'dataview'] as const)(
  'leaves the day on which it was done in a line that stays ticked, whatever is set: %s',
  completionFormat => {
    const planner = plannerWithVault()
    planner.set({ settings: { ...planner.state().settings, completionFormat } })
    // Three ways to note the day, among them one with a reference and one with a scheduled date
    // before the mark. None may be rewritten in the format that is set.
    const done = ['Run ✅ 2026-02-16', 'Swim [completed:: 2026-02-16] ^tl-abcdefgh', 'Row ⏳ 2026-03-01 ✅ 2026-02-16']
    planner.save(done.map(line => `- [x] ${line}`).join('\n'))
    planner.pass()
    planner.change('Run', { title: 'Jog #obsidian' })
    planner.change('Swim', { title: 'Dive #obsidian' })
    // Moves the scheduled date by a day; the day of completion behind it has to stay.
    planner.change('Row', { date: '2026-03-02' })
    planner.pass()
    expect(planner.read()?.replace(/ \^tl-\w{8}/g, '')).toBe(
      '- [x] Jog ✅ 2026-02-16\n- [x] Dive [completed:: 2026-02-16]\n- [x] Row ⏳ 2026-03-02 ✅ 2026-02-16',
    )
    planner.change('Jog', { completed: false })
    planner.pass()
    // Unticking is what takes the mark away: the reference follows the title directly.
    expect(planner.read()).toMatch(/^- \[ \] Jog \^tl/)
  },
)

it('keeps lines with the same title apart', () => {
  const planner = withNote('- [ ] 09:00 Gym\n- [ ] 21:00 Gym')
  const [morning, evening] = planner.state().tasks
  expect(morning?.id).not.toBe(evening?.id)
  // Picked by identity, because the title fits both tasks. The evening is ticked first, so its
  // line gets a reference before the one above it does.
  planner.set({ tasks: planner.state().tasks.map(task => (task === evening ? { ...task, completed: true } : task)) })
  planner.pass()
  planner.set({ tasks: planner.state().tasks.map(task => ({ ...task, completed: true })) })
  planner.pass()
  const references = [...(planner.read() ?? '').matchAll(/- \[x\] (09|21):00 Gym \^tl-(\w+)/g)]
  expect(references.map(([, time]) => time)).toEqual(['09', '21'])
  // Two different references prove that neither tick was written to the other's line.
  expect(new Set(references.map(([, , reference]) => reference)).size).toBe(2)
})

it('keeps the words of a task whose line was cut, and gives them back with it', () => {
  const planner = withNote('- [ ] Milk\n- [ ] Post')
  planner.change('Milk', { notes: 'oat' })
  planner.save('words')
  planner.pass()
  expect(planner.state().unscheduledTasks).toEqual([])
  expect(planner.state().recycleBin).toMatchObject([{ title: 'Milk #obsidian', notes: 'oat' }])
  planner.save('words\n- [ ] Milk')
  // The line itself went and came back, so the notes return with it and nothing is reported.
  // `restored` speaks of tasks that were deleted in the planner while their line stood.
  expect(planner.pass().restored).toEqual([])
  expect(planner.task('Milk')?.notes).toBe('oat')
  expect(planner.state().recycleBin).toEqual([])
})

it('leaves away what went in another vault, while the note here still has the line', () => {
  const planner = withNote('- [ ] Milk')
  const id = String(planner.task('Milk')?.id)
  // The task is missing here and its id is marked as deleted, as after a sync. The line that still
  // stands in the note must not make it anew.
  planner.set({ unscheduledTasks: [], deletedObsidianKeys: { [id]: planner.now().toISOString() } })
  planner.pass()
  expect(planner.task('Milk')).toBeUndefined()
  // This planner never had the task and knows just the mark, which has to hold for a line that it
  // meets for the first time, too.
  const stranger = plannerWithVault({ deletedObsidianKeys: { [id]: '2026-03-10T12:00:00.000Z' } })
  stranger.save('- [ ] Milk')
  stranger.pass()
  expect(stranger.task('Milk')).toBeUndefined()
})

it('takes in no task beside the series that was made of it, whatever becomes of its line', () => {
  const planner = withNote('- [ ] Milk ^tl-abcdefgh')
  const task = planner.task('Milk') as Task
  // `madeOf` ties the series to the id of the task it came from. That id still fits the line, so
  // the line is known to be taken and neither makes a task nor is written to.
  const madeOf = { id: String(task.id) }
  planner.set({ unscheduledTasks: [], recurringTasks: [{ ...task, id: 'daily', madeOf } as RecurringTask] })
  planner.pass()
  planner.save('- [x] Milk ^tl-abcdefgh')
  planner.pass()
  expect(planner.task('Milk')).toBeUndefined()
  expect(planner.read()).toBe('- [x] Milk ^tl-abcdefgh')
})

it('brings back what was deleted in the planner while its line stands, and says so', () => {
  const planner = withNote('- [ ] 10:00 Milk')
  const [task] = planner.state().tasks
  // The entry in the bin was renamed before it was deleted. It comes back with that title, which
  // then replaces Milk in the line.
  const entry = { ...task, id: task?.id ?? '', title: 'Oat milk #obsidian', deletedAt: planner.now().toISOString() }
  planner.set({ tasks: [], recycleBin: [{ ...entry, _deletedFrom: 'calendar' }] })
  expect(planner.pass().restored).toMatchObject([{ dateStr: date }])
  expect(planner.task('Oat milk')?.notes).toMatch(/^Restored from the recycle bin/)
  expect(planner.read()).toContain('Oat milk')
})

it('doubts missing files on while single notes are looked at', () => {
  const planner = plannerWithVault()
  const days = Array.from({ length: 19 }, (_, index) => `2026-02-${10 + index}`)
  for (const day of [date, ...days]) planner.save(`- [ ] Task of ${day}`, day)
  planner.pass()
  // 19 of 20 files vanish at once, so the next pass believes none of it and keeps all 20 tasks.
  for (const day of days) planner.save(null, day)
  planner.pass()
  expect(planner.state().unscheduledTasks).toHaveLength(20)
  planner.wait(hour / 2)
  // A fold that looks at no note comes halfway through the hour. It must not end the doubt or
  // start the hour again: the pass after the second half hour lets the 19 tasks go.
  planner.fold([])
  planner.wait(hour / 2)
  planner.pass()
  expect(planner.state().unscheduledTasks).toMatchObject([{ title: `Task of ${date} #obsidian` }])
})

it('believes that much has gone when it is still missing an hour later', () => {
  const lines = Array.from({ length: 100 }, (_, index) => `- [ ] Task ${index}`)
  const planner = withNote(lines.join('\n'))
  // 30 of 100 lines are gone, too many to be believed at first sight. The pass right after it
  // keeps all 100 tasks, and the one an hour later lets the 30 go.
  planner.save(lines.slice(30).join('\n'))
  planner.pass()
  expect(planner.state().unscheduledTasks).toHaveLength(100)
  planner.wait(hour)
  planner.pass()
  expect(planner.state().unscheduledTasks).toHaveLength(70)
})

it('loses nothing while a folder is empty', () => {
  const planner = withNote('- [ ] Milk\nwords')
  const { files } = planner
  const [file] = files.values()
  files.clear()
  planner.pass()
  // Two hours are longer than it takes to believe a large loss, but an empty folder is not
  // believed however long it lasts.
  planner.wait(2 * hour)
  planner.pass()
  expect(planner.task('Milk')).toBeDefined()
  if (file) files.set(date, file)
  planner.pass()
  expect(planner.state().dailyNotes[date]?.text).toContain('words')
})

it('keeps what was typed here, whatever the file says, and takes a text that only came out of a vault', () => {
  const planner = plannerWithVault()
  planner.type('typed on a phone')
  planner.save('- [ ] Milk')
  planner.pass()
  // The two texts have nothing in common, so both are kept, the file's first and a blank line
  // between them.
  expect(planner.read()).toBe('- [ ] Milk\n\ntyped on a phone')
  planner.pass()
  // Both sides agree by now and nothing was typed since, so the file's new text replaces the old
  // one instead of being joined with it.
  planner.save('written anew')
  planner.pass()
  expect(planner.state().dailyNotes[date]).toMatchObject({ text: 'written anew', fromObsidian: true })
})

it('takes a line that went from the note, though the planner’s text still lacks its reference', () => {
  const planner = withNote('- [ ] Milk ^tl-aaaaaaaa\nwords')
  // The planner's text lacks the reference that the file's line has. If that counted as an edit of
  // the line, the line would be kept against its deletion in the note. As it is, Milk goes and
  // `more` stays.
  planner.type('- [ ] Milk\nwords\nmore')
  planner.save('words')
  planner.pass()
  expect(planner.read()).toBe('words\nmore')
})

it('takes with a file only the words on which both agreed', () => {
  const planner = withNote('old')
  planner.save('stays', nextDay)
  planner.pass()
  planner.type('old\nnew')
  planner.save(null)
  planner.pass()
  // `old` was known to both sides and goes with the file. `new` was typed after that and never
  // reached it, so it stays.
  expect(planner.state().dailyNotes[date]?.text).toBe('new')
  planner.save(null, nextDay)
  planner.save('another', '2026-03-12')
  planner.pass()
  // Nothing was typed into this one, so no words remain, and the day is kept as an empty entry
  // marked as deleted.
  expect(planner.state().dailyNotes[nextDay]).toMatchObject({ text: '', deleted: true, fromObsidian: true })
})

it('writes again what an editor has saved its older text over', () => {
  const planner = withNote('- [ ] Milk')
  planner.change('Milk', { completed: true })
  planner.pass()
  // Unlike in the test of the unticked line, no pass comes between the write and this save. The
  // open box is therefore the editor's older text: the tick is written again, and the new words
  // are kept.
  planner.save('- [ ] Milk\ntyped')
  planner.pass()
  expect(planner.read()).toMatch(/^- \[x\] Milk \^tl-\w+\ntyped$/)
})

// The editor's last line contains what was typed here, changed or continued. Joining the two as
// separate additions would leave the sentence there twice, so the file's text has to stand as it
// is.
it.each([
  ['Rain.\nA walk', 'Rain.\nA walk with Ann and her dog'],
  ['Rain.\nA wlk home', 'Rain.\nA walk home'],
  // Another program adds a line, and the last one has no end.
  ['Rain.\n\nA walk', 'Rain.\n\nA walk- [ ] Milk\n'],
])('has a sentence once that an editor goes on with right after it was written: %j', (typed, continued) => {
  const planner = withNote('Rain.')
  planner.type(typed)
  planner.pass()
  planner.save(continued)
  planner.pass()
  expect(planner.read()).toBe(continued)
})

it('keeps what was typed behind the heading with which an editor has begun the same note', () => {
  const planner = plannerWithVault()
  planner.type('## Tasks of today')
  planner.pass()
  // Here the file's line is the shorter one. It is the beginning of what was typed, not its
  // continuation, so it must not replace the longer heading.
  planner.save('## Tasks')
  planner.pass()
  expect(planner.read()).toContain('today')
})

it('takes nothing for deleted that has yet to come here from the vault in which somebody typed', () => {
  const planner = withNote('Rain')
  const lastModified = planner.now().toISOString()
  // Wind was in the text that somebody typed over in another vault, but it has not reached this
  // file yet. Its absence here is no deletion, so it is written along with the new line.
  planner.set({ dailyNotes: { [date]: { text: 'Rain\nWind\nphone', lastModified, typedOver: 'Rain\nWind' } } })
  planner.pass()
  expect(planner.read()).toBe('Rain\nWind\nphone')
})

it('makes the reference of the title that all devices know, also when line and task are renamed before it is written', () => {
  const planner = withNote('Rain')
  planner.type('Rain\n- [ ] Cal Ann')
  // Makes the task while the line still says Cal Ann. Afterwards the task and the line are renamed
  // differently, and no reference has been written yet.
  planner.fold([])
  planner.change('Cal Ann', { title: 'Call Ann #obsidian' })
  planner.type('Rain\n- [ ] Call Anna')
  planner.pass()
  // Computed from the first title, since a later one may be known on this device alone, and others
  // would arrive at a different reference for the same line.
  expect(planner.read()).toContain(` ^tl-${computeBlockId(date, 'Cal Ann')}`)
})

it('takes a note that was put back from a backup, though it bears its old time', () => {
  const planner = withNote('old')
  const [backup] = planner.files.values()
  planner.save('new')
  planner.pass()
  // Puts back the earlier file together with its earlier time. Its text differs from what was
  // agreed, and that has to count, though the time says that it is older.
  if (backup) planner.files.set(date, backup)
  planner.pass()
  expect(planner.state().dailyNotes[date]?.text).toBe('old')
})

it('keeps the note title of two, and the other with the task', () => {
  const planner = withNote('- [ ] Cal Ann')
  planner.change('Cal Ann', { title: 'Call Anna #obsidian' })
  planner.save('- [ ] Call Ann')
  const { titleConflicts } = planner.pass()
  // Both sides renamed the same line. The note's title wins, and the planner's is kept in the
  // task's notes so that it isn't lost.
  expect(titleConflicts).toEqual([{ tlTitle: 'Call Anna', vaultTitle: 'Call Ann' }])
  expect(planner.task('Call Ann')?.notes).toBe('Renamed in Tolvane to "Call Anna" — Obsidian\'s edit won (2026-03-10).')
})

// The text that was just written is the planner's own. When somebody types on, it must not be
// taken for the vault's and joined with the new text, or `Call An` would stay beside its successor
// or come back after its deletion.
it.each([
  ['goes on with a line', '- [ ] Call Ana\n- [ ] Milk'],
  ['takes a line away', '- [ ] Milk'],
])('writes what somebody does who %s that was written a moment ago', (_, text) => {
  const planner = withNote('- [ ] Milk')
  planner.type('- [ ] Call An\n- [ ] Milk')
  planner.pass()
  planner.type(text)
  planner.pass()
  expect(planner.read()).toBe(text)
})

it('keeps the title that an editor replaces without having seen it', () => {
  const planner = withNote('- [ ] Milk')
  planner.change('Milk', { title: 'Oat milk #obsidian' })
  planner.pass()
  // The editor still had Milk before it when it wrote Soy milk. The note's title wins, and Oat
  // milk, which stood in the file just briefly, is kept in the notes.
  planner.save('- [ ] Soy milk')
  planner.pass()
  expect(planner.task('Soy milk')?.notes).toContain('"Oat milk"')
})

it('takes a time that was changed in the note right after one was written there', () => {
  const planner = withNote('- [ ] 09:00 Gym')
  planner.change('Gym', { startTime: '15:00' })
  planner.pass()
  // The new time has to be measured against the 15:00 that was just written. Measured against
  // 09:00, both sides would have changed it, and the planner's time would win as it does for Post
  // above.
  planner.save(planner.read()?.replace(/15:00-15:30/, '16:00-16:30') ?? '')
  planner.pass()
  expect([planner.task('Gym')?.startTime, planner.read()]).toEqual(['16:00', expect.stringContaining('] 16:00-16:30')])
})

it('writes a title that came by a sync before the other vault brought its line', () => {
  const [one, other] = [withNote('- [ ] Cal Ann'), withNote('- [ ] Cal Ann')]
  one.change('Cal Ann', { title: 'Call Ann #obsidian' })
  one.pass()
  const { unscheduledTasks, retiredTaskIds } = one.state()
  // The page of the other one was closed before it could note what its own line is to say.
  other.set({ unscheduledTasks, retiredTaskIds })
  other.pass()
  expect([other.task('Call Ann')?.notes, other.read()]).toEqual(['', one.read()])
})

it('keeps two renames of a line within seconds, though the page was closed after the first was written', () => {
  const planner = withNote('words')
  planner.type('words\n- [ ] Cal Ann')
  const { agreement } = planner.pass()
  // Sets the agreement back to what the pass itself returned, so nothing noted after the write can
  // help to recognise the line. Still, the second rename has to replace Cal Ann and not stand
  // beside it.
  planner.set({ agreement })
  planner.type('words\n- [ ] Call Ann')
  planner.pass()
  expect(planner.read()).toBe('words\n- [ ] Call Ann')
})

it('gives a line the same reference, whether it was ticked or renamed first', () => {
  const [one, other] = [withNote('- [ ] Cal Ann'), withNote('- [ ] Cal Ann')]
  one.change('Cal Ann', { title: 'Call Ann #obsidian' })
  other.change('Cal Ann', { completed: true })
  const references = [one, other].map(planner => {
    planner.pass()
    return /\^tl-\w+/.exec(planner.read() ?? '')?.[0]
  })
  // Each device writes the reference by itself. Made of the title before the rename, it comes out
  // the same on both, and the line stays one task when the vaults are synced.
  expect(references[0]).toBe(references[1])
  // Two missing references would be equal as well.
  expect(references[0]).toBeDefined()
})

it('takes no first word of a title for the half of the day', () => {
  const planner = withNote('- [ ] 14:00-15:00 Walk\n- [ ] 10:00 Call')
  planner.change('Walk', { title: 'Am Fluss laufen #obsidian' })
  planner.change('Call', { title: 'PM call #obsidian', startTime: '11:30' })
  planner.pass()
  // Right behind a time, `Am` or `PM` would be read as its half of the day. With a `pm` written at
  // the time itself, the word after it is left to the title.
  expect(planner.read()?.replace(/ \^tl-\w{8}/g, '')).toBe(
    '- [ ] 14:00-15:00pm Am Fluss laufen\n- [ ] 11:30-12:00pm PM call',
  )
  planner.save(`${planner.read()}\nwords`)
  expect(planner.pass()).toMatchObject({ titleConflicts: [], writes: [] })
  // Read back, 14:00-15:00pm is still 60 minutes from 14:00, and 11:30-12:00pm ends at noon, which
  // makes 30.
  expect(planner.task('Am Fluss laufen')).toMatchObject({ startTime: '14:00', duration: 60, notes: '' })
  expect(planner.task('PM call')).toMatchObject({ startTime: '11:30', duration: 30, notes: '' })
})

/**
 * A planner whose settings name its own person as `viewer` and the other one among `others`.
 */
const openVault = (viewer: string, other: string) => {
  const { settings } = plannerWithVault().state()
  return plannerWithVault({ settings: { ...settings, viewer, others: new Set([other]) } })
}

it('keeps apart what two people have written alike into their own vaults', () => {
  const [ann, bo] = [openVault('ann', 'bo'), openVault('bo', 'ann')]
  const line = '- [ ] Gym ^tl-abcd1234'
  ann.save(line)
  ann.pass()
  const [hers] = ann.state().unscheduledTasks as [Task]
  bo.set({ unscheduledTasks: [hers] })
  // Both vaults hold the same line with the same reference, and Ann's task is already here. Bo's
  // line still has to make a task of its own, so whose it is must count besides the reference.
  bo.save(line)
  bo.pass()
  const owners = () => bo.state().unscheduledTasks.map(({ assignedUserSyncIds }) => String(assignedUserSyncIds))
  expect(owners()).toEqual(['ann', 'bo'])

  const [, his] = bo.state().unscheduledTasks as [Task, Task]
  // Ann's task is renamed and ticked. If it were taken for the task of Bo's line, the pass would
  // write both changes into his note.
  const renamed = { ...hers, title: 'Surprise', completed: true, lastModified: bo.now().toISOString() }
  bo.set({ unscheduledTasks: [renamed, his] })
  bo.pass()
  expect(bo.read()).toBe(line)
  bo.set({ unscheduledTasks: [his] })
  // That her task is gone must not take his along or touch the line.
  expect([bo.pass().unscheduledTasks, bo.read()]).toEqual([[his], line])
  bo.set({ unscheduledTasks: [renamed, his] })
  // Now Bo's own line goes. His task goes with it, while hers has no line in this vault and stays.
  bo.save('Rain')
  bo.pass()
  expect(owners()).toEqual(['ann'])
})

it('knows a line by its own id after the other person’s that says the same has gone, also when it was away', () => {
  const bo = openVault('bo', 'ann')
  // Her task bears the id that is computed from this day and title, which is also the one that
  // Bo's line would get. His task therefore has to take another.
  const hers = { id: legacyTaskId(date, 'Gym'), title: 'Gym', importSource: 'obsidian', obsidianPerson: 'ann' }
  bo.set({ unscheduledTasks: [hers] })
  bo.save('- [ ] Gym')
  bo.pass()
  const [, his] = bo.state().unscheduledTasks as [Task, Task]
  expect(his.id).not.toBe(hers.id)
  bo.set({ unscheduledTasks: [{ ...his, notes: 'shoes' }] })
  // Her task no longer holds the plain id. When the line leaves and returns, it must not slip into
  // that id, or it would miss his task and the notes.
  for (const text of ['Rain', '- [ ] Gym']) {
    bo.save(text)
    bo.pass()
  }
  expect(bo.state().unscheduledTasks).toMatchObject([{ id: his.id, notes: 'shoes' }])

  // A tick gives the line a reference, and an editor takes its older form away and back.
  bo.change('Gym', { completed: true })
  bo.pass()
  for (const text of ['Rain', '- [ ] Gym']) {
    bo.save(text)
    bo.pass()
  }
  // The line came back without its reference and is still matched with his task. Its id may have
  // changed with the tick, so the test asks just that it isn't hers.
  expect(bo.task('Gym')?.notes).toBe('shoes')
  expect(bo.task('Gym')?.id).not.toBe(hers.id)
})
