export { createCycleBreaker, isRateLimitError, jitteredBackoff } from './cycleBreaker'
export { describeValueDiff, isPushDebugOn } from './pushLog'
export {
  checkReconcileWarGuard,
  checkRetirementHealBreaker,
  clearGlitchHealAttempts,
  isDeletePropagationLatched,
  noteDeletePropagation,
  noteGlitchHealAttempt,
  takeDeleteLatchTrip,
  takeRetirementHealTrip,
  takeWarGuardTrip,
} from './rowGuards'
