import { rosterEditKey, usersKey } from './roster'
import { configKey, multiUserKey } from './thisDevice'

/** The next person's household is another one. */
export const householdEnding = {
  keys: [multiUserKey, `${multiUserKey}-updated-at`, usersKey, rosterEditKey, configKey],
}
