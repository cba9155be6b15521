/*
 * Checks that refusals and failed starts of the server reach the user in readable words. The first
 * table provokes the refusals in the real `changeAccess`, so rewording one there without its
 * pattern fails here; the second feeds in texts directly.
 */
import i18next from 'i18next'
import { expect, it } from 'vitest'
import english from '../../public/locales/en/translation.json'
import { type AccessSettings, changeAccess } from '../../server/mcp/accessSettings'
import type { LocalIntegrationsAction } from '../platform/bridges'
import { describeMcpError } from './describeMcpError'

// Has to be done before the cases run, since they look for the English texts. Escaping is off
// because i18next would otherwise turn characters such as "/" into HTML entities.
await i18next.init({
  lng: 'en',
  resources: { en: { translation: english } },
  interpolation: { escapeValue: false },
})

const off: AccessSettings = { readTier: 'off', writesEnabled: false, portOverride: null }
const reading: AccessSettings = { ...off, readTier: 'tolvane', tokenHash: 'hash' }
/**
 * Takes `unknown` so that a case can send what the types forbid, such as `true`.
 */
const port = (portOverride: unknown) => ({ type: 'set-mcp-port', portOverride })

it.each<[AccessSettings, object, string]>([
  [off, { type: 'set-mcp-read-tier', tier: 'tolvane' }, 'Accept the read-access notice'],
  [reading, { type: 'set-mcp-read-tier', tier: 'tolvane_calendar' }, 'Accept the device-calendar notice'],
  [off, { type: 'set-mcp-writes', enabled: true, writesConsentConfirmed: true }, 'Enable MCP read access'],
  [reading, { type: 'set-mcp-writes', enabled: true }, 'Accept the schedule-changes notice'],
  [off, { type: 'rotate-token' }, 'Enable MCP before generating'],
  [reading, { type: 'set-mcp-read-tier', tier: 'all' }, 'not supported (all)'],
  [reading, { type: 'dance' }, 'not supported (dance)'],
  [reading, port('0'), 'Port 0 changes on every launch'],
  [reading, port('70000'), 'between 1 and 65535 (received 70000)'],
  [reading, port('80a'), 'a whole number from 1 to 65535 (received 80a)'],
  [reading, port(true), 'invalid value type (boolean)'],
])('says in the user’s words why the server has refused', (settings, action, shown) => {
  // Stays empty if nothing is thrown. That is described as "The change was refused.", which
  // contains none of the expected texts, so the case fails.
  let refusal = ''
  try {
    changeAccess(settings, action as LocalIntegrationsAction)
  } catch (error) {
    refusal = (error as Error).message
  }
  expect(describeMcpError(i18next.t, refusal)).toContain(shown)
})

it.each([
  ['', 'The change was refused.'],
  ['MCP server could not start: port 631 is already in use by another process.', 'because port 631 is already in use'],
  ['MCP server could not start: binding 127.0.0.1:80 was denied (EACCES).', 'not allowed to use port 80 (EACCES)'],
  ['MCP server could not start on 127.0.0.1:80: no room (at all)', 'on port 80: no room (at all)'],
  [
    'Port 9 is already in use by another process. The Stream Deck plugin expects this exact port, so',
    'Port 9 is already',
  ],
  ['Out of luck', 'Local integration error: Out of luck'],
])('knows what a server says that can’t start: %s', (text, shown) => {
  // Compares a part only, so the rest of a translation may be reworded freely.
  expect(describeMcpError(i18next.t, text)).toContain(shown)
})
