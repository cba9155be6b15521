import { rosterEditKey } from './roster'

const switchKey = 'tolvane-multi-user-enabled'

/** The next person's household is another one. */
export const householdEnding = {
  keys: [switchKey, `${switchKey}-updated-at`, 'tolvane-users', rosterEditKey, 'tolvane-multi-user-config'],
}
