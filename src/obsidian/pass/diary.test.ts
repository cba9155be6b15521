/*
 * Runs a year of mixed notes through the planner and checks that each change reaches its own line
 * while the rest of the text stays the same to the byte. `change` alters one task and hands back
 * its check, which has to wait until the pass has written the note. Ten days share a pass, and the
 * checks compare with the texts from before it.
 */
import { expect, it } from 'vitest'
import type { Task } from '../../tasks'
import { applyNoteOperation } from '../../vaultText/notes/applyNoteOperation'
import { type DiaryDay, diaryOf } from './diary.fixture'
import { plannerWithVault } from './planner.fixture'

const diary = diaryOf('2025-03-11', 365)

function plannerWithDiary() {
  const planner = plannerWithVault()
  planner.set({ settings: { ...planner.state().settings, taskHeading: '## Tasks' } })
  for (const { date, text } of diary) planner.save(text, date)
  return planner
}

const wordsOf = (line = '') => line.match(/[A-Z][a-z]+ \d+/)?.[0] ?? ''

/** The text without these lines, which stand there one after the other. */
function without(text: string, run: string[]): string {
  // The added line breaks let the run match whole lines only, also at the start and the end of the
  // text. Two parts mean that it stands there exactly once.
  const parts = `\n${text}\n`.split(`\n${run.join('\n')}\n`)
  expect(parts).toHaveLength(2)
  return parts.join('\n')
}

const deeds: { changes(task: Task, title: string): Partial<Task>; line: RegExp }[] = [
  { changes: ({ completed }) => ({ completed: !completed }), line: /^- \[[x ]\] / },
  { changes: (_, title) => ({ title: `Really ${title} #obsidian` }), line: /Really / },
  { changes: () => ({ startTime: '07:15', isAllDay: false }), line: /^- \[.\] 07:15/ },
  { changes: () => ({ startTime: '22:45', isAllDay: false }), line: /^- \[.\] 22:45/ },
]

it('brings a year’s diary through ticks, new titles and new times, to the byte', () => {
  const planner = plannerWithDiary()
  // Reading the notes for the first time must not alter them.
  expect(planner.pass().writes).toEqual([])

  let moved = 0
  function change({ date, tasks, isList }: DiaryDay, index: number): () => void {
    const [line = '', ...rest] = tasks[index % 3] ?? []
    const title = wordsOf(line)
    const task = planner.task(title)
    // The last two deeds set a time, so they are kept for tasks with a day; others get a tick or a
    // title.
    const kind = task?.date ? index % deeds.length : index % 2
    const deed = deeds[kind]
    if (!task || !deed) throw new TypeError(`No task: ${title}`)
    const before = planner.read(date) ?? ''
    planner.change(title, deed.changes(task, title))
    return () => {
      const after = planner.read(date) ?? ''
      const next = after.split('\n').find(other => wordsOf(other.replace('Really ', '')) === title) ?? ''
      expect(next).toMatch(deed.line)
      const inPlace = before.replace(line, next)
      // A tick or a title leaves the line where it is. A new time may move it: in a bare list
      // among its neighbours, elsewhere together with the lines that belong to it.
      if (kind < 2) expect(after).toBe(inPlace)
      else if (isList) expect(after.split('\n').sort()).toEqual(inPlace.split('\n').sort())
      else expect(without(after, [next, ...rest])).toBe(without(before, [line, ...rest]))
      if (after !== inPlace && !isList) moved++
      // The vault's plugin comes to the same.
      const write = { type: 'daily_note_write', date, origin: before, content: after } as const
      expect(applyNoteOperation(before, write)).toEqual({ text: after, changed: true })
    }
  }
  const chosen = diary.filter((_, index) => index % 3 === 0)
  for (let from = 0; from < chosen.length; from += 10) {
    const some = chosen.slice(from, from + 10)
    const checks = some.map((day, index) => change(day, from + index))
    expect(planner.pass().writes.map(({ date }) => date)).toEqual(some.map(({ date }) => date))
    for (const check of checks) check()
  }
  expect(chosen.length).toBeGreaterThan(100)
  // Without this, the test would also pass if no line ever changed its place.
  expect(moved).toBeGreaterThan(10)
  const changed = new Set(chosen)
  expect(diary.filter(day => !changed.has(day) && planner.read(day.date) !== day.text)).toEqual([])
})
