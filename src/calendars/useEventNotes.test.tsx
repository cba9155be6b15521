// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { expect, it } from 'vitest'
import { isUndone, markUndone } from '../core'
import type { Task } from '../tasks'
import { useEventNotes } from './useEventNotes'

it('shows an undone list as undone, also with a note laid over it', () => {
  const event = { id: 'club', title: 'Club', date: '2026-03-11', imported: true, icalUid: 'club' } as Task
  const place = { currentTime: new Date('2026-03-11T09:00:00'), today: '2026-03-11', syncRetentionDays: 30 }
  const { result, rerender } = renderHook(tasks => useEventNotes({ ...place, tasks }), { initialProps: [event] })
  act(() => result.current.setEventNote(event, 'Bring shoes'))
  // A new array around the same event, so that the mark set next is on this list and not on the
  // one first rendered.
  const undone = [event]
  markUndone(undone)
  rerender(undone)
  // Were the very same array handed back, the next check would pass without the hook having
  // carried the mark over to its own list.
  expect(result.current.tasks).not.toBe(undone)
  expect(isUndone(result.current.tasks)).toBe(true)
})
