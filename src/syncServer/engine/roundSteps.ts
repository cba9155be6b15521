/*
 * Joins the incoming and outgoing steps over one shared agreement, so that both judge rows by the
 * same baseline. A round calls `open` first, as it settles a voided or changed baseline before
 * rows move.
 */
import type { SyncData } from '../../sync/merge/syncData'
import { createAgreement } from './agreement'
import { createIncoming } from './incoming'
import { createOutgoing } from './outgoing'
import type { PlannerAndState } from './stepParts'

/** The steps in which the planner and the server come to hold the same. */
export function createRoundSteps(parts: PlannerAndState) {
  const { planner, state, baseline, now } = parts
  const agreement = createAgreement(baseline)

  // The step runs inside `takeIn`, on a payload built there. Its value is boxed, so that a step
  // that returns undefined still differs from one that never ran.
  function inPlanner<T>(step: (data: SyncData, now: Date) => T): T {
    if (state.isBaselineVoid()) throw new Error('The planner was restored during this round.')
    let result: { value: T } | undefined
    planner.takeIn(() => {
      const at = now()
      result = { value: step(planner.buildSyncPayload(at).data, at) }
    })
    if (!result) throw new Error('This planner was closed.')
    return result.value
  }

  const incoming = createIncoming({ ...parts, agreement, inPlanner })

  return {
    ...incoming,
    ...createOutgoing({ ...parts, agreement, inPlanner }),
    countUnsent: agreement.countUnsent,
    /** Takes over what other windows have done since. */
    async open(): Promise<void> {
      // The mark is cleared last: if starting over fails, the next round does it again.
      if (state.isBaselineVoid()) {
        await incoming.startOver()
        state.setBaselineVoid(false)
      }
      if (await baseline.load()) agreement.forget()
    },
  }
}
