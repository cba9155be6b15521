/*
 * Answers with the tab to show, and changes no list. An event exactly 60 minutes old still leads
 * there, one a millisecond older only gets a warning; an unlisted tab becomes defaultTab.
 */
import { parse } from 'valibot'
import type { EventMoment } from '../event/eventMoment'
import { OpenSchema } from '../event/schemas'
import { defaultTab, openTabs } from '../protocol'
import { type Handled, type IntentLists, succeeded } from './handled'

/** By then, nobody expects to be led away. */
const staleMs = 60 * 60_000

export function handleOpenIntent(value: unknown, _: IntentLists, { at, now }: EventMoment): Handled {
  const { tab } = parse(OpenSchema, value)
  if (now.getTime() - at.getTime() > staleMs) return { result: succeeded({ warning: 'From too long ago; left out' }) }
  return { result: succeeded({ _normalized: { tab: openTabs.find(name => name === tab) ?? defaultTab } }) }
}
