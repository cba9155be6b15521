/**
 * Picks the users whose syncId or id is among the assigned ones and draws a round chip with the
 * capital initial of each, two at most. Deleted users are dropped before the cut, so with three
 * assigned and the first deleted, the other two still show.
 */
interface Assignee {
  id?: string
  syncId?: string
  name?: string
  deleted?: boolean
}

interface AssigneeChipsProps {
  users?: Assignee[]
  assignedUserSyncIds?: string[]
  /** In pixels. */
  size?: number
}

const maxChips = 2

/** Whose task it is, by initials. */
export function AssigneeChips({ users = [], assignedUserSyncIds = [], size = 14 }: AssigneeChipsProps) {
  const isAssigned = ({ id, syncId, deleted }: Assignee) =>
    !deleted && assignedUserSyncIds.some(assigned => assigned === syncId || assigned === id)
  // Spreading the name splits it by code points, so an initial outside the basic plane is not cut
  // in half. An empty name gives a blank chip.
  return users
    .filter(isAssigned)
    .slice(0, maxChips)
    .map(({ id, syncId, name = '' }) => (
      <span
        key={syncId ?? id}
        title={name}
        className="grid shrink-0 place-items-center rounded-full bg-gray-600 leading-none text-white"
        style={{ width: size, height: size, fontSize: size * 0.6 }}
      >
        {[...name][0]?.toUpperCase()}
      </span>
    ))
}
