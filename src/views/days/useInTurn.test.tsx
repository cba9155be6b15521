// @vitest-environment happy-dom
import { renderHook } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { useInTurn } from './useInTurn'

// Each press of a held key begins the transitions anew: none of them comes.
vi.mock('react', async importActual => ({ ...(await importActual<typeof import('react')>()), startTransition() {} }))

let time = 0

test('all columns move on while a key is held down on a slow device', () => {
  vi.spyOn(performance, 'now').mockImplementation(() => {
    time += 20
    return time
  })
  const hoursOf = (day: number) => [`${day} morning`, `${day} noon`, `${day} evening`]
  const { result, rerender } = renderHook(({ columns }) => useInTurn(columns), {
    initialProps: { columns: hoursOf(0) },
  })
  for (let day = 1; day <= 30; day++) rerender({ columns: hoursOf(day) })
  const [shown] = result.current
  expect(shown.map(column => Number.parseInt(column, 10) > 10)).toEqual([true, true, true])
})
