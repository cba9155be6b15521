/*
 * Shows avatars of the people a task is assigned to, in the order of the roster, not of the
 * assignment. Removed people are left out.
 */
import { Avatar } from './Avatar'
import { identityOf, presentUsers, type UserRosterEntry } from './roster'

interface AssigneeChipsProps {
  users: UserRosterEntry[]
  assignedUserSyncIds?: string[]
}

/**
 * Further assignees are dropped without a sign: of three, two show.
 */
const maxChips = 2

/** Whose task it is, by initials. */
export const AssigneeChips = ({ users, assignedUserSyncIds }: AssigneeChipsProps) => (
  <span className="flex shrink-0 gap-0.5 empty:hidden">
    {presentUsers(users)
      .filter(user => assignedUserSyncIds?.includes(identityOf(user)))
      .slice(0, maxChips)
      .map(user => (
        <span key={identityOf(user)} role="img" aria-label={user.name} title={user.name}>
          <Avatar name={user.name} size={14} />
        </span>
      ))}
  </span>
)
