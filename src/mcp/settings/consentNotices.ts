/*
 * Decides which consents a change needs before it may be sent. `tierChange` and `writesChange`
 * pair the finished action with its notices; the page shows these in order and sends the action
 * after the last. The confirmations in the action and the notices come from the same conditions,
 * so the two have to be changed together.
 */
import type { ParseKeys } from 'i18next'
import type { LocalIntegrationsAction, McpReadTier } from '../../platform/bridges'

export interface ConsentNotice {
  title: ParseKeys
  paragraphs: ParseKeys[]
  accept: ParseKeys
}

const readNotice: ConsentNotice = {
  title: 'settings.mcpConsentReadTitle',
  paragraphs: [
    'settings.mcpConsentReadParagraph1',
    'settings.mcpConsentReadParagraph2',
    'settings.mcpConsentReadParagraph3',
    'settings.mcpConsentReadParagraph4',
  ],
  accept: 'settings.mcpConsentReadAccept',
}
const calendarNotice: ConsentNotice = {
  title: 'settings.mcpConsentCalendarTitle',
  paragraphs: [
    'settings.mcpConsentCalendarParagraph1',
    'settings.mcpConsentCalendarParagraph2',
    'settings.mcpConsentCalendarParagraph3',
    'settings.mcpConsentCalendarParagraph4',
  ],
  accept: 'settings.mcpConsentCalendarAccept',
}
const writesNotice: ConsentNotice = {
  title: 'settings.mcpConsentWritesTitle',
  paragraphs: ['settings.mcpConsentWritesParagraph1', 'settings.mcpConsentWritesParagraph2'],
  accept: 'settings.mcpConsentWritesAccept',
}

/**
 * The cards are shown in this order, from giving nothing away to giving the most.
 */
export const readTiers: { tier: McpReadTier; label: ParseKeys; description: ParseKeys }[] = [
  { tier: 'off', label: 'common.off', description: 'settings.mcpReadOffDesc' },
  { tier: 'tolvane', label: 'settings.mcpReadTolvane', description: 'settings.mcpReadTolvaneDesc' },
  { tier: 'tolvane_calendar', label: 'settings.mcpReadCalendar', description: 'settings.mcpReadCalendarDesc' },
]

/** What is sent once the user has accepted these notices, one after the other. */
export interface AskedChange {
  /**
   * Empty when nothing has to be asked; the action is then sent at once.
   */
  notices: ConsentNotice[]
  action: LocalIntegrationsAction
}

/** Whoever gives less away is asked nothing. */
export function tierChange(current: McpReadTier, tier: McpReadTier): AskedChange {
  // Needed only when leaving 'off': going from calendar to planner data doesn't ask again.
  const needsRead = current === 'off' && tier !== 'off'
  // Asked on each new step up to the calendar tier, from 'off' or from 'tolvane', but not when it
  // is already chosen.
  const needsCalendar = tier === 'tolvane_calendar' && current !== tier
  return {
    notices: [...(needsRead ? [readNotice] : []), ...(needsCalendar ? [calendarNotice] : [])],
    action: {
      type: 'set-mcp-read-tier',
      tier,
      ...(needsRead && { consentConfirmed: true }),
      ...(needsCalendar && { calendarConsentConfirmed: true }),
    },
  }
}

/**
 * Turning writes off needs no notice, and its action carries no confirmation.
 */
export const writesChange = (enabled: boolean): AskedChange =>
  enabled
    ? { notices: [writesNotice], action: { type: 'set-mcp-writes', enabled, writesConsentConfirmed: true } }
    : { notices: [], action: { type: 'set-mcp-writes', enabled } }
