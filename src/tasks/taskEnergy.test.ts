/*
 * Checks that whole words or tags in a title decide the energy, unless the task names its own.
 */
import { expect, test } from 'vitest'
import { taskEnergyOf } from './taskEnergy'

test.each([
  ['Yoga, then tea', 'restore'],
  ['Talk with Ann #lunch', 'restore'],
  ['Order runner’s shoes', 'effort'],
])('%s: %s', (title, energy) => {
  expect(taskEnergyOf({ title })).toBe(energy)
  expect(taskEnergyOf({ title, energy: 'effort' })).toBe('effort')
})
