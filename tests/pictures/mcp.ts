/*
 * Pictures the settings and the status panel of the MCP server, with a made-up desktop shell
 * behind them. The function shell is installed in the page before the app opens and supplies a
 * fixed state, a fixed journal and fixed answers to requests. It cannot be given arguments, so
 * scenes choose a variant through the hash of the address: "#off", "#stopped" or none. After its
 * steps, each scene checks accessibility.
 */
import type { Page } from '@playwright/test'
import { expectAccessible, installBridges, openWith, phone } from '../fixture'
import { fullPlan } from '../fullPlan'
import { openTab, press } from '../gestures'
import type { Scene } from '../takePictures'

export const screens = [
  phone,
  { ...phone, viewport: { width: 768, height: 1024 } },
  { viewport: { width: 1440, height: 900 } },
]

/** A shell in which assistants were busy. It runs in the page. */
function shell() {
  // Takes a listener, ignores it and returns an unsubscribe function that does nothing. The app
  // can subscribe as usual, but no change is ever announced.
  const subscribe = () => () => {}
  const title = 'Call the bank about the loan, and ask whether Ann has to be there, too'
  const mcp = {
    readTier: 'tolvane',
    writesEnabled: true,
    token: 'Zk9_x2vTq8Lr0cYwB4mJ7uHs1eNfDgPa',
    portOverride: null,
  }
  // Off affects two places of the snapshot: the read tier becomes "off" and the gate is no longer
  // bound. The status still says running, so the two can be told apart in the pictures.
  const isOff = location.hash === '#off'
  const snapshot = {
    config: { mcp: isOff ? { ...mcp, readTier: 'off' } : mcp },
    status: { mcp: { running: true, error: null, writesAutoDisabled: location.hash === '#stopped' } },
    ports: { mcpDefault: 4176, mcpEffective: 4176 },
    gates: { bound: !isOff, includeWrites: true, includeNative: false },
  }
  // The total exceeds the three listed entries, but it agrees with the groups: 5 and 1 make 6.
  // Entries run from the highest seq down, and groupKey ties each to a group.
  const journal = {
    total: 6,
    entries: [
      { seq: 6, summary: `Marked “${title}” complete`, groupKey: 'call' },
      { seq: 5, summary: `Moved “${title}” from 2026-03-11 10:00 to 2026-03-12 16:30`, groupKey: 'call' },
      { seq: 4, summary: 'Created “Buy bread”', groupKey: 'bread' },
    ],
    groups: [
      { key: 'call', label: title, count: 5 },
      { key: 'bread', label: 'Buy bread', count: 1 },
    ],
  }
  return {
    DesktopShellBridge: {
      platform: 'win32',
      onMcpRequest: subscribe,
      localIntegrations: {
        get: async () => snapshot,
        onStatus: subscribe,
        // Refuses whatever is asked, so a change made in the settings does not take hold and its
        // failure can be pictured.
        transition: async () => ({ ok: false, error: 'Invalid MCP port override: 70000 is outside 1-65535' }),
      },
      mcpJournal: {
        get: async () => journal,
        onChanged: subscribe,
        // Five undone and one skipped add up to the journal's total of 6.
        undoAll: async () => ({ ok: true, undone: 5, skipped: 1 }),
      },
      // Reports failure together with the entry to add by hand, which is indented JSON text rather
      // than an object.
      mcpSetupClaudeDesktop: async () => ({
        ok: false,
        reason: 'unparseable',
        path: 'C:\\Users\\Ann\\AppData\\Roaming\\Claude\\claude_desktop_config.json',
        manualEntry: JSON.stringify({ mcpServers: { Tolvane: { command: 'node', args: ['mcpBridge.mjs'] } } }, null, 2),
      }),
    },
  }
}

async function openSettings(page: Page) {
  // The exact width decides, so the 768 screen goes through the settings dialog.
  if (page.viewportSize()?.width === phone.viewport.width) {
    await openTab(page, 'Settings')
    await press(page, 'Local Integrations')
  } else {
    await press(page, 'Settings')
    await page.getByRole('dialog').getByRole('button', { name: 'Local Integrations' }).click()
  }
}

const tier = (page: Page, name: string) => page.getByRole('radio', { name }).click()
const openPanel = (page: Page) => press(page, 'MCP server status')

const scene = (name: string, hash: string, ...steps: ((page: Page) => Promise<unknown>)[]): Scene => ({
  name,
  async open(page) {
    await installBridges(page, shell)
    // The hash follows the query, as in "/?layout=classic#off", and is there before shell reads
    // it.
    await openWith(page, fullPlan, `/?layout=classic${hash}`)
    for (const step of steps) await step(page)
    await expectAccessible(page, 'main [data-task-id], [data-date-column], main, aside')
  },
})

/**
 * Leaves out the 768 screen, for the scenes that open the status panel.
 */
const isNoTablet = (width: number) => width !== 768

/**
 * In the scene of failures, Apply runs into the refusal of the shell. The text it then scrolls to
 * is worded differently from the shell's error, so it has to come from the app.
 */
export const scenes: Scene[] = [
  scene('nobody may ask', '#off', openSettings),
  scene('reading allowed', '', openSettings, page => page.getByText('MCP server running').scrollIntoViewIfNeeded()),
  scene(
    'what can fail',
    '',
    openSettings,
    page => page.getByLabel('Port', { exact: true }).fill('70000'),
    page => press(page, 'Apply'),
    page => press(page, 'Set up Claude Desktop'),
    page => page.getByText('between 1 and 65535').scrollIntoViewIfNeeded(),
  ),
  scene('read notice', '#off', openSettings, page => tier(page, 'Tolvane data only')),
  scene('calendar notice', '', openSettings, page => tier(page, 'Include device calendar events')),
  { ...scene('changes', '', openPanel), fits: isNoTablet },
  { ...scene('changes stopped', '#stopped', openPanel, page => press(page, 'Undo all')), fits: isNoTablet },
  { ...scene('server off', '#off', openPanel), fits: isNoTablet },
  {
    name: 'tray',
    fits: width => width === 390,
    // Does not go through scene, because the tray has its own address and its own area for the
    // accessibility check.
    async open(page) {
      await installBridges(page, shell)
      await openWith(page, fullPlan, '/?tray')
      await openPanel(page)
      await expectAccessible(page, '.overflow-y-auto')
    },
  },
]
