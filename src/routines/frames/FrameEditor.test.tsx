// @vitest-environment happy-dom
import { fireEvent, render, screen } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { FrameEditor } from './FrameEditor'

const weekdayMornings = { days: [1, 2, 3, 4, 5], start: '09:00', end: '12:00', enabled: true }
/**
 * The frame of the other owner has the same 09:00 start that the new one is expected to get.
 */
const planner = {
  allTags: [],
  gtdFrames: [{ id: 'hers', label: 'Her work', ...weekdayMornings, ownerSyncId: 'ann' }],
  saveFrame: vi.fn(),
  hrViewUserSyncId: 'bo',
  // A frame without an owner counts as everybody's; one with an owner counts for that owner alone.
  ownedBy: ({ ownerSyncId }: { ownerSyncId?: string }, owner: string) => !ownerSyncId || ownerSyncId === owner,
}
// The rest of core stays real. This call is hoisted above planner, which works since the hooks
// read it no sooner than at render.
vi.mock('../../core', async load => ({
  ...(await load<object>()),
  useAppContext: () => planner,
  useFeatureContext: () => planner,
}))

it('lets two people work at the same time', () => {
  render(<FrameEditor onClose={() => {}} />)
  fireEvent.change(screen.getByRole('textbox'), { target: { value: 'His work' } })
  fireEvent.submit(screen.getByRole('textbox'))
  expect(screen.queryByRole('alert')).toBeNull()
  expect(planner.saveFrame).toHaveBeenCalledWith(expect.objectContaining({ label: 'His work', start: '09:00' }))
})
