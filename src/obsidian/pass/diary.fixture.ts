import { addDays } from '../../lib/civilDate'

// A diary as people keep one: tasks between remarks, tables, quotes and code.

/** A task's line, and what belongs to it. */
export type TaskBlock = string[]

export interface DiaryDay {
  date: string
  text: string
  /** Below the heading, in its text's order. */
  tasks: TaskBlock[]
  /** Nothing but tasks stands below the heading. */
  isList: boolean
}

const fence = '```'

/** By turns, so that each meets each other within a year. The number makes its title unique. */
const taskForms: ((number: string) => TaskBlock)[] = [
  number => [`- [ ] 14:00 Walk ${number}`],
  number => [
    `- [ ] 10:00 Gym ${number}`,
    ...['Good run.', `${fence}sh`, '# warm up', '- [ ] 7:00 an example', '', 'run --far', fence],
  ],
  number => [`- [ ] Tidy ${number}`, '\t- with a list  ', '', '\tand a remark'],
  number => [`- [x] 9:00pm Read ${number} ✅ 2026-01-02 ^tl-read${number.padStart(4, '0')}`],
  number => [`- [ ] 08:30-09:15 Call ${number} 📅 2026-05-01`, '  1. ask for the key', '  2. and the price'],
]

const remarks = [
  ['Today is busy:', ''],
  ['| what | when |', '|---|---|', '| - [ ] 9:00 tea | now |', ''],
  ['> [!note] A thought', '> - [ ] 6:00 said somebody', ''],
  ['~~~', '## Tasks', '- [ ] 5:00 an older example', '~~~', ''],
  ['- milk', '- [a link](https://example.org)', '', '***', ''],
  ['It rained.  ', 'All day.', '', ''],
]

const turn = <T>(forms: readonly T[], index: number): T => forms[index % forms.length] as T

function diaryDay(date: string, index: number): DiaryDay {
  const isList = index % 4 === 3
  const tasks = [0, 1, 2].map(place => turn(taskForms, index + place * (1 + (index % 3)))(`${index * 3 + place}`))
  const listed = tasks.map(([line = '', ...rest]) => [line, ...rest.filter(other => /^\s+\S/.test(other))])
  const below = isList
    ? listed.flat()
    : [
        ...turn(remarks, index),
        ...tasks.flatMap((task, place) => [...task, '', ...turn(remarks, index + 2 + place * 5)]),
        ...['### Evening', `- [ ] 19:00 Cook ${index * 3}`, `  - [ ] 18:00 Shop ${index * 3}`, '', 'Late.'],
      ]
  const text = [
    ...['---', `created: ${date}`, '---', `# ${date}`, ...turn(remarks, index + 1)],
    ...['## Tasks', ...below, '', '## Log', '- 9:00 woke up', `- [ ] Elsewhere ${index}`, ''],
  ].join('\n')
  return { date, text, tasks: isList ? listed : tasks, isList }
}

export const diaryOf = (firstDate: string, days: number): DiaryDay[] =>
  Array.from({ length: days }, (_, index) => diaryDay(addDays(firstDate, index), index))
