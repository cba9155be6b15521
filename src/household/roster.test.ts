/*
 * Checks how entries of one name are told apart by their marks and dates, on one small list.
 */
import { expect, it } from 'vitest'
import { othersThan, removedNamesake, wasTwin } from './roster'

const at = (minute: number) => `2026-03-11T09:0${minute}:00.000Z`
const user = (syncId: string, name: string, minute: number, deleted?: boolean) => ({
  syncId,
  name,
  updatedAt: at(minute),
  deleted,
})
/**
 * Four of them count as one name, since case and outer spaces don't matter.
 */
const users = [
  user('first', 'Bo', 1, true),
  user('last', 'bo ', 5, true),
  user('twin', 'Bo', 2),
  user('new', 'Bo', 8),
  user('cleo', 'Cleo', 1),
]

it('finds whom a name may mean that is typed again: the one removed last', () => {
  expect(removedNamesake(users, 'BO')?.syncId).toBe('last')
  expect(removedNamesake(users, 'Cleo')).toBeUndefined()
})

it('tells an entry that stood beside the removed one from somebody new of the same name', () => {
  // The entry 'last' was removed at minute 5: the twin of minute 2 stood beside it, the one of
  // minute 8 came later.
  expect(['twin', 'new', 'cleo'].map(id => wasTwin(users, 'last', id))).toEqual([true, false, false])
  expect(wasTwin(users, 'twin', 'new')).toBe(false)
  expect(wasTwin(users, 'of an earlier list', 'new')).toBe(true)
  expect(wasTwin([], 'of an earlier list', 'new')).toBe(false)
})

it('takes nobody who stands in the list twice for somebody else', () => {
  // Leaving out 'twin' leaves out 'new' as well, as they share a name.
  expect(['twin', 'cleo'].map(id => othersThan(users, [id]))).toEqual([['cleo'], ['twin', 'new']])
  expect(othersThan(users, [])).toEqual([])
})
