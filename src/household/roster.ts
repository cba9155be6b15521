import { stampAfter } from '../lib/mergeStamp'
import { flag, type Kind, record, recordId, text, type ValueOf } from '../lib/recordKinds'

// The people who share a planner. Nobody ever leaves the list: a removed person is marked, so that other devices learn
// of it.

export const userKind = record({
  id: recordId as Kind<string>,
  syncId: text,
  name: text,
  updatedAt: text,
  deleted: flag,
})
export type UserRosterEntry = ValueOf<typeof userKind>

/** By this, tasks and other devices know a person. */
export const identityOf = ({ syncId, id }: UserRosterEntry) => syncId || id || ''

/** When this device's user last changed the list. */
export const rosterEditKey = 'tolvane-users-local-edit-at'

export const presentUsers = (users: UserRosterEntry[]) => users.filter(user => !user.deleted)

/** Whether there are people where nobody was. */
export const hasArrived = (before: UserRosterEntry[], after: UserRosterEntry[]) =>
  presentUsers(before).length === 0 && presentUsers(after).length > 0

const nameOf = ({ name = '' }: UserRosterEntry) => name.trim().toLocaleLowerCase()

/** Who is there beside a person; nobody beside everybody. Two entries of one name are the same one, until the second is removed. */
export function othersThan(users: UserRosterEntry[], ids: readonly string[]): string[] {
  if (ids.length === 0) return []
  const names = new Set(users.filter(user => ids.includes(identityOf(user))).map(nameOf))
  return presentUsers(users).flatMap(user => (names.has(nameOf(user)) ? [] : identityOf(user)))
}

/** Who may be meant by a name that is typed again: the one removed last. */
export const removedNamesake = (users: UserRosterEntry[], name: string): UserRosterEntry | undefined =>
  users
    .filter(user => user.deleted && nameOf(user) === nameOf({ name }))
    .reduce<UserRosterEntry | undefined>(
      (last, user) => (last && (last.updatedAt ?? '') > (user.updatedAt ?? '') ? last : user),
      undefined,
    )

export const usersKey = 'tolvane-users'
const peopleFields = /"(?:ownerSyncId|assignedUserSyncIds)":("[^"]+"|\[[^\]]*\])/g

/**
 * With those whom only the texts of a file name, since it doesn't hold their list: they count as people who are gone, or
 * nobody would see their plans. Should the list itself come by a sync or a newer backup, its entries are younger.
 */
export function withFormerUsers(users: UserRosterEntry[], texts: string[]): UserRosterEntry[] {
  const named = texts.flatMap(text => [...text.matchAll(peopleFields)].map(([, ids = '']) => ids))
  const ids = new Set([...new Set(named)].flatMap(text => JSON.parse(text) as string | string[]))
  for (const user of users) ids.delete(identityOf(user))
  const updatedAt = new Date(0).toISOString()
  const former = [...ids].map(id => ({ id, syncId: id, name: '', deleted: true, updatedAt }))
  return former.length > 0 ? [...users, ...former] : users
}

/**
 * Whether a removed entry stood beside another one of the same person. Whoever was added later is somebody else. One of an
 * earlier list may be anybody who is in this one.
 */
export function wasTwin(users: UserRosterEntry[], removed: string, other: string): boolean {
  const [gone, present] = [removed, other].map(id => users.find(user => identityOf(user) === id))
  if (!gone?.name) return present !== undefined
  return Boolean(
    gone.deleted && present && nameOf(gone) === nameOf(present) && (present.updatedAt ?? '') <= (gone.updatedAt ?? ''),
  )
}

/** With those of another copy whom this one lacks. */
export function withMissing(users: UserRosterEntry[], others: UserRosterEntry[]): UserRosterEntry[] {
  const ids = new Set(users.map(identityOf))
  return [...users, ...others.filter(user => !ids.has(identityOf(user)))]
}

export const newUser = (name: string, now: Date): UserRosterEntry => ({
  id: crypto.randomUUID(),
  name,
  syncId: crypto.randomUUID(),
  updatedAt: now.toISOString(),
})

export const withUserChanges = (
  users: UserRosterEntry[],
  id: string,
  changes: Pick<UserRosterEntry, 'name' | 'deleted'>,
  now: Date,
): UserRosterEntry[] =>
  users.map(user =>
    identityOf(user) === id ? { ...user, ...changes, updatedAt: stampAfter(now, user.updatedAt) } : user,
  )
