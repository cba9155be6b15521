// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, it, vi } from 'vitest'
import { PeriodSummary } from '../calm/plans/PeriodSummary'
import { CalmProvider } from '../calm/useCalm'
import { AppProvider, FeatureProvider } from '../core/contexts'

// The stubbed storage is global, so it has to be taken back after each test.
afterEach(() => {
  cleanup()
  vi.unstubAllGlobals()
})

it('keeps what the store has no room for while another year is shown', () => {
  // Every write fails as in a full store, and reads find nothing, so a text that returns can only
  // have been kept in memory.
  const setItem = () => {
    throw new DOMException('Full', 'QuotaExceededError')
  }
  vi.stubGlobal('localStorage', { getItem: () => null, setItem })
  const summaryOn = (selectedDay: string) => (
    <AppProvider value={{ dailyNotes: {} } as never}>
      <FeatureProvider value={{} as never}>
        <CalmProvider value={{ selectedDay, journalMeta: {} } as never}>
          <PeriodSummary kind="year" />
        </CalmProvider>
      </FeatureProvider>
    </AppProvider>
  )
  const { rerender } = render(summaryOn('2026-12-31'))
  // Looks the field up anew at each call, since another year may bring another element.
  const text = () => screen.getByRole<HTMLTextAreaElement>('textbox').value
  fireEvent.change(screen.getByRole('textbox'), { target: { value: 'A good year' } })
  expect(text()).toBe('A good year')
  rerender(summaryOn('2027-01-01'))
  // The text of 2026 must not show up under 2027.
  expect(text()).toBe('')
  rerender(summaryOn('2026-12-31'))
  expect(text()).toBe('A good year')
})
