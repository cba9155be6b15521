/*
 * Checks the order, the matching and the limits of searchLinkCandidates, with candidates whose
 * title is also their id.
 */
import { expect, it } from 'vitest'
import type { Task } from '../../tasks'
import type { LinkCandidate } from '../doWriting'
import { searchLinkCandidates } from './linkSearch'

const candidate = (title: string, where: LinkCandidate['where'] = 'plan', completed = false): LinkCandidate => ({
  task: { id: title, title, completed } as Task,
  where,
  path: null,
})

const found = (candidates: LinkCandidate[], text: string) =>
  searchLinkCandidates(candidates, text).map(({ task }) => task.title)

it('finds titles by their start, then by a later word, then by any part', () => {
  const candidates = [
    candidate('Compare offers'),
    candidate('Read a paper'),
    candidate('Paint', 'plan', true),
    candidate('Pack #travel', 'inbox'),
    candidate('Pay the rent'),
  ]
  // The first three begin with "pa": an open planned task, then one from the inbox, then a
  // completed one. "Read a paper" has it at a later word, "Compare" inside one.
  const all = ['Pay the rent', 'Pack #travel', 'Paint', 'Read a paper', 'Compare offers']
  expect(found(candidates, ' PA')).toEqual(all)
  // One letter is below the minimum of two.
  expect(found(candidates, 'p')).toEqual([])
  // The tag isn't part of the text that is searched.
  expect(found(candidates, 'travel')).toEqual([])
})

it('finds a word with accents by its plain letters', () => {
  const candidates = [candidate('Une réunion'), candidate('Réunion')]
  expect(found(candidates, 'reunion')).toEqual(['Réunion', 'Une réunion'])
})

it('offers six at most', () => {
  const candidates = Array.from({ length: 9 }, (_, index) => candidate(`Call ${index}`))
  expect(found(candidates, 'call')).toHaveLength(6)
})
