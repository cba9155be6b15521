// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { Suspense } from 'react'
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { type Places, presentPlaces } from '../../classic/places'
import { handleTrayNavigation } from '../../companion/desktop/trayNavigation'
import { AppProvider, FeatureProvider, SyncProvider } from '../../core/contexts'
import { followDeepLink } from '../../core/deepLinks'
import { reportBusy } from '../../core/pageBusy'
import { startTranslation } from '../../core/translation'
import { toDateKey } from '../../lib/civilDate'
import { usePlanner } from '../App'
import { ClassicShell } from './ClassicShell'
import { Overlays } from './overlays'

// The overlays module fixes isClassic once, as it loads, so the address must name the layout
// before the imports are evaluated. vi.hoisted runs that early.
vi.hoisted(() => history.replaceState(null, '', '/?layout=classic'))

const today = toDateKey(new Date())
const lunch = { id: 'a', title: 'Lunch', date: today, isAllDay: true, notes: 'With Ana' }

/**
 * Set again by each render of Page, so the tests call the functions of the latest render.
 */
let planner: ReturnType<typeof usePlanner>

/**
 * The overlays stand beside the shell under the same contexts, so a state set through planner can
 * open its dialog here too.
 */
function Page() {
  planner = usePlanner()
  return (
    <AppProvider value={planner.app}>
      <SyncProvider value={planner.sync}>
        <FeatureProvider value={planner.feature}>
          <Suspense>
            <ClassicShell />
          </Suspense>
          <Overlays />
        </FeatureProvider>
      </SyncProvider>
    </AppProvider>
  )
}

beforeEach(async () => {
  localStorage.clear()
  localStorage.setItem('dar-adarave-tasks', JSON.stringify([lunch]))
  // The width has to give three columns: with two, layoutOf turns the view "day" into "multi", and
  // that case would test another view.
  vi.stubGlobal('innerWidth', 1700)
  await startTranslation()
  await act(async () => void render(<Page />))
  // A welcome left open could add a dialog to those that the second test counts.
  act(() => planner.app.setShowWelcome(false))
})
afterEach(() => {
  cleanup()
  vi.unstubAllGlobals()
})

it.each(['day', 'month', 'sched'] as const)('opens notes from the agenda beside the view "%s"', async view => {
  act(() => planner.app.setViewMode(view))
  // The selector takes the title inside a tab panel, on an element with a context menu, and passes
  // over the same title elsewhere.
  fireEvent.contextMenu(await screen.findByText('Lunch', { selector: '[role=tabpanel] [data-ctx-menu] *' }))
  fireEvent.click(await screen.findByText('Notes / subtasks'))
  // Exactly one match: the notes may not open a second time in the view beside the agenda.
  expect(await screen.findAllByText('With Ana')).toHaveLength(1)
})

// The rows are built before any test runs, while planner is still unset. That is why each holds a
// function to be called later.
it.each<[string, () => void]>([
  ['a link', () => followDeepLink('tolvane://task?id=a')],
  ['a search hit', () => planner.app.handleSpotlightSelect({ task: lunch, source: 'scheduled', date: today })],
  ['a link to today', () => followDeepLink('tolvane://today')],
  ['the tray', () => handleTrayNavigation({ action: 'goto-task', date: today }, presentPlaces() as Places)],
])('makes way for a task that %s names, but for words that were typed', async (_, show) => {
  // Names each open dialog by the id of its title, so the lists below show which ones are left.
  const dialogs = () => screen.queryAllByRole('dialog').map(dialog => dialog.getAttribute('aria-labelledby'))
  onTestFinished(reportBusy(() => true, true))
  act(() => planner.app.setShowSettings(true))
  fireEvent.click(await screen.findByRole('button', { name: /Todoist/ }))
  const token = await screen.findByLabelText('Personal API token')
  fireEvent.input(token, { target: { value: 'secret' } })
  act(() => planner.app.setShowHelpModal(true))
  await waitFor(() => expect(dialogs()).toHaveLength(2))

  // Help closes, but the settings stay, because the token field holds typed text.
  act(show)
  await waitFor(() => expect(dialogs()).toEqual(['settings-title']))
  expect(token).toHaveProperty('value', 'secret')

  // With the field empty nothing typed is at stake, and the same call now closes the settings as
  // well.
  fireEvent.input(token, { target: { value: '' } })
  act(show)
  await waitFor(() => expect(dialogs()).toEqual([]))
})
