import { canonicalJson } from '../../lib/canonicalJson'
import { isMap } from '../../lib/isMap'
import { flag, listOf, record, text, type ValueOf } from '../../lib/recordKinds'
import { identityOf, type UserRosterEntry, withMissing } from '../roster'

// The file in which the people of a household travel between devices, and to other apps.

export const rosterFileName = 'zelvo-users.json'
export const defaultUsersPath = '/ZELVO/users/'

/** Without slashes at its ends. */
export const rosterFolder = (usersPath = '') => (usersPath.trim() || defaultUsersPath).replace(/^\/+|\/+$/g, '')

export const rosterFilePath = (usersPath?: string) => `${rosterFolder(usersPath)}/${rosterFileName}`

const fileUserKind = record({ id: text, name: text, updatedAt: text, deleted: flag }, ['id'])
type FileUser = ValueOf<typeof fileUserKind>

export const toFileUser = (user: UserRosterEntry): FileUser => ({
  id: identityOf(user),
  name: user.name,
  updatedAt: user.updatedAt,
  ...(user.deleted && { deleted: true }),
})

const fromFileUser = ({ id, name, updatedAt, deleted }: FileUser, own?: UserRosterEntry): UserRosterEntry => ({
  ...(own ?? { id, syncId: id }),
  name,
  updatedAt,
  deleted: deleted || undefined,
})

export interface RosterFile {
  users: FileUser[]
  /** The list as it stands there. */
  written: unknown
  /** When it was written. */
  stamp: string
}

/** What can't be read counts as a file without people: each device brings its own again. */
export function readRosterFile(fileText: string | null): RosterFile {
  let file: unknown = null
  try {
    file = JSON.parse(fileText ?? 'null')
  } catch {
    // Half a file, or the page of a server in between.
  }
  const { users = [], updated_at: stamp = 'absent' } = isMap(file) ? file : {}
  return { users: listOf(fileUserKind)(users) ?? [], written: users, stamp: String(stamp) }
}

/** Whoever was changed later in the file is taken from there. The same list when nobody was. */
export function mergeRoster(local: UserRosterEntry[], users: FileUser[]): UserRosterEntry[] {
  const own = new Map(local.map(user => [identityOf(user), user]))
  const isNews = ({ id, updatedAt = '' }: FileUser) => {
    const known = own.get(id)
    return !known || (known.updatedAt !== undefined && updatedAt > known.updatedAt)
  }
  const news = new Map(users.filter(isNews).map(user => [user.id, fromFileUser(user, own.get(user.id))]))
  if (news.size === 0) return local
  return withMissing(
    local.map(user => news.get(identityOf(user)) ?? user),
    [...news.values()],
  )
}

const inOrder = (users: unknown) =>
  canonicalJson(
    Array.isArray(users) ? users.toSorted((one, other) => String(one?.id).localeCompare(String(other?.id))) : users,
  )

/** What the file lacks of these people, as a text that is the same for the same difference; null when it lacks nothing. */
export function missingIn({ written, stamp }: RosterFile, users: UserRosterEntry[]): string | null {
  const wanted = inOrder(users.map(toFileUser))
  return wanted === inOrder(written) ? null : `${stamp}\0${wanted}`
}

export const rosterFileText = (users: UserRosterEntry[], now: Date) =>
  JSON.stringify({ version: 1, users: users.map(toFileUser), updated_at: now.toISOString() })
