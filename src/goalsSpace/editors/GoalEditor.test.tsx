// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, it, vi } from 'vitest'
import type { Goal } from '../../goals'
import { GoalEditor } from './GoalEditor'

const house = { id: 'house', title: 'A house', description: 'A roof', status: 'active' } as Goal
const updateGoal = vi.fn()
// The rest of core stays real, so the kept form behaves as it does outside the test; just these
// three hooks are stubbed.
vi.mock('../../core', async load => ({
  ...(await load<object>()),
  useAppContext: () => ({ today: '2026-03-04' }),
  useFeatureContext: () => ({ goals: [house], areas: [], users: [], updateGoal }),
  // Linking reports success, which is what makes the controls call back and the description move.
  useSyncContext: () => ({ obsidianConfig: { enabled: true }, linkProjectNote: () => true }),
}))
vi.mock('../../ui/useTranslation', () => ({ useTranslation: () => ({ t: (key: string) => key, i18n: {} }) }))
afterEach(cleanup)

it('hands over the typed description when the goal is linked to a note, and saves it nowhere else', async () => {
  const onSave = vi.fn()
  render(<GoalEditor initial={house} onSave={onSave} onCancel={() => {}} />)
  fireEvent.change(screen.getByLabelText('common.description'), { target: { value: 'A roof and a door' } })
  fireEvent.click(screen.getByText('noteLink.link'))
  expect(updateGoal).toHaveBeenCalledWith('house', { description: 'A roof and a door' })
  fireEvent.click(screen.getByText('common.save'))
  // Saving is asynchronous, so the call is waited for. The empty object shows that the field went
  // back to 'A roof' once 'A roof and a door' had been handed over.
  await vi.waitFor(() => expect(onSave).toHaveBeenCalledWith({}))
})
