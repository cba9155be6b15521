import { expect, test } from 'vitest'
import { jsonSlice } from '../core/storedSlice'
import { addTo, type Beside, collectSlices, joined } from './features'
import { fakeState } from './stored/plannerStore.fixture'

const notes = () => ({ notes: 'Tea', slices: [jsonSlice('notes', fakeState(''))] })

test('a feature that is stored joins the others, unless it comes too late to be saved', () => {
  const { stored, allSlices } = collectSlices()
  expect(joined(stored(notes()), { sounds: true })).toMatchObject({ notes: 'Tea', sounds: true })
  expect(allSlices().map(({ key }) => key)).toEqual(['notes'])
  expect(() => stored(notes())).toThrow()
})

test('what would be lost without a word does not compile', () => {
  // @ts-expect-error its slices would not be saved
  joined({ sounds: true }, notes())
  // @ts-expect-error the second would replace the first
  joined({ sounds: true }, { sounds: false })
  const planner = joined({ sounds: true })
  addTo(planner, { notes: 'Tea' })
  expect(planner.notes).toBe('Tea')
  // @ts-expect-error and whoever has taken the first would find it changed
  addTo(planner, { sounds: false })
  // @ts-expect-error so it would where a hook takes both contexts
  joined({ sounds: true }) satisfies Beside<{ sounds: boolean }>
  joined({ sounds: true }) satisfies Beside<{ sounds: boolean; notes: string }, 'sounds'>
})
