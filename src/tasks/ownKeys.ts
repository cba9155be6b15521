// Where several people share the planner, what one of them writes on a day stands beside everybody's in the same map: under
// the day and the id of its user.

export const ownKey = (name: string, user: string) => `${name}:${user}`

/** The day, and whose it is; null for everybody's. */
export function partsOfKey(key: string): { name: string; user: string | null } {
  const end = key.indexOf(':')
  return end < 0 ? { name: key, user: null } : { name: key.slice(0, end), user: key.slice(end + 1) }
}
