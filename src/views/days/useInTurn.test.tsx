// @vitest-environment happy-dom
import { fireEvent, render, renderHook, screen } from '@testing-library/react'
import { beforeEach, expect, test, vi } from 'vitest'
import { useInTurn } from './useInTurn'

// Each press of a held key begins the transitions anew: none of them comes.
vi.mock('react', async importActual => ({ ...(await importActual<typeof import('react')>()), startTransition() {} }))

let time = 0

// A slow device.
beforeEach(() => {
  vi.spyOn(performance, 'now').mockImplementation(() => {
    time += 20
    return time
  })
})

test('all columns move on while a key is held down', () => {
  const hoursOf = (day: number) => [`${day} morning`, `${day} noon`, `${day} evening`]
  const { result, rerender } = renderHook(({ columns }) => useInTurn(columns), {
    initialProps: { columns: hoursOf(0) },
  })
  for (let day = 1; day <= 30; day++) rerender({ columns: hoursOf(day) })
  const [shown] = result.current
  expect(shown.map(column => Number.parseInt(column, 10) > 10)).toEqual([true, true, true])
})

test('a pull that begins while the next day comes changes that day', () => {
  const pull = vi.fn()
  function Day({ hours }: { hours: string[] }) {
    const [columns, onPress] = useInTurn(hours)
    return (
      <div {...onPress}>
        {columns.map((column, place) => (
          <button key={place} type="button" onPointerDown={() => pull(column)}>
            {column}
          </button>
        ))}
      </div>
    )
  }
  const { rerender } = render(<Day hours={['Monday morning', 'Monday noon']} />)
  rerender(<Day hours={['Tuesday morning', 'Tuesday noon']} />)
  fireEvent.pointerDown(screen.getByText('Monday noon'))
  expect(pull).toHaveBeenCalledExactlyOnceWith('Tuesday noon')
})
