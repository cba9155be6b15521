import type { Goal } from '../goals'

// The sibling app for goals.

export const isFromLifeZelvo = (goal: Goal) => goal.source_app === 'app.lifezelvo'

/** Both apps have this goal. */
export const isLinkedWithLifeZelvo = (goal: Goal) => isFromLifeZelvo(goal) || Boolean(goal.synced_to_lifezelvo)
