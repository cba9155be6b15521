import type { Goal } from '../goals'
import { lifeZelvoId } from '../intents'

// The sibling app for goals.

export const isFromLifeZelvo = (goal: Goal) => goal.source_app === lifeZelvoId

/** Both apps have this goal. */
export const isLinkedWithLifeZelvo = (goal: Goal) => isFromLifeZelvo(goal) || Boolean(goal.synced_to_lifezelvo)
