// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import i18next from 'i18next'
import { afterEach, expect, it, vi } from 'vitest'
import english from '../../../public/locales/en/translation.json'
import type { LocalBridge, LocalIntegrationsSnapshot, McpJournal } from '../../platform/bridges'
import { McpStatusControl } from './McpStatusControl'
import { emptyJournal } from './mcpStatus'

// The real English texts are loaded, so the tests find buttons and messages by the wording that a
// user reads.
await i18next.init({
  lng: 'en',
  resources: { en: { translation: english } },
  interpolation: { escapeValue: false },
})
// The bridge is a global, so without this the next test would begin with the planner of the one
// before.
afterEach(() => {
  cleanup()
  globalThis.DesktopShellBridge = undefined
})

/**
 * The group counts five changes but only two of them have entries, so its row lists two and tells
 * of 5 - 2 = 3 earlier ones.
 */
const changed: McpJournal = {
  total: 6,
  entries: [
    { seq: 6, summary: 'Marked “Lunch” complete', groupKey: 'lunch' },
    { seq: 5, summary: 'Moved “Lunch” from 12:00 to 13:00', groupKey: 'lunch' },
  ],
  groups: [{ key: 'lunch', label: 'Lunch', count: 5 }],
}

/**
 * A bound server here only reads. The second argument replaces single fields of the server's
 * status, such as writesAutoDisabled.
 */
function snapshotOf(bound: boolean, mcp: Partial<LocalIntegrationsSnapshot['status']['mcp']> = {}) {
  return {
    config: { mcp: { readTier: bound ? 'tolvane' : 'off', writesEnabled: false, token: '' } },
    status: { mcp: { running: bound, writesAutoDisabled: false, ...mcp } },
    ports: { mcpDefault: 4176, mcpEffective: 4176 },
    gates: { bound, includeWrites: false, includeNative: false },
  } as LocalIntegrationsSnapshot
}

/** The planner in a desktop shell. */
async function openIn(snapshot: LocalIntegrationsSnapshot, journal: McpJournal) {
  // One change is skipped, so that the longer message is chosen, the one that also tells what no
  // longer applied.
  const undoAll = vi.fn<LocalBridge['mcpJournal']['undoAll']>(async () => ({ ok: true, undone: 4, skipped: 1 }))
  globalThis.DesktopShellBridge = {
    isDesktopShell: true,
    localIntegrations: { get: async () => snapshot, onStatus: () => () => {}, transition: vi.fn() },
    mcpJournal: { get: async () => journal, onChanged: () => () => {}, undoAll, undoTask: vi.fn() },
  }
  // The asynchronous act lets the promises of both get calls settle, so status and journal are in
  // place before a test looks.
  await act(async () => render(<McpStatusControl />))
}

const press = (name: string | RegExp) => act(async () => fireEvent.click(screen.getByRole('button', { name })))

// The names are those of the colour classes: accent belongs to the blue dot and gold to the amber
// one. The third row has changes too, but writes that were turned off come first and make it red.
it.each([
  ['green', snapshotOf(true), emptyJournal],
  ['accent', snapshotOf(true), changed],
  ['red', snapshotOf(true, { writesAutoDisabled: true }), changed],
  ['gold', snapshotOf(false), changed],
])('shows by a %s dot how things stand', async (color, snapshot, journal) => {
  await openIn(snapshot, journal)
  expect(screen.getByRole('button').querySelector(`.bg-${color}`)).not.toBeNull()
})

// With the gate closed and a total of 0 the dot is null, and the button draws nothing.
it('shows nothing where nobody may ask and nothing was changed', async () => {
  await openIn(snapshotOf(false), emptyJournal)
  expect(screen.queryByRole('button')).toBeNull()
})

it('still undoes once the server is off, and tells what no longer applied', async () => {
  await openIn(snapshotOf(false), changed)
  await press('MCP server status')
  // The dialog is fetched when it is first opened, so its heading may appear later than the press.
  await vi.waitFor(() => screen.getByText('MCP server off'))
  screen.getByText('Moved “Lunch” from 12:00 to 13:00')
  screen.getByText('and 3 changes from earlier not shown')
  // Turning off is tied to the gate, while undoing is tied to the journal: the one button goes and
  // the other stays.
  expect(screen.queryByRole('button', { name: 'Turn off' })).toBeNull()
  await press('Undo all (6)')
  screen.getByText('Undid 4 changes (1 no longer applicable).')
})
