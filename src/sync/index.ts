export { earlierPlans, mergeDeferrals, mergePlanTrail, notePlanHistory, unrecordedDeferrals } from './planHistory'
export { isResetInProgress, startReset } from './resetFlag'
export { followRetiredChain, type RetiredTaskMap, recordRetirements, redirectRetiredTasks } from './retiredIds'
