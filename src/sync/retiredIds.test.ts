import { expect, it } from 'vitest'
import type { Task } from '../tasks'
import { followRetiredChain, recordRetirements, redirectRetiredTasks } from './retiredIds'

const retired = (successor: string, day = 1) => ({ successor, retiredAt: `2026-03-0${day}T00:00:00.000Z` })
const task = (id: string, title: string, minute = 0, fields: Partial<Task> = {}): Task => ({
  id,
  title,
  lastModified: `2026-03-01T10:0${minute}:00.000Z`,
  ...fields,
})

it.each([
  ['a chain', { x: retired('y'), y: retired('z') }, 'z'],
  ['a circle', { x: retired('y'), y: retired('x') }, 'y'],
  ['an invalid entry', { x: { successor: 'y', retiredAt: 'once' } }, null],
])('follows %s', (_, map, successor) => {
  expect(followRetiredChain(map, 'x')).toBe(successor)
})

it('folds a newer copy into its living successor, which stays itself', () => {
  const map = { x: retired('z'), gone: retired('nowhere') }
  const successor = task('z', 'Old', 1, { obsidianBlockId: 'z', notes: 'Old' })
  const list = [task('x', 'New', 2, { obsidianRawTitle: 'x' }), successor, task('gone', 'Stays')]
  const folded = redirectRetiredTasks(list, map, new Set(['z', 'gone']))
  expect(
    folded.map(({ id, title, obsidianBlockId, obsidianRawTitle }) => [id, title, obsidianBlockId, obsidianRawTitle]),
  ).toEqual([
    ['z', 'New', 'z', undefined],
    ['gone', 'Stays', undefined, undefined],
  ])
  expect(redirectRetiredTasks(list, map, new Set())).toBe(list)
})

it('keeps the later of two retirements', () => {
  const map = recordRetirements(
    { a: retired('old', 1), b: retired('late', 3) },
    ['a', 'b'],
    'new',
    retired('', 2).retiredAt,
  )
  expect([map.a?.successor, map.b?.successor]).toEqual(['new', 'late'])
})
