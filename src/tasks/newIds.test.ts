import { expect, it } from 'vitest'
import { giveNewIds, presentId } from './newIds'

it('knows a task that has got its former id back, also while no list holds it', () => {
  giveNewIds([{ id: 'a', successor: 'b' }], [])
  giveNewIds([{ id: 'b', successor: 'a' }], [])
  expect([presentId('a'), presentId('b')]).toEqual(['a', 'a'])
})
