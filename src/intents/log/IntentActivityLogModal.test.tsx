// @vitest-environment happy-dom
import { render, screen } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { IntentActivityLogModal } from './IntentActivityLogModal'

let isSharingIntents = false
// The mock is hoisted above the variable it uses, which works because the flag is read only when a
// component calls the hook. Everything else in the core module stays real.
vi.mock('../../core', async load => ({
  ...(await load<object>()),
  useAppContext: () => ({}),
  useSyncContext: () => ({ isSharingIntents }),
}))
vi.mock('../../ui/useTranslation', () => ({ useTranslation: () => ({ t: (key: string) => key }) }))

it('asks for a folder only while nothing is shared', () => {
  const { rerender } = render(<IntentActivityLogModal />)
  expect(screen.queryByText('intentLog.emptyHint')).toBeTruthy()
  // The mocked hook reads the flag anew at each render.
  isSharingIntents = true
  rerender(<IntentActivityLogModal />)
  expect(screen.queryByText('intentLog.emptyTitle')).toBeTruthy()
  expect(screen.queryByText('intentLog.emptyHint')).toBeNull()
})
