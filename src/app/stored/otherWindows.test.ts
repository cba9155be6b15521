// @vitest-environment happy-dom
import { expect, it } from 'vitest'
import { jsonSlice } from '../../core/storedSlice'
import { noteRetirements } from '../../sync'
import { cardKey, deletedTaskIdsKey, presentId, type Task } from '../../tasks'
import { type KnownTexts, loadPlanner } from './loadPlanner'
import { takeOver } from './otherWindows'
import { fakeState, fakeStore } from './plannerStore.fixture'

it('goes on with what is open for a task to which another window has given a new id', () => {
  const task = (id: string): Task => ({ id, title: 'Gym' })
  const day = fakeState<Task[]>([])
  // This deletedIds key is how takeOver knows that a unit holds tasks; without it, no new ids
  // would be passed on.
  const slices = [jsonSlice('day', day, { deletedIds: deletedTaskIdsKey })]
  const store = fakeStore({ day: JSON.stringify([task('former')]) })
  const known: KnownTexts = new Map()
  // Loading makes the text with 'former' the last known one, from which the merge tells what the
  // other window changed.
  loadPlanner(slices, store, known)

  // The retirement has to be noted before takeOver, which reads it to link the vanished 'former'
  // with 'present'.
  noteRetirements([{ id: 'former', successor: 'present', retiredAt: new Date().toISOString() }])
  store.write('day', JSON.stringify([task('present')]))
  takeOver(slices, store, known)
  expect(day.now()).toEqual([task('present')])
  expect(presentId('former')).toBe('present')
  expect(cardKey(task('present'))).toBe('former')

  // Another line of the same title has got the former id: no two cards may have one key.
  store.write('day', JSON.stringify([task('present'), task('former')]))
  // Now 'former' is the id of a task in the list again, so 'present' has to give up the borrowed
  // key and use its own.
  takeOver(slices, store, known)
  expect(day.now().map(cardKey)).toEqual(['present', 'former'])
})

it('takes an earlier copy to which somebody has gone back, and keeps what was typed since', () => {
  const at = (seconds: number) => new Date(Date.now() + seconds * 1000).toISOString()
  const day = fakeState<Task[]>([])
  const slices = [jsonSlice('day', day, { deletedIds: deletedTaskIdsKey })]
  const imported = { id: 'a', title: 'Theirs', lastModified: at(-6) }
  const store = fakeStore({ day: JSON.stringify([imported, { ...imported, id: 'b' }]) })
  const known: KnownTexts = new Map()
  loadPlanner(slices, store, known)
  const typed = { id: 'c', title: 'Typed', lastModified: at(-1) }
  // The typed task goes into the state only; the store doesn't have it when the other window
  // writes.
  day([...day.now(), typed])

  // The note puts the return at two seconds ago. The imported copy of 'a', stamped six seconds
  // ago, gives way to the own one, though that is stamped sixty seconds ago. 'b' goes, and 'c',
  // stamped one second ago, is later than the return and stays.
  store.write('hush-before-import', JSON.stringify({ exportedAt: at(-2) }))
  const own = { id: 'a', title: 'Own', lastModified: at(-60) }
  store.write('day', JSON.stringify([own]))
  takeOver(slices, store, known)
  expect(day.now()).toEqual([own, typed])
})
