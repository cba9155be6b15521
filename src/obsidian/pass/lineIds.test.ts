import { expect, it } from 'vitest'
import { lineIds } from './lineIds'
import { noteLines } from './noteLines'

it('doesn’t take a line for the later form of another that stands beside it with a reference', () => {
  const lines = noteLines('- [ ] new title ^tl-abcd1234\n- [ ] old title', '2026-03-10')
  const [later, former] = [String(lines[0]?.task?.obsidianLegacyId), String(lines[1]?.task?.id)]
  const idsWith = (...shown: typeof lines) =>
    lineIds(
      [{ date: '2026-03-10', lines: shown }],
      id => (id === former ? later : id),
      () => false,
    )
  expect([...idsWith(...lines.slice(1)).values()]).toEqual([later])
  expect([...idsWith(...lines).values()]).not.toContain(later)
})
