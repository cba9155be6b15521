/*
 * Tests that present ids and card keys stay right while tasks pass ids to each other. The maps
 * behind them belong to the module and are not reset between cases, so each case uses ids of its
 * own.
 */
import { expect, it } from 'vitest'
import { cardKey, followNewIds, giveNewIds, presentId } from './newIds'

it('knows a task that has got its former id back, also while no list holds it', () => {
  giveNewIds([{ id: 'a', successor: 'b' }], [])
  giveNewIds([{ id: 'b', successor: 'a' }], [])
  expect([presentId('a'), presentId('b')]).toEqual(['a', 'a'])
})

it('lets tasks with one title pass their ids on, each by one step and with its card', () => {
  const followed: unknown[] = []
  // Followers run before returned ids are forgotten, so all three former ids still lead one step
  // on. Afterwards only 16:00 does, as the other two are borne by tasks again.
  const stop = followNewIds(() => followed.push(...['10:00', '13:00', '16:00'].map(presentId)))
  const pills = ['line', '10:00', '13:00'].map(id => ({ id, title: 'Pill' }))
  const renamed = ['10:00', '13:00', '16:00'].map((id, index) => ({ id, successor: pills[index]?.id ?? '' }))
  giveNewIds(renamed, pills)
  stop()
  expect(followed).toEqual(['line', '10:00', '13:00'])
  expect([...pills.map(cardKey), presentId('16:00')]).toEqual(['10:00', '13:00', '16:00', '13:00'])

  // A fourth one is written.
  const all = [...pills, { id: '16:00', title: 'Pill' }]
  // The new task needs the key 16:00, which the card of 13:00 holds. That one falls back to its
  // own id, which frees the next, and so on down to the first.
  giveNewIds([], all)
  expect(new Set(all.map(cardKey)).size).toBe(4)
})

it('gives no two cards one key when lines of one title get references one after the other', () => {
  const cards = ['first line', 'second line'].map(id => ({ id, title: 'Gym' }))
  for (const { id } of cards) {
    giveNewIds([], [{ id: 'gym', title: 'Gym' }])
    giveNewIds([{ id: 'gym', successor: id }], cards)
  }
  expect(cards.map(cardKey)).toEqual(['first line', 'gym'])
})
