import { householdIn } from './othersIn'
import { identityOf, presentUsers, type UserRosterEntry, usersKey, withFormerUsers } from './roster'
import { mergeRoster, toFileUser } from './rosterFile/rosterFile'
import { configKey, goneIn, type MultiUserConfig, meIn, multiUserKey } from './thisDevice'

// A backup brings the people of its planner, or nobody would find their diary. Whose the device is, only its user can say.

type Texts = Record<string, string>
type Household = ReturnType<typeof householdIn>

function questionAfter({ config, users }: Household, file: Household, joined: UserRosterEntry[]) {
  const { question } = config
  const isWaiting = question === 'restored' || question === 'shared'
  // Whoever has joined others stays with them.
  const isSettled = question === 'everybody' || question === 'now' || (!isWaiting && joined === users)
  if (isSettled || meIn(config, goneIn(joined)) || presentUsers(joined).length === 0) return question
  if (file.multiUserEnabled && joined.length > 1) return 'restored'
  // A backup that was made here before anybody has answered doesn't tell of a shared planner.
  const known = new Set(file.users.map(identityOf))
  const isSameHousehold = presentUsers(users).every(user => known.has(identityOf(user)))
  return question === 'restored' && isSameHousehold ? question : 'shared'
}

/**
 * What a restore writes, with the people of the backup and those whom it only names beside the device's own. The switch of the
 * backup stays out: the answer to the question sets that of the device.
 */
export function withRestoredPeople(texts: Texts, stored: Texts): Texts {
  const { [usersKey]: list, [multiUserKey]: _, ...others } = texts
  const device = householdIn(stored)
  const file = householdIn({ ...texts, [usersKey]: list ?? stored[usersKey] })
  const joined = withFormerUsers(mergeRoster(device.users, file.users.map(toFileUser)), Object.values(others))
  const question = questionAfter(device, file, joined)
  return {
    ...others,
    ...(joined !== device.users && { [usersKey]: JSON.stringify(joined) }),
    ...(question !== device.config.question && withQuestion(device.config, question)),
  }
}

const withQuestion = (config: MultiUserConfig, question: string | undefined): Texts => ({
  [configKey]: JSON.stringify({ ...config, question }),
})

/** For a restore that is taken back: nobody is asked about strangers. */
export function withoutRestoredQuestion(stored: Texts): Texts {
  const { config } = householdIn(stored)
  return config.question === 'restored' ? withQuestion(config, 'shared') : {}
}

/** For one that returns after that: its diaries are hidden until somebody answers. */
export function withRestoredQuestion(stored: Texts): Texts {
  const { config } = householdIn(stored)
  return config.question === 'shared' ? withQuestion(config, 'restored') : {}
}
