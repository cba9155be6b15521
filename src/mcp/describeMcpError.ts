/*
 * Finds the translation for an English message of the server by matching its wording. What a
 * pattern catches in named groups fills the placeholders of the translated text. A message
 * reworded on the server no longer fits its pattern and comes out untranslated within the general
 * error text.
 */
import type { TFunction } from 'i18next'

/** What the server says, each with its text in the user's language. The first that fits counts. */
const texts = [
  [/^This server asks others only with its password/, 'sync.errors.RELAY_PASSWORD'],
  [/^(The change was refused\.)?$/, 'settings.localIntegrationsChangeRefused'],
  [/^Enabling MCP reads requires accepting the consent notice$/, 'settings.mcpErrorReadConsentRequired'],
  [
    /^Including device calendar events requires accepting the device-calendar consent notice$/,
    'settings.mcpErrorCalendarConsentRequired',
  ],
  [/^Writes require a read tier to be enabled first \(§6\.3\)$/, 'settings.mcpErrorReadTierRequired'],
  [/^Enabling MCP writes requires accepting the writes notice$/, 'settings.mcpErrorWritesConsentRequired'],
  [/^No token to rotate; enable MCP first$/, 'settings.mcpErrorNoToken'],
  [/^MCP port 0 \(ephemeral\) would move on every launch; pick a fixed port$/, 'settings.mcpErrorPortEphemeral'],
  [/^MCP server could not start\. See the startup log for details\.$/, 'settings.mcpServerStartFailed'],
  [/^Unknown read tier (?<tier>.*)$/s, 'settings.mcpErrorUnknownReadTier'],
  [/^Unknown action (?<action>.*)$/s, 'settings.localIntegrationsUnknownAction'],
  [/^Invalid MCP port override of type (?<type>.*)$/s, 'settings.mcpErrorPortTypeInvalid'],
  [/^Invalid MCP port override: (?<value>.*) is not an integer$/s, 'settings.mcpErrorPortInvalid'],
  [/^Invalid MCP port override: (?<value>.*) is outside 1-65535$/s, 'settings.mcpErrorPortRange'],
  [/^Invalid MCP port override: (?<value>.*)$/s, 'settings.mcpErrorPortInvalid'],
  [
    /^Port (?<port>\d+) is already in use by another process\. The Stream Deck plugin expects this exact port,/,
    'settings.streamDeckPortInUse',
  ],
  [/^Stream Deck listener failed: (?<error>.*)$/s, 'settings.streamDeckListenerFailed'],
  [/^MCP server could not start: port (?<port>\d+) is already in use by another process\./, 'settings.mcpPortInUse'],
  [
    /^MCP server could not start: binding 127\.0\.0\.1:(?<port>\d+) was denied \((?<error>[^)]*)\)\./,
    'settings.mcpPortPermissionDenied',
  ],
  [/^MCP server could not start on 127\.0\.0\.1:(?<port>\d+): (?<error>.*)$/s, 'settings.mcpServerBindFailed'],
] as const

/**
 * The names of the groups in the patterns above. A match holds only those of its own pattern, so
 * the cast below promises more than is there; a new group needs its name here.
 */
type Value = 'action' | 'error' | 'port' | 'tier' | 'type' | 'value'

/** What the server has refused or failed to do, in the user's language. */
export function describeMcpError(t: TFunction, text = ''): string {
  // Order decides for port overrides: "Invalid MCP port override: 80a is not an integer" also fits
  // the last, looser pattern, which would take "80a is not an integer" for the value instead of
  // "80a".
  for (const [pattern, key] of texts) {
    const found = pattern.exec(text)
    if (found) return t(key, found.groups as Record<Value, string>)
  }
  // An empty or absent text does not get here, as the pattern for a plain refusal fits it.
  return t('settings.localIntegrationsErrorWithDetails', { error: text })
}
