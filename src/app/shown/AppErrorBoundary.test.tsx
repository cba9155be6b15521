// @vitest-environment happy-dom
import { fireEvent, render, screen } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { AppErrorBoundary } from './AppErrorBoundary'

it('replaces a failed page by a panel that reloads it', () => {
  // Keeps the expected report out of the test output and records it for the check below.
  const log = vi.spyOn(console, 'error').mockImplementation(() => {})
  const reload = vi.spyOn(location, 'reload').mockImplementation(() => {})
  const failure = new Error('no such day')
  const Failing = () => {
    throw failure
  }
  render(
    <AppErrorBoundary>
      <p>today</p>
      <Failing />
    </AppErrorBoundary>,
  )
  // The sibling that rendered well goes too, as the panel takes the place of everything inside the
  // boundary.
  expect(screen.queryByText('today')).toBeNull()
  expect(screen.getByRole('heading').textContent).toBe('Something went wrong')
  // The last argument is React's component stack, which names the component that threw.
  expect(log).toHaveBeenCalledWith('Dar Adarave crashed:', failure, expect.stringContaining('Failing'))
  fireEvent.click(screen.getByText('Reload app'))
  expect(reload).toHaveBeenCalledOnce()
})
