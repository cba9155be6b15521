import { expect, it } from 'vitest'
import { cardKey, giveNewIds, presentId } from './newIds'

it('knows a task that has got its former id back, also while no list holds it', () => {
  giveNewIds([{ id: 'a', successor: 'b' }], [])
  giveNewIds([{ id: 'b', successor: 'a' }], [])
  expect([presentId('a'), presentId('b')]).toEqual(['a', 'a'])
})

it('gives no two cards one key when lines of one title get references one after the other', () => {
  const cards = ['first line', 'second line'].map(id => ({ id, title: 'Gym' }))
  for (const { id } of cards) {
    giveNewIds([], [{ id: 'gym', title: 'Gym' }])
    giveNewIds([{ id: 'gym', successor: id }], cards)
  }
  expect(cards.map(cardKey)).toEqual(['first line', 'gym'])
})
