// @vitest-environment happy-dom
import { act, cleanup, renderHook } from '@testing-library/react'
import { afterEach, expect, it } from 'vitest'
import { useKeptForm } from './useKeptForm'

afterEach(cleanup)

it('knows what a text was before it was changed, also after it has changed elsewhere', () => {
  // The argument is what the record holds when the form opens, which may differ from one opening
  // to the next.
  const open = (notes: string) => renderHook(() => useKeptForm('task:a', () => ({ title: 'Tea', notes })))
  const slip = open('milk')
  act(() => slip.result.current.change({ notes: 'milk\nbread' }))
  slip.unmount()

  const { result, unmount } = open('milk\neggs')
  expect(result.current.form.notes).toBe('milk\nbread')
  // The notes come from what was kept with the change, not from the newer record.
  expect(result.current.begunWith).toEqual({ title: 'Tea', notes: 'milk' })
  act(() => result.current.drop())
  expect(result.current.begunWith.notes).toBe('milk\neggs')
  unmount()
  // After `drop` nothing differs from the record, so closing the form clears what was kept.
  expect(open('milk').result.current.isLeftOver).toBe(false)
})
