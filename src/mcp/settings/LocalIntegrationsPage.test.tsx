// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import i18next from 'i18next'
import { afterEach, beforeEach, expect, it } from 'vitest'
import english from '../../../public/locales/en/translation.json'
import type { LocalIntegrationsAction, LocalIntegrationsSnapshot } from '../../platform/bridges'
import { LocalIntegrationsPage } from './LocalIntegrationsPage'

// Awaited before any test runs, since the tests find elements by their English texts. React
// escapes what it renders, so i18next must not do it a second time.
await i18next.init({ lng: 'en', resources: { en: { translation: english } }, interpolation: { escapeValue: false } })

/** What the shell was asked for. */
let sent: LocalIntegrationsAction[]
/**
 * The state of the pretended shell. It is replaced rather than altered, so React sees a new object
 * after each change.
 */
let snapshot: LocalIntegrationsSnapshot

beforeEach(async () => {
  sent = []
  snapshot = {
    config: { mcp: { readTier: 'off', writesEnabled: false, token: '' }, streamDeck: { enabled: false } },
    status: { mcp: { running: false, writesAutoDisabled: false } },
    ports: { streamDeck: 9123, mcpDefault: 4176, mcpEffective: 4176 },
    gates: { bound: false, includeWrites: false, includeNative: false },
  }
  // Linux is chosen on purpose: the setup of Claude Desktop is offered on macOS and Windows only.
  globalThis.DesktopShellBridge = {
    platform: 'linux',
    localIntegrations: {
      get: async () => snapshot,
      onStatus: () => () => {},
      async transition(action) {
        // Noted before the answer is decided, so refused actions are recorded too.
        sent.push(action)
        // Refuses without naming an error, which leaves the page with its general message.
        if (action.type === 'set-mcp-port') return { ok: false }
        // Only an action for the read tier changes the state; others succeed and keep the tier as
        // it was.
        const readTier = action.type === 'set-mcp-read-tier' ? action.tier : snapshot.config.mcp.readTier
        snapshot = { ...snapshot, config: { mcp: { ...snapshot.config.mcp, readTier } } }
        return { ok: true, snapshot }
      },
    },
  }
  // The page renders nothing until the snapshot has arrived, so `act` has to wait for that
  // promise.
  await act(async () => render(<LocalIntegrationsPage />))
})
afterEach(() => {
  cleanup()
  globalThis.DesktopShellBridge = undefined
})

const press = (element: HTMLElement) => act(async () => fireEvent.click(element))
/**
 * Matches the beginning of the name only, so that a hint after the label does no harm.
 */
const choose = (tier: string) => press(screen.getByRole('radio', { name: new RegExp(`^${tier}`) }))
const answer = (name: string) => press(screen.getByRole('button', { name }))

it('asks for each thing that is given away, and for nothing that is taken back', async () => {
  await choose('Include device calendar events')
  await answer('I understand, enable read access')
  expect(screen.getByRole('dialog').textContent).toContain('Also share device calendar events?')
  await answer('Cancel')
  // Cancelling the second notice also drops the consent given to the first: nothing is sent until
  // all have been accepted.
  expect(sent).toEqual([])
  expect(screen.getByRole<HTMLInputElement>('radio', { name: /^Off/ }).checked).toBe(true)

  await choose('Include device calendar events')
  await answer('I understand, enable read access')
  await answer('I understand, include calendar events')
  // From calendar down to planner data gives less away, so no dialog opens.
  await choose('Tolvane data only')
  expect(screen.queryByRole('dialog')).toBeNull()
  await choose('Include device calendar events')
  await answer('I understand, include calendar events')
  await choose('Off')
  const type = 'set-mcp-read-tier'
  // Each action carries just the consents asked for at that step. The first goes from off to
  // calendar and has both; the third starts from planner data and needs the calendar one alone.
  expect(sent).toEqual([
    { type, tier: 'tolvane_calendar', consentConfirmed: true, calendarConsentConfirmed: true },
    { type, tier: 'tolvane' },
    { type, tier: 'tolvane_calendar', calendarConsentConfirmed: true },
    { type, tier: 'off' },
  ])
})

it('keeps a port that was refused, and sends none for an empty field', async () => {
  await choose('Tolvane data only')
  await answer('I understand, enable read access')
  const field = screen.getByLabelText<HTMLInputElement>('Port')
  fireEvent.change(field, { target: { value: ' 80 ' } })
  await answer('Apply')
  expect(screen.getByRole('alert').textContent).toBe('The change was refused.')
  // The blanks are still there: the text is trimmed for sending, while the field keeps what was
  // typed.
  expect(field.value).toBe(' 80 ')
  fireEvent.change(field, { target: { value: '' } })
  await answer('Apply')
  // The first action was the choice of the tier, so it is skipped here.
  expect(sent.slice(1)).toEqual([
    { type: 'set-mcp-port', portOverride: '80' },
    { type: 'set-mcp-port', portOverride: null },
  ])
  expect(screen.queryByRole('button', { name: 'Set up Claude Desktop' })).toBeNull()
})
