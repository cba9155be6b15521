/*
 * Checks how withOwnKeys joins the keys of two copies, and that it hands back the very same object
 * when nothing is gained.
 */
import { expect, it } from 'vitest'
import { readSettings, withOwnKeys } from './settings'

it('keeps the keys of two copies that were paired anew without each other', () => {
  const settingsWith = (...generations: string[]) =>
    readSettings({ keys: Object.fromEntries(generations.map(name => [name, `key of ${name}`])) })
  const [own, stored] = [settingsWith('first', 'second'), settingsWith('first', 'third')]
  const both = withOwnKeys(stored, own)
  expect(Object.keys(both.keys)).toEqual(['second', 'first', 'third'])
  // So that two copies don't go on writing to each other.
  expect(withOwnKeys(both, own)).toBe(both)
  // Five keys are all that withKeys keeps, so the joined count can't exceed the stored one.
  const full = settingsWith('3', '4', '5', '6', '7')
  expect(withOwnKeys(full, own)).toBe(full)
})
