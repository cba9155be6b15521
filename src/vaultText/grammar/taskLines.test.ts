/*
 * Checks the way of a task from line to object and back: reading with `parseDailyNoteTasks`,
 * writing with `formatTaskLine`, and changing a line in place with `rewriteTaskLine`. The cases
 * lean on each other, for a title that is written has to be read back as the same title; hence the
 * backslashes and the added "am" or "pm". The last tests cover the metadata behind a title and the
 * time that long input takes.
 */
import { describe, expect, it } from 'vitest'
import { keepLineMetadata, parseTaskLineMetadata, setProjectField, setScheduledDate } from './lineMetadata'
import { parseTaskLineTimePrefix } from './linePrefixes'
import { splitCompletionSuffix } from './lineSuffixes'
import { parseDailyNoteTasks } from './parseDailyNote'
import { formatTaskLine, type LineRewrite, rewriteTaskLine, splitLines } from './taskLines'
import { computeBlockId, vaultTaskIdentity } from './vaultTaskIds'

const noteDate = '2026-03-04'
/**
 * Scheduled tasks come before those of the inbox, so the result need not follow the order of the
 * lines. Without `seen`, each call starts with no known references.
 */
const parse = (text: string, seen?: Set<string>) => {
  const { scheduledTasks, inboxTasks } = parseDailyNoteTasks(text, noteDate, seen)
  return [...scheduledTasks, ...inboxTasks]
}

describe('a line becomes a task', () => {
  // An end that isn't after the start lies on the next day: 23:00 to 1:00 is 60 - 1380 + 1440 =
  // 120 minutes, and 10:00 to 10:00 a whole day. A range has no blanks around its hyphen, so "9:00
  // - 10:00 Run" has only a start. Clocks and dates that don't exist stay in the title, and so
  // does a 📅 date with a tag behind it.
  it.each([
    [
      '- [X]   10:00-11:30 Plan trip ^tl-k3v9x2qa',
      { completed: true, startTime: '10:00', duration: 90, obsidianRawTitle: 'Plan trip', id: 'obsidian-tl-k3v9x2qa' },
    ],
    ['- [ ] 11:00pm-1:00am Night shift', { startTime: '23:00', duration: 120, date: noteDate }],
    ['- [ ] 10:00-10:00 Same', { duration: 1440 }],
    ['- [ ] 12:15 am Moon', { startTime: '00:15', duration: 30 }],
    ['- [ ] 9:00 - 10:00 Run', { startTime: '09:00', obsidianRawTitle: '- 10:00 Run' }],
    ['- [ ] 10\\:00 train', { title: '10:00 train #obsidian', obsidianRawTitle: '10\\:00 train', priority: 0 }],
    ['- [ ] 25:00 Late', { title: '25:00 Late #obsidian', priority: 0 }],
    ['- [ ] Buy milk 📅 2026-03-10', { title: 'Buy milk #obsidian', deadline: '2026-03-10' }],
    ['- [ ] Buy milk ⏳ 2026-03-06', { date: '2026-03-06', isAllDay: true, startTime: '00:00' }],
    ['- [ ] 2026-03-05 09:00 Call', { date: '2026-03-05', startTime: '09:00', isAllDay: false }],
    ['- [ ] 2026-02-30 Call', { obsidianRawTitle: '2026-02-30 Call', priority: 0 }],
    ['- [ ] Pay rent 📅 2026-03-10 #home', { title: 'Pay rent 📅 2026-03-10 #home #obsidian' }],
    ['- [x] Pay ✅ 2026-03-05 ^tl-k3v9x2qa', { completedAt: '2026-03-05', obsidianRawTitle: 'Pay' }],
    ['- [ ] Mow ⏫ 🔁 every week', { priority: 3, obsidianRecurrence: true, title: 'Mow #obsidian' }],
  ])('%s', (line, task) => {
    expect(parse(line)).toMatchObject([task])
  })

  it('reads a copied reference once', () => {
    const seen = new Set<string>()
    // The second line falls back to an id made from date and title, so the two tasks don't share
    // one.
    expect(parse('- [ ] Call ^tl-k3v9x2qa\n- [ ] Call ^tl-k3v9x2qa', seen).map(({ id }) => id)).toEqual([
      'obsidian-tl-k3v9x2qa',
      expect.stringMatching(/^obsidian-2026-03-04-/),
    ])
  })

  it('reads no example between fences', () => {
    // The reference inside the fence must not use up the one below it. The last fence isn't
    // closed, so "Ring" is still a task.
    const text = '```\n- [ ] Call ^tl-k3v9x2qa\n```\n- [ ] Call ^tl-k3v9x2qa\n```\n- [ ] Ring'
    expect(parse(text).map(({ id }) => id)).toEqual(['obsidian-tl-k3v9x2qa', expect.any(String)])
  })

  it('passes by old completed lines of other notes', () => {
    const text = '- [x] Old ✅ 2026-01-01\n- [x] New ✅ 2026-03-03\n- [ ] Open'
    const notePath = '/Garden.md'
    // "Old" was completed before 2026-03-01 and has no reference, so it is left out. The path
    // loses its leading slash.
    const { inboxTasks } = parseDailyNoteTasks(text, null, undefined, { notePath, completedSince: '2026-03-01' })
    expect(inboxTasks.map(({ title }) => title)).toEqual(['New #obsidian', 'Open #obsidian'])
    expect(inboxTasks[0]).toMatchObject({ obsidianNotePath: 'Garden.md' })
  })
})

it('gives each task its reference, the same on every device', () => {
  // The fixed value pins the calculation: if it changed, the same task would get another reference
  // than before. Blanks at the end and the way an umlaut is encoded make no difference.
  expect(computeBlockId('2026-01-02', 'abc')).toBe('i0c58ixy')
  expect(computeBlockId('2026-01-02', 'Käse ')).toBe(computeBlockId('2026-01-02', 'Ka\u0308se'))
  const first = vaultTaskIdentity('Water', noteDate, () => false)
  // The callback tells which ids are taken; a second "Water" on the same day has to get another
  // one.
  const second = vaultTaskIdentity('Water', noteDate, id => id === first.id)
  expect(first.id).toBe(`obsidian-tl-${computeBlockId(noteDate, 'Water')}`)
  expect(second.id).not.toBe(first.id)
})

describe('a task becomes a line', () => {
  const dentist = { title: 'Dentist', date: '2026-03-05', startTime: '09:00', duration: 90, blockId: 'k3v9x2qa' }
  // 23:30 plus 90 minutes is 1500, and modulo 1440 that is 01:00. "10:00 train" needs its
  // backslash only when no time stands before it, since only one time is read. "09:00 Am Fluss"
  // would be read as 9 am with the title "Fluss", so the time brings its own "am".
  it.each([
    [dentist, '- [ ] 2026-03-05 09:00-10:30 Dentist ^tl-k3v9x2qa'],
    [{ ...dentist, date: noteDate, startTime: '23:30' }, '- [ ] 23:30-01:00 Dentist ^tl-k3v9x2qa'],
    [{ ...dentist, title: 'Essay ^para1', date: null, isAllDay: true }, '- [ ] Essay ^para1'],
    [{ title: 'two\r\nlines' }, '- [ ] two lines'],
    [{ title: '10:00-11:00 train' }, '- [ ] 10\\:00-11:00 train'],
    [{ title: '10:00 train', startTime: '09:00' }, '- [ ] 09:00 10:00 train'],
    [{ title: 'Am Fluss', startTime: '09:00' }, '- [ ] 09:00am Am Fluss'],
    [{ title: 'PM call', startTime: '10:00', duration: 150 }, '- [ ] 10:00-12:30pm PM call'],
    [{ title: '2026-04-01 report', blockId: 'ab' }, '- [ ] 2026\\-04-01 report ^tl-ab'],
  ])('%o', (task, line) => {
    expect(formatTaskLine(task, noteDate)).toBe(line)
  })
})

describe('a line is rewritten', () => {
  const rewrite = (text: string, options: Partial<LineRewrite>) => {
    const { lines, eol } = splitLines(text)
    // `rewriteTaskLine` changes the array itself and returns whether it found the line, so the
    // text is joined again with its own line ending.
    const isFound = rewriteTaskLine(lines, { obsidianRawTitle: 'Write', completed: false, noteDate, ...options })
    return isFound ? lines.join(eol) : null
  }
  const done = { completed: true, completedAt: '2026-03-05T10:00:00+01:00', completionFormat: 'tasks' } as const
  const blockId = 'k3v9x2qa'

  // A line without the reference is found by its raw title and then gets the reference. A date in
  // the line stays when only a time is given, and goes when the target is the note's own day.
  // Taking "9:00" off "9:00 10:00 train" leaves a title that looks like a time, so it gets a
  // backslash.
  it.each([
    ['- [ ] Write ^tl-k3v9x2qa', { ...done, blockId }, '- [x] Write ✅ 2026-03-05 ^tl-k3v9x2qa'],
    ['\t- [x] Write ✅ 2026-03-05 ^tl-k3v9x2qa', { blockId }, '\t- [ ] Write ^tl-k3v9x2qa'],
    ['a\r\n- [ ] Write\r\nb ', { ...done, blockId }, 'a\r\n- [x] Write ✅ 2026-03-05 ^tl-k3v9x2qa\r\nb '],
    ['- [ ] 2026-03-09 Write', { startTime: '09:00' }, '- [ ] 2026-03-09 09:00 Write'],
    ['- [ ] 2026-03-09 Write', { targetDate: noteDate }, '- [ ] Write'],
    ['- [ ] Essay ^para1', { ...done, blockId, obsidianRawTitle: 'Essay ^para1' }, '- [x] Essay ^para1'],
    ['- [ ] Write', { newRawTitle: '10:00 train' }, '- [ ] 10\\:00 train'],
    ['- [ ] Write', { newRawTitle: 'Am Fluss', startTime: '09:00' }, '- [ ] 09:00am Am Fluss'],
    ['- [ ] 9:00 10:00 train', { obsidianRawTitle: '10:00 train' }, '- [ ] 10\\:00 train'],
    ['- [ ] Other', {}, null],
  ])('%s', (line, options, written) => {
    expect(rewrite(line, options)).toBe(written)
  })

  // The reference finds the line, but its title is no longer the expected "Write". Neither title
  // may then overwrite the other silently.
  it('keeps a title that was changed in the vault, and tells of it', () => {
    const conflicts: string[] = []
    const onTitleConflict = ({ lineTitle }: { lineTitle: string }) => conflicts.push(lineTitle)
    const options = { blockId, newRawTitle: 'Write more', onTitleConflict }
    expect(rewrite('- [ ] Write less ^tl-k3v9x2qa', options)).toBe('- [ ] Write less ^tl-k3v9x2qa')
    expect(conflicts).toEqual(['Write less'])
  })
})

it('changes single pieces behind a title', () => {
  const title = 'Call 📅 2026-03-10 [project:: [[Garden]]] ⏳ 2026-03-06'
  expect(parseTaskLineMetadata(title)).toMatchObject({
    text: 'Call',
    fields: { due: '2026-03-10', scheduled: '2026-03-06', project: '[[Garden]]' },
  })
  // A scheduled date is replaced where it stands, while a project is taken out and put at the end.
  // `keepLineMetadata` drops what the new title brings along in favour of the old line's fields.
  expect(setScheduledDate(title, '2026-03-07')).toBe('Call 📅 2026-03-10 [project:: [[Garden]]] ⏳ 2026-03-07')
  expect(setScheduledDate(title, null, 'dataview')).toBe('Call 📅 2026-03-10 [project:: [[Garden]]]')
  expect(setProjectField(title, 'House')).toBe('Call 📅 2026-03-10 ⏳ 2026-03-06 [project:: House]')
  expect(keepLineMetadata('Ring 📅 2027-01-01', title)).toBe('Ring 📅 2026-03-10 [project:: [[Garden]]] ⏳ 2026-03-06')
  expect(parseTaskLineMetadata(' 📅 2026-03-10').metaText).toBe('')
  expect(splitCompletionSuffix('Done [completed:: soon]')).toEqual({ text: 'Done', completedAt: null })
})

it('reads a hostile title in one go', () => {
  const start = performance.now()
  // Both inputs are long runs without the end that a pattern may look for: a bracket that isn't
  // closed, and blanks with no title behind them. A pattern that tried each split of such a run
  // anew would go far beyond the limit, which holds for both calls together.
  parseTaskLineMetadata(`x${' 🔁 a  '.repeat(20_000)}[`)
  parseTaskLineTimePrefix(`9:00${' '.repeat(50_000)}`)
  expect(performance.now() - start).toBeLessThan(2000)
})
