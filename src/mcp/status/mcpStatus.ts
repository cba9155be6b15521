/*
 * Derives from the bridge's snapshot and the journal what the status button, dialog and card show.
 * These are pure functions: the hook calls them on each render, so the derived values can't fall
 * behind their sources. The open gate decides whether the server counts as on, and the dot decides
 * whether there is anything to see.
 */
import type { ParseKeys } from 'i18next'
import type { LocalIntegrationsSnapshot, McpJournal } from '../../platform/bridges'

export const emptyJournal: McpJournal = { total: 0, entries: [], groups: [] }

export type StatusDot = 'red' | 'blue' | 'green' | 'amber'

/**
 * The order of the tests is the order of importance. With the server off, two changes still give
 * amber, because they can be undone, and red is only possible while it is on.
 */
function dotOf(enabled: boolean, isOver: boolean, hasChanges: boolean): StatusDot | null {
  if (!enabled) return hasChanges ? 'amber' : null
  if (isOver) return 'red'
  return hasChanges ? 'blue' : 'green'
}

function tierOf({ bound, includeWrites, includeNative }: LocalIntegrationsSnapshot['gates']): ParseKeys {
  if (!bound) return 'settings.mcpStatusServerOff'
  if (includeWrites)
    return includeNative ? 'settings.mcpStatusTierCalendarWrites' : 'settings.mcpStatusTierTolvaneWrites'
  return includeNative ? 'settings.mcpStatusTierCalendar' : 'settings.mcpStatusTierTolvane'
}

/** What is to be seen of the server for assistants, and of what they have changed. */
export function mcpStatusOf(snapshot: LocalIntegrationsSnapshot | null, journal: McpJournal) {
  // Before the first snapshot the gates count as closed.
  const gates = snapshot?.gates ?? { bound: false, includeWrites: false, includeNative: false }
  const writesAutoDisabled = snapshot?.status.mcp.writesAutoDisabled === true
  const dot = dotOf(gates.bound, writesAutoDisabled, journal.total > 0)
  return {
    snapshot,
    journal,
    enabled: gates.bound,
    writesAutoDisabled,
    tier: tierOf(gates),
    dot,
    visible: dot !== null,
    showKillSwitch: gates.bound,
  }
}
