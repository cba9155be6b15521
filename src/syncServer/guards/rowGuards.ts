// Two devices that disagree about a row would write over each other without end. Each guard counts such a pattern by the
// row's id, stops this device's part in it, and brakes the next round once. None of them deletes or restores anything.
// A reload arms them anew.

const windowMs = 10 * 60_000

/** Counts what happened to an id within the window. */
function hitCounter(threshold: number) {
  const hits = new Map<string, number[]>()
  /** Whether there are too many now; they are counted anew then. */
  return (id: string, now: number): boolean => {
    const recent = [...(hits.get(id) ?? []).filter(at => now - at < windowMs), now]
    hits.set(id, recent.length < threshold ? recent : [])
    return recent.length >= threshold
  }
}

/** Whether the guard has stopped something since this was asked last. */
function tripFlag() {
  let isRaised = false
  return {
    raise() {
      isRaised = true
    },
    take() {
      const wasRaised = isRaised
      isRaised = false
      return wasRaised
    },
  }
}

interface GlitchHeal {
  firstAt: number
  attempts: number
  isLatched: boolean
}
const glitchHeals = new Map<string, GlitchHeal>()

/** A row that has vanished here could not be fetched again. True when it is given up. */
export function noteGlitchHealAttempt(entityId: string, now: number): boolean {
  const heal = glitchHeals.get(entityId) ?? { firstAt: now, attempts: 0, isLatched: false }
  glitchHeals.set(entityId, heal)
  if (heal.isLatched) return true
  heal.attempts++
  const elapsed = now - heal.firstAt
  heal.isLatched = heal.attempts >= 3 && elapsed >= windowMs
  if (heal.isLatched) {
    console.warn(
      `[push] GUARD: glitch-heal latch — ${entityId} could not be fetched in ${heal.attempts} attempts over ${Math.round(elapsed / 60_000)} min. The row is released from the diff baseline so that the snapshot can be saved. The server row is untouched; a later pull that lists it re-admits it.`,
    )
  }
  return heal.isLatched
}

export function clearGlitchHealAttempts(entityId: string): void {
  glitchHeals.delete(entityId)
}

const collisions = hitCounter(3)
const suppressedUntil = new Map<string, number>()
const warGuardTrip = tripFlag()
export const takeWarGuardTrip = warGuardTrip.take

/** A task stands in two lists. True when both copies have to stay for now. */
export function checkReconcileWarGuard(id: string, now: number): boolean {
  if (now < (suppressedUntil.get(id) ?? 0)) return true
  if (!collisions(id, now)) return false
  suppressedUntil.set(id, now + windowMs)
  warGuardTrip.raise()
  console.warn(
    `[reconcile] WAR GUARD: ${id} keeps coming back in two lists. Reconcile deletes for it are suppressed for 10 min with both copies kept, and the sync cycle is braked. To see more, set the local storage key "tolvane-debug-push" to "1".`,
  )
  return true
}

const retirementHeals = hitCounter(3)
const unhealed = new Set<string>()
const successors = new Map<string, string>()
const retirementHealTrip = tripFlag()
export const takeRetirementHealTrip = retirementHealTrip.take

/** A row has vanished whose successor was deleted. True when this device stops bringing it back. */
export function checkRetirementHealBreaker(entityId: string, successor: string | null, now: number): boolean {
  if (unhealed.has(entityId)) return true
  if (successor) successors.set(entityId, successor)
  if (!retirementHeals(entityId, now)) return false
  unhealed.add(entityId)
  retirementHealTrip.raise()
  console.error(
    `[push] RETIREMENT-HEAL BREAKER: ${entityId} (retirement successor ${successors.get(entityId) ?? 'unknown'}) keeps vanishing. This device stops healing and tracking the row until the app is reloaded. Nothing is deleted on the server; a missing task can be restored by editing it in Obsidian or re-creating it.`,
  )
  return true
}

const propagations = hitCounter(4)
const unasserted = new Set<string>()
const lastReasons = new Map<string, string>()
const deleteLatchTrip = tripFlag()
export const takeDeleteLatchTrip = deleteLatchTrip.take

/** The server has deleted a row because it had vanished here. */
export function noteDeletePropagation(entityId: string, reason: string | null, now: number): void {
  if (unasserted.has(entityId)) return
  if (reason) lastReasons.set(entityId, reason)
  if (!propagations(entityId, now)) return
  unasserted.add(entityId)
  deleteLatchTrip.raise()
  console.error(
    `[push] DELETE-PROPAGATION LATCH: ${entityId} (last classification ${lastReasons.get(entityId) ?? 'unknown'}) keeps coming back. This device stops re-asserting the deletion until the app is reloaded. Nothing is deleted or restored by the latch itself.`,
  )
}

/** Whether this device no longer deletes the row. */
export const isDeletePropagationLatched = (entityId: string): boolean => unasserted.has(entityId)
