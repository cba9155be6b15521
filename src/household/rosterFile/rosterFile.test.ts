/*
 * Pins down how the device's list and the file's are merged, compared and written. Merging goes by
 * the later moment, comparing ignores the order of the people, and a file that can't be read
 * counts as empty. The cases call the functions directly, without any storage.
 */
import { expect, it } from 'vitest'
import { mergeRoster, missingIn, readRosterFile, rosterFilePath, rosterFileText } from './rosterFile'

/**
 * Two digits keep the stamps in order of time when `mergeRoster` compares them as plain text.
 */
const at = (minute: number) => `2026-03-11T09:${String(minute).padStart(2, '0')}:00.000Z`
/**
 * The entry's own `id` differs from its `syncId`: files know people by the latter, and a merge has
 * to keep the former.
 */
const ann = { id: '1', syncId: 'ann', name: 'Ann', updatedAt: at(5) }

it.each([
  ['a later name', { id: 'ann', name: 'Anna', updatedAt: at(6) }, [{ ...ann, name: 'Anna', updatedAt: at(6) }]],
  ['no other name of the same moment', { id: 'ann', name: 'Anna', updatedAt: at(5) }, [ann]],
  ['no name without a moment', { id: 'ann', name: 'Anna' }, [ann]],
  ['somebody new', { id: 'bo', name: 'Bo' }, [ann, { id: 'bo', syncId: 'bo', name: 'Bo' }]],
  [
    'a removal',
    { id: 'ann', name: 'Ann', updatedAt: at(6), deleted: true },
    [{ ...ann, updatedAt: at(6), deleted: true }],
  ],
])('takes %s from the file', (_, user, merged) => {
  expect(mergeRoster([ann], [user])).toEqual(merged)
})

it('brings somebody back who was removed earlier, and leaves a list alone that holds all', () => {
  const [back] = mergeRoster([{ ...ann, deleted: true }], [{ id: 'ann', name: 'Ann', updatedAt: at(7) }])
  expect(back?.deleted).toBeUndefined()
  const local = [ann]
  // The same array, not just an equal one: `takeInRoster` tells by identity whether anything has
  // changed.
  expect(mergeRoster(local, [{ id: 'ann', name: 'Ann', updatedAt: at(4) }])).toBe(local)
})

it('is written only when something is missing in it, in whatever order it stands there', () => {
  const people = [ann, { id: 'bo', name: 'Bo', updatedAt: at(1), deleted: true }]
  const text = rosterFileText(people, new Date(at(9)))
  expect(JSON.parse(text)).toEqual({
    version: 1,
    users: [
      { id: 'ann', name: 'Ann', updatedAt: at(5) },
      { id: 'bo', name: 'Bo', updatedAt: at(1), deleted: true },
    ],
    updated_at: at(9),
  })
  expect(missingIn(readRosterFile(text), people.toReversed())).toBeNull()
  // Somebody whom only the file has is a difference too. The answer begins with the file's stamp,
  // here minute 9.
  expect(missingIn(readRosterFile(text), [ann])).toContain(at(9))
  // The last one is valid JSON, so it gets past the parser and is turned down as no list.
  for (const unreadable of [null, '{"users":[{', '<!doctype html>', '{"users":{}}']) {
    expect(readRosterFile(unreadable).users).toEqual([])
  }
})

it.each([
  [undefined, 'ZELVO/users/zelvo-users.json'],
  [' ', 'ZELVO/users/zelvo-users.json'],
  ['/home/people//', 'home/people/zelvo-users.json'],
])('stands in the folder %s', (usersPath, path) => expect(rosterFilePath(usersPath)).toBe(path))
