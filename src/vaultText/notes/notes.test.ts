/*
 * Exercises the note functions of the vault: cutting a description out of a note and merging into
 * it, judging and making names, filling templates, and applying whole edits. The first tests call
 * these helpers one by one. The later ones go through applyNoteOperation, which takes a note's
 * text, or null for a missing note, and gives back the text with a changed flag. The fixture
 * `note` serves both halves, and many expected texts are made from it by a replace. Random cases
 * check that descriptions survive a round trip and that an edit touches nothing but its own line.
 */
import fc from 'fast-check'
import { describe, expect, it, vi } from 'vitest'
import { t } from '../../../tests/english'
import { applyNoteOperation, type NoteOperation } from './applyNoteOperation'
import {
  datePatternProblem,
  faultText,
  listUnportablePaths,
  type NameFault,
  noteNameProblem,
  sanitizeNoteName,
  unportableNameReason,
} from './noteNames'
import { fillDailyNoteTemplate, fillNoteTemplate } from './noteTemplate'
import {
  containsBlockRun,
  mergeNoteDescription,
  noteSectionParts,
  noteTextHash,
  readNoteDescription,
  replaceNoteDescription,
} from './sections'

const note = '---\ntags: x\n---\n\n# Garden\nSeeds and tools.\n\n## Tasks\n- [ ] Dig'

it('finds the description between title and next heading', () => {
  expect(noteSectionParts(note)).toEqual({
    head: '---\ntags: x\n---\n\n# Garden\n',
    section: 'Seeds and tools.',
    tail: '## Tasks\n- [ ] Dig',
  })
  expect(noteSectionParts('## Tasks\nx')).toEqual({ head: '', section: '', tail: '## Tasks\nx' })
  // Frontmatter that is never closed takes the whole text as head. A description can then only be
  // added below it.
  expect(noteSectionParts('---\nopen')).toEqual({ head: '---\nopen\n', section: '', tail: '' })
  // An empty text never enters the loop, so its hash is the starting value itself.
  expect(['', 'abc'].map(noteTextHash)).toEqual(['811c9dc5', '1a47e90b'])
})

it('takes no comment in a script for a heading', () => {
  // "# first" has the form of a heading. Both the search for the section's end and the indenting
  // of inner headings must skip it, or the text would be cut there or come back altered.
  const script = 'Run this:\n```sh\n# first\nls\n```'
  const text = replaceNoteDescription(note, script)
  expect(text).toBe(note.replace('Seeds and tools.', script))
  expect(readNoteDescription(text)).toBe(script)
})

it('adds a paragraph once', () => {
  const { text } = mergeNoteDescription(note, 'Roses.')
  expect(noteSectionParts(text).section).toBe('Seeds and tools.\n\nRoses.')
  expect(mergeNoteDescription(text, 'Roses.')).toEqual({ text, changed: false })
  // The whole note is a template's placeholder here, so the addition replaces it. Any other
  // description would be kept, with the addition below it.
  expect(mergeNoteDescription('Why this matters, and what finished looks like.', 'B').text).toBe('B\n')
  // Paragraphs must follow each other directly: "a" and "c" both occur, but "b" stands between
  // them.
  expect([containsBlockRun('a\n\nb\n\nc', 'b\n\nc'), containsBlockRun('a\n\nb\n\nc', 'a\n\nc')]).toEqual([true, false])
})

it('reads a description back as it was typed, headings and all', () => {
  // Headings are stored one blank further in and read back with one blank less: "# A" becomes " #
  // A", and " ## B" becomes "  ## B". That keeps a heading typed with a blank apart from one typed
  // without.
  fc.assert(
    fc.property(fc.array(fc.constantFrom('# A', '## B', ' ## B', '##', 'text', '', '```', '~~~ sh')), lines => {
      // replaceNoteDescription trims what it is given, so only a trimmed description can come back
      // unchanged.
      const description = lines.join('\n').trim()
      const text = replaceNoteDescription(note, description)
      expect(readNoteDescription(text)).toBe(description)
      expect(text.endsWith('\n## Tasks\n- [ ] Dig')).toBe(true)
      // This holds for an empty description, too, since an empty run of paragraphs counts as
      // contained.
      expect(mergeNoteDescription(text, description).changed).toBe(false)
    }),
  )
})

const textOf = (fault: NameFault | null) => fault && faultText(t, fault)

// "nul" and "aux" are reserved device names on Windows, in any case and even before a dot. The
// added word therefore goes right behind the reserved part, not at the end of the title.
it.each([
  ['Q3: [goals] / plan ', 'Q3- -goals- - plan'],
  ['...', 'Untitled'],
  ['nul', 'nul note'],
  ['Aux. heating', 'Aux note. heating'],
])('names a note after %j', (title, name) => {
  expect(sanitizeNoteName(title)).toBe(name)
  expect(unportableNameReason(name)).toBeNull()
})

it('tells which files do not reach every device', () => {
  // The question mark in ".trash/x?.md" goes unreported because of its hidden folder. The result
  // has an order of its own: "a/aux.md" comes last in the input and first here.
  expect(listUnportablePaths(['ok.md', 'notes .md', '.trash/x?.md', 'a/aux.md']).map(({ path }) => path)).toEqual([
    'a/aux.md',
    'notes .md',
  ])
  expect([noteNameProblem('/'), noteNameProblem('a/..')].map(textOf)).toEqual([
    'note name is empty',
    'name starts with "." (hidden file)',
  ])
})

// A pattern must not give two days one name. "yyyyMd" turns both 11 January and 1 November 2026
// into "2026111", and "dd-MM" repeats every year.
it.each([
  ['MMMM d, yyyy', null],
  ['yyyyMMdd', null],
  ['YYYY-MM-DD', 'several days'],
  ['dd.MM.', 'ends with a dot'],
  ['dd-MM', 'several days'],
  ['yyyyMd', 'several days'],
  ['yyyy/MM/dd', 'contains "/"'],
])('asks of the pattern %s a name for each day', (pattern, problem) => {
  if (problem) expect(textOf(datePatternProblem(pattern))).toContain(problem)
  else expect(datePatternProblem(pattern)).toBeNull()
})

it('fills templates', () => {
  expect(fillNoteTemplate('# {{ TITLE }} of {{goal}}{{date}}', { title: '$& Co' })).toBe('# $& Co of ')
  // The title comes from the file's name, "Mon", and would be the date only without a path.
  expect(fillDailyNoteTemplate('# {{title}}', '2026-01-05', 'Daily/Mon.md')).toBe(
    '---\ncreated: 2026-01-05\nsource: Tolvane\n---\n# Mon',
  )
})

describe('what an edit does to a note', () => {
  const date = '2026-03-04'
  const append: NoteOperation = {
    type: 'task_append',
    date,
    heading: '## Tasks',
    task: { title: 'Call', blockId: 'ab' },
  }
  const state = { obsidianRawTitle: 'Dig', completed: true, date }
  const entry: NoteOperation = { type: 'completion_log_append', date, heading: '## Done', entry: '- 10:00 Call' }
  // With this origin, only the added line "mine" counts as the edit and is carried into the
  // vault's text. The case that sets origin to null replaces the whole text instead.
  const typed = { type: 'daily_note_write', content: 'a\nmine\nb', origin: 'a\nb' } as const

  // Each row has a name, the text before (null for a missing note), the edit, and the text after.
  // Null after it means that no note is made.
  it.each<[string, string | null, NoteOperation, string | null]>([
    ['a task below its heading', note, append, note.replace('- [ ] Dig', '- [ ] Call ^tl-ab\n- [ ] Dig')],
    ['a task without a heading', 'x', { ...append, heading: null }, 'x\n\n- [ ] Call ^tl-ab'],
    ['no task in a missing note of another kind', null, { ...append, noteTask: true }, null],
    ['a tick', note, { type: 'task_state', ...state }, note.replace('[ ]', '[x]')],
    ['no tick in a missing note', null, { type: 'task_state', ...state }, null],
    ['a line taken out', note, { type: 'task_remove', obsidianRawTitle: 'Dig' }, note.replace('\n- [ ] Dig', '')],
    [
      'no line whose time stands in front',
      '- [ ] 9:00 Dig',
      { type: 'task_remove', obsidianRawTitle: 'Dig' },
      '- [ ] 9:00 Dig',
    ],
    [
      'no line that somebody has changed meanwhile',
      '- [x] Dig ^tl-ab',
      { type: 'task_remove', blockId: 'ab', obsidianRawTitle: 'Dig', line: '- [ ] Dig ^tl-ab' },
      '- [x] Dig ^tl-ab',
    ],
    [
      'words once that a new note begins with',
      '---\nsource: Tolvane\n---\nwords',
      { type: 'wiki_note_write', noteName: 'Dig', content: 'words', mode: 'create_or_append' },
      '---\nsource: Tolvane\n---\nwords',
    ],
    [
      'a log entry at the end of its section',
      '## Done\n- 9:00 Dig\n\n# Next',
      entry,
      '## Done\n- 9:00 Dig\n- 10:00 Call\n\n# Next',
    ],
    [
      'a log entry where an example has it, and its heading, too',
      '```\n## Done\n- 10:00 Call\n```\n## Done',
      entry,
      '```\n## Done\n- 10:00 Call\n```\n## Done\n- 10:00 Call',
    ],
    [
      'a tick, but not of an example',
      '```\n- [ ] Dig ^tl-ab\n```\n- [ ] Dig ^tl-ab',
      { type: 'task_state', ...state, blockId: 'ab' },
      '```\n- [ ] Dig ^tl-ab\n```\n- [x] Dig ^tl-ab',
    ],
    ['no log entry of two lines', 'x', { ...entry, entry: 'a\nb' }, 'x'],
    ['a typed text joined with what the vault has since', 'a\r\nb\r\ntheirs', typed, 'a\r\nmine\r\nb\r\ntheirs'],
    ['a typed text in place of another', 'other', { ...typed, origin: null }, 'a\nmine\nb'],
    [
      'a description beside one that has changed',
      'theirs',
      { type: 'project_note_description', content: 'mine', base: '00000000', at: '2026-03-04 09:00' },
      'theirs\n\n> [!note] Edited in Tolvane 2026-03-04 09:00\n> mine\n',
    ],
  ])('%s', (_, text, operation, expected) => {
    vi.spyOn(console, 'info').mockImplementation(() => {})
    const applied = applyNoteOperation(text, operation)
    expect(applied).toEqual({ text: expected, changed: expected !== text })
    // The same edit can come by several roads.
    if (expected !== null) expect(applyNoteOperation(expected, operation)).toEqual({ text: expected, changed: false })
  })

  it('refuses a new note that not every device can hold', () => {
    expect(applyNoteOperation(null, { type: 'wiki_note_write', noteName: 'Q3: goals' })).toMatchObject({
      error: 'unportable_name',
    })
  })

  it('leaves every other byte of a note as it was', () => {
    // Most of these resemble the task without being it, and the fenced one even has its block id.
    // "```js" can't close a fence, so one above the task stays open, and the task must be ticked
    // all the same.
    const line = fc.constantFrom(
      '- [ ] 23:00 Other',
      '  - [x] sub ^tl-zz',
      '```js',
      '~~~\n- [ ] Dig ^tl-ab\n~~~',
      '| a | b |',
      'text  ',
      '',
      '# H',
      '\t- [ ] 9:00 Dig it',
    )
    fc.assert(
      fc.property(fc.array(line), fc.array(line), fc.constantFrom('\n', '\r\n'), (above, below, eol) => {
        // Line ends are replaced after joining, since one of the samples has line breaks inside
        // it. Otherwise a CRLF note would come out mixed.
        const whole = (mark: string) => [...above, `- [${mark}] Dig ^tl-ab`, ...below].join('\n').replaceAll('\n', eol)
        const operation: NoteOperation = { type: 'task_state', ...state, blockId: 'ab', taskHeading: '# H' }
        expect(applyNoteOperation(whole(' '), operation)).toEqual({ text: whole('x'), changed: true })
      }),
    )
  })
})

it('joins a day’s text from the planner with what its note holds by now, a task’s line as one', () => {
  const operation = {
    type: 'daily_note_write',
    date: '2026-03-11',
    origin: 'a\n- [ ] Call ^tl-aaaaaaaa',
    content: 'a\nmine\n- [x] Call ^tl-aaaaaaaa',
  } as const
  const textAfter = (text: string | null) => applyNoteOperation(text, operation)
  // The planner ticked the task while the vault reworded it. The block id pairs the two versions,
  // so one line keeps both changes instead of appearing twice.
  const joined = 'a\nmine\n- [x] Call the plumber ^tl-aaaaaaaa\ntheirs'
  expect(textAfter('a\n- [ ] Call the plumber ^tl-aaaaaaaa\ntheirs')).toEqual({ text: joined, changed: true })
  expect(textAfter(joined)).toEqual({ text: joined, changed: false })
  // Deleted meanwhile: only what is new comes back.
  expect(textAfter(null)).toEqual({ text: 'mine\n- [x] Call ^tl-aaaaaaaa', changed: true })
})
