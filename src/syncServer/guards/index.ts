export { type CycleBreaker, createCycleBreaker, isRateLimitError, jitteredBackoff } from './cycleBreaker'
export { describeValueDiff, isPushDebugOn, shortValueText } from './pushLog'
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
