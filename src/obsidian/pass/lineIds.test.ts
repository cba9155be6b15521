/*
 * Checks who gets an id when several lines lay claim to it, with stubs that lead old ids to a
 * successor.
 */
import { expect, it } from 'vitest'
import type { Task } from '../../tasks'
import { noteLines } from '../../vaultText/lines/noteLines'
import { lineIds } from './lineIds'

it.each([
  ['a reference', ' ^tl-abcd1234'],
  ['the day of its completion', ' ✅ 2026-03-10'],
])('doesn’t take a line for the later form of another that stands beside it with %s', (_, suffix) => {
  const [bare] = noteLines('- [ ] new title', '2026-03-10')
  const lines = noteLines(`- [ ] new title${suffix}\n- [ ] old title`, '2026-03-10')
  const [later, former] = [String(bare?.task?.id), String(lines[1]?.task?.id)]
  const idsWith = (...shown: typeof lines) =>
    lineIds(
      [{ date: '2026-03-10', lines: shown }],
      id => (id === former ? later : id),
      () => undefined,
    )
  // Alone, the old title follows its id to the successor.
  expect([...idsWith(...lines.slice(1)).values()]).toEqual([later])
  // Here the successor is also the former id of the line with the suffix, so the old title is
  // numbered 2 and gets another id.
  expect([...idsWith(...lines).values()]).not.toContain(later)
})

it('gives an id that two lines go back to to the one that has the title of its task', () => {
  const lines = noteLines('- [ ] other\n- [ ] title', '2026-03-10')
  const former = lines.map(({ task }) => String(task?.id))
  const task = { id: 'now', obsidianRawTitle: 'title' } as unknown as Task
  // Both lines lead to 'now'. The first one's title differs from the task's, so it has to wait and
  // then finds the id taken.
  const ids = lineIds(
    [{ date: '2026-03-10', lines }],
    id => (former.includes(id) ? 'now' : id),
    id => (id === 'now' ? task : undefined),
  )
  expect(lines.map(line => ids.get(line) === 'now')).toEqual([false, true])
})
