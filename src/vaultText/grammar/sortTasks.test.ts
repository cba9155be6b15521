/*
 * Checks how tasks below a chosen heading are put in order of time, in two situations. Where only
 * tasks stand there, `sortTasksUnderHeading` sorts them all; where other text stands between them,
 * `orderOfTasks` moves just the task whose time has changed, and `withNewTask` finds the place for
 * a new one. The second group works on one shared `diary`, whose line positions the expected
 * results count on.
 */
import fc from 'fast-check'
import { describe, expect, it } from 'vitest'
import { orderOfTasks, sortTasksUnderHeading, withNewTask } from './sortTasks'

const noteDate = '2026-03-04'

describe('tasks alone below a heading stand in the order of the day', () => {
  const sorted = (...lines: string[]) => sortTasksUnderHeading(['## Tasks', ...lines], '## Tasks', noteDate).slice(1)

  // A task without a time sorts behind those that have one. In the first case the blank line
  // between the tasks goes, and one is put back because the last task would otherwise touch "##
  // Notes". In the second, 2:00pm sorts as 14:00, behind 9:30.
  it.each([
    [
      'above one blank line',
      ['- [ ] 14:00 B', '- [ ] A', '', '- [ ] 09:30 C', '## Notes'],
      ['- [ ] 09:30 C', '- [ ] 14:00 B', '- [ ] A', '', '## Notes'],
    ],
    [
      'with what is indented below them',
      ['- [ ] 2:00pm B', '  - [ ] 08:00 b', '', '  remark', '\t```', 'code', '', '\t```', '- [ ] 9:30 C', ''],
      ['- [ ] 9:30 C', '- [ ] 2:00pm B', '  - [ ] 08:00 b', '', '  remark', '\t```', 'code', '', '\t```', ''],
    ],
    ['and as they are when nothing has to move', ['', '- [ ] A', '', '', 'x', ''], ['', '- [ ] A', '', '', 'x', '']],
    ['unless there is more', ['- [ ] 14:00 B', 'text', '- [ ] 9:30 C'], ['- [ ] 14:00 B', 'text', '- [ ] 9:30 C']],
  ])('%s', (_, lines, expected) => {
    expect(sorted(...lines)).toEqual(expected)
  })

  it('loses no line', () => {
    const line = fc.constantFrom('- [ ] 9:00 a', '- [x] b', '  - [ ] 7:00 c', '\tremark', '', '  ```')
    fc.assert(
      fc.property(fc.array(line), lines => {
        // Blank lines are left out of the comparison, as sorting may drop or add them.
        const said = (text: string[]) => text.filter(Boolean).toSorted()
        const once = sorted(...lines)
        expect(said(once)).toEqual(said(lines))
        expect(sorted(...once)).toEqual(once)
      }),
    )
  })
})

/**
 * The fence holds a task and a second "## Tasks" that must count as neither task nor heading.
 */
const diary = `# Wednesday
- [ ] 8:00 Elsewhere
## Tasks
Today is busy:

- [ ] 9:00 Run
It rained.

- [ ] 11:00 Gym
  with Ana
Good run.
\`\`\`
- [ ] 7:00 example

## Tasks
\`\`\`

A remark.

- [ ] 14:00 Walk
  - [ ] 15:00 map
  - [ ] 16:00 shoes
### Evening
- [ ] 18:00 Cook

> quote
- [ ] 20:00 Read
## Notes
- [ ] 7:00 Below`.split('\n')

/** A task with what belongs to it. */
const gym = ['- [ ] 11:00 Gym', '  with Ana', 'Good run.', '```', '- [ ] 7:00 example', '', '## Tasks', '```']

describe('in a diary, only one task moves', () => {
  const retimed = (from: string, to: string) => {
    const lines = diary.map(line => (line === from ? to : line))
    return orderOfTasks(lines, diary, '## Tasks', noteDate).map(index => lines[index] ?? '')
  }

  // A task stays unless it passes one of its like: 10:30 is still before Gym at 11:00, and Cook at
  // 8:00 still before Read. "Run far" keeps its time, and "Elsewhere" stands outside the section.
  it.each([
    ['- [ ] 9:00 Run', '- [x] 9:00 Run far ^tl-aa'],
    ['- [ ] 9:00 Run', '- [ ] 10:30 Run'],
    ['- [ ] 14:00 Walk', '- [ ] Walk'],
    ['  - [ ] 15:00 map', '  - [ ] 8:00 map'],
    ['- [ ] 18:00 Cook', '- [ ] 8:00 Cook'],
    ['- [ ] 8:00 Elsewhere', '- [ ] 23:00 Elsewhere'],
  ])('and none when %s becomes %s', (from, to) => {
    expect(retimed(from, to)).toEqual(diary.map(line => (line === from ? to : line)))
  })

  it('with all that belongs to it, before the first that comes later', () => {
    const [first, ...rest] = gym
    expect(first && retimed(first, '- [ ] 8:30 Gym')).toEqual([
      ...diary.slice(0, 5),
      ...['- [ ] 8:30 Gym', ...rest],
      ...diary.slice(5, 8),
      ...diary.slice(8 + gym.length),
    ])
  })

  // Run at 22:00 passes Gym and Walk, so it goes behind Walk and its indented lines, not below
  // "### Evening". The blank line after "It rained." stays behind.
  it('or behind the last, below the same heading and the same line', () => {
    const end = diary.indexOf('### Evening')
    const run = ['- [ ] 22:00 Run', 'It rained.']
    expect(retimed('- [ ] 9:00 Run', '- [ ] 22:00 Run')).toEqual([
      ...diary.slice(0, 5),
      ...diary.slice(7, end),
      ...run,
      ...diary.slice(end),
    ])
    const map = diary.indexOf('  - [ ] 15:00 map')
    expect(retimed('  - [ ] 15:00 map', '  - [ ] 19:00 map')).toEqual(
      diary.with(map, '  - [ ] 16:00 shoes').with(map + 1, '  - [ ] 19:00 map'),
    )
  })

  it.each([
    ['before the first that comes later', '- [ ] 10:00 New', '- [ ] 11:00 Gym'],
    ['behind the last, above the first deeper heading', '- [ ] New', '### Evening'],
  ])('in, %s', (_, line, next) => {
    const added = withNewTask(diary, '## Tasks', line, noteDate)
    expect(added).toEqual(diary.toSpliced(diary.indexOf(next), 0, line))
  })

  it('in, right below a heading without tasks', () => {
    // "Read" belongs to the deeper heading, so "# Day" has no task of its own to go by.
    expect(withNewTask(['# Day', '', 'Rain.', '## Evening', '- [ ] Read'], '# Day', '- [ ] New', noteDate)).toEqual([
      ...['# Day', '- [ ] New', '', 'Rain.', '## Evening', '- [ ] Read'],
    ])
    expect(withNewTask(['Rain.'], '# Day', '- [ ] New', noteDate)).toBeNull()
  })
})
