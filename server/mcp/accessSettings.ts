import { createHash, randomBytes } from 'node:crypto'
import { mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { LocalIntegrationsAction, McpReadTier } from '../../src/platform/bridges'

/** What the user lets assistants do. Of token and key only hashes are kept: each can be shown once. */
export interface AccessSettings {
  readTier: McpReadTier
  writesEnabled: boolean
  portOverride: number | null
  tokenHash?: string
  /** Of the key that only the planner's page has. */
  keyHash?: string
}

const untouched: AccessSettings = { readTier: 'off', writesEnabled: false, portOverride: null }

/** Says no in the words for which the page has a text. */
export class Refusal extends Error {}

export const hashOf = (secret: string) => createHash('sha256').update(secret).digest('hex')

/** A new secret, and what is kept of it. */
export function makeSecret() {
  const secret = randomBytes(32).toString('base64url')
  return { secret, hash: hashOf(secret) }
}

function portOf(typed: unknown): number | null {
  if (typed === null) return null
  if (typeof typed !== 'string' && typeof typed !== 'number')
    throw new Refusal(`Invalid MCP port override of type ${typeof typed}`)
  const text = String(typed).trim()
  if (!/^-?\d+$/.test(text)) throw new Refusal(`Invalid MCP port override: ${text} is not an integer`)
  const port = Number(text)
  if (port === 0) throw new Refusal('MCP port 0 (ephemeral) would move on every launch; pick a fixed port')
  if (port < 1 || port > 65535) throw new Refusal(`Invalid MCP port override: ${text} is outside 1-65535`)
  return port
}

function withTier(
  settings: AccessSettings,
  action: Extract<LocalIntegrationsAction, { type: 'set-mcp-read-tier' }>,
): AccessSettings {
  const { tier, consentConfirmed, calendarConsentConfirmed } = action
  if (!['off', 'tolvane', 'tolvane_calendar'].includes(tier)) throw new Refusal(`Unknown read tier ${tier}`)
  // Whoever allows reading again has not allowed changes by that.
  if (tier === 'off') return { ...settings, readTier: 'off', writesEnabled: false }
  if (settings.readTier === 'off' && !consentConfirmed)
    throw new Refusal('Enabling MCP reads requires accepting the consent notice')
  if (tier === 'tolvane_calendar' && settings.readTier !== tier && !calendarConsentConfirmed)
    throw new Refusal('Including device calendar events requires accepting the device-calendar consent notice')
  return { ...settings, readTier: tier }
}

/** The settings after what the user has chosen. Throws a refusal. */
export function changeAccess(settings: AccessSettings, action: LocalIntegrationsAction): AccessSettings {
  switch (action.type) {
    case 'set-mcp-read-tier':
      return withTier(settings, action)
    case 'set-mcp-writes':
      if (!action.enabled) return { ...settings, writesEnabled: false }
      if (settings.readTier === 'off') throw new Refusal('Writes require a read tier to be enabled first (§6.3)')
      if (!action.writesConsentConfirmed) throw new Refusal('Enabling MCP writes requires accepting the writes notice')
      return { ...settings, writesEnabled: true }
    case 'rotate-token':
      if (!settings.tokenHash || settings.readTier === 'off') throw new Refusal('No token to rotate; enable MCP first')
      return settings
    case 'set-mcp-port':
      return { ...settings, portOverride: portOf(action.portOverride) }
    default:
      throw new Refusal(`Unknown action ${action.type}`)
  }
}

/** Keeps them in a folder that only this user of the computer can read. */
export function openAccessSettings(folder: string) {
  const file = join(folder, 'access.json')
  mkdirSync(folder, { recursive: true, mode: 0o700 })

  function read(): AccessSettings {
    try {
      return { ...untouched, ...JSON.parse(readFileSync(file, 'utf8')) }
    } catch {
      // Whatever is unreadable lets nobody in.
      return untouched
    }
  }
  let settings = read()

  return {
    now: () => settings,
    save(next: AccessSettings) {
      // In one step: a program that is ended meanwhile leaves the old file or the new one.
      writeFileSync(`${file}.new`, JSON.stringify(next, null, 2), { mode: 0o600 })
      renameSync(`${file}.new`, file)
      settings = next
    },
  }
}
