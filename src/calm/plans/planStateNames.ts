/*
 * Names each plan state for the user; `Record` requires a name for each.
 */
import type { PlanState } from '../dayLists'

export const planStateNames: Record<PlanState, string> = { pending: '未开始', active: '进行中', completed: '已完成' }
