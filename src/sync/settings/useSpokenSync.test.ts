// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { spokenLineId } from '../../ui/sayAloud'
import { useSpokenSync } from './useSpokenSync'

// Only the wording of times is replaced, by plain String; the rest of the core module stays real.
vi.mock('../../core', async load => ({ ...(await load<object>()), useMomentText: () => String }))

it('says a failure that is still there after another try, and leaves a new one to itself', async () => {
  document.body.innerHTML = `<p id="${spokenLineId}"></p>`
  let failure: string | null = null
  const { result, rerender } = renderHook(() =>
    useSpokenSync(
      async () => {
        // The failure is rendered before the try ends, as in the page, so the hook compares it
        // with the one from before the press.
        failure = 'No answer'
        rerender()
      },
      failure,
      null,
    ),
  )
  // Null before and "No answer" after is a new failure, so nothing is said. The second press finds
  // the same words before and after, and they are spoken.
  await act(() => result.current())
  expect(document.body.textContent).toBe('')
  await act(() => result.current())
  expect(document.body.textContent).toBe('No answer')
})
