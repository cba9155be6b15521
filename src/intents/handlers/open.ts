import { parse } from 'valibot'
import { defaultTab, openTabs } from '../protocol'
import { OpenSchema } from '../schemas'
import { type Handled, succeeded } from './handled'

export function handleOpenIntent(value: unknown): Handled {
  const { tab } = parse(OpenSchema, value)
  return { result: succeeded({ _normalized: { tab: openTabs.find(name => name === tab) ?? defaultTab } }) }
}
