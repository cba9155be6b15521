// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { useState } from 'react'
import { afterEach, expect, it, vi } from 'vitest'
import { Classic } from '../classic/classicForm'
import { HabitCountEditor } from '../classic/panel/HabitCountEditor'
import { FeatureProvider } from '../core/contexts'
import type { Habit } from '../routines'

const water: Habit = { id: 'water', name: 'Water', icon: 'Target', color: 'blue', type: 'doMore', target: 8 }

afterEach(() => {
  cleanup()
  vi.useRealTimers()
})

it('sets the count that was typed, and none when the field is left as it was', () => {
  // Only the date is faked, two minutes before midnight on 11 March (months count from 0); timers
  // run as usual.
  vi.useFakeTimers({ now: new Date(2026, 2, 11, 23, 58), toFake: ['Date'] })
  const setHabitCount = vi.fn()
  // Replaced at each render by the setter of the editor's parent, so that the test can change the
  // count from outside the field.
  let countElsewhere = (_count: number) => {}
  function Editor() {
    const [count, setCount] = useState(3)
    countElsewhere = setCount
    return (
      <FeatureProvider value={{ getTodayHabitCount: () => count } as never}>
        <Classic form="desktop" actions={{ setHabitCount } as never} places={{} as never}>
          <HabitCountEditor habit={water} anchor={document.body} onClose={() => {}} />
        </Classic>
      </FeatureProvider>
    )
  }
  render(<Editor />)
  const openField = (count: string) => {
    fireEvent.click(screen.getByRole('button', { name: count }))
    return screen.getByRole('spinbutton')
  }

  const untouched = openField('3')
  // Another window has counted, or it is the next morning.
  act(() => countElsewhere(5))
  // The field was opened at 3 and the count is now 5. Leaving it untouched may not write the 3
  // back over it.
  fireEvent.blur(untouched)
  expect(setHabitCount).not.toHaveBeenCalled()

  const field = openField('5')
  fireEvent.change(field, { target: { value: '7' } })
  // Midnight passes between typing and leaving. The 7 still goes to 11 March, the day on which the
  // field was opened, and not to the 12th.
  vi.setSystemTime(new Date(2026, 2, 12, 0, 2))
  fireEvent.blur(field)
  expect(setHabitCount.mock.calls).toEqual([['water', 7, '2026-03-11']])
})
