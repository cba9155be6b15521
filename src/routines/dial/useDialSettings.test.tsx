// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { expect, it } from 'vitest'
import { useDialSettings } from './useDialSettings'

it('keeps each corner of the dial in its place', () => {
  const { result } = renderHook(useDialSettings)
  const corners = result.current.slices.find(({ key }) => key === 'dar-adarave-dial-complications')
  // The one set corner is the fourth, so a loader that dropped the nulls or moved entries forward
  // would fail here.
  act(() => corners?.load('[null,null,null,"inbox"]'))
  expect(result.current.dialCorners).toEqual([null, null, null, 'inbox'])
})
