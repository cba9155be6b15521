import type { Goal } from '../goals'

/** A copy is a record of its own, with its own id and stamps. */
export const ownFields = <Plan extends Partial<Goal>>(plan: Plan | undefined) => {
  const { id, createdAt, updatedAt, ...fields } = plan ?? ({} as Plan)
  return fields
}
