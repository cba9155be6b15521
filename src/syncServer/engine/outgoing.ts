import { plannerApp } from '../client/vaultClient'
import { describeValueDiff, isDeletePropagationLatched, isPushDebugOn, noteDeletePropagation } from '../guards'
import {
  deletionTimeOf,
  type Entity,
  entityToSend,
  getLocalEntity,
  isPropagated,
  rowText,
  withSentNotes,
} from '../rows'
import type { Beside, RowTexts } from './baseline'
import { withKnownRows } from './knownRows'
import { sendInPieces } from './pieces'
import type { VaultServer } from './pull'
import type { StepParts } from './stepParts'

interface Deletion {
  reason: string
  deletedAt: number
}

/** What the server has to hear, by entity id. */
interface Unsent {
  rows: Map<string, Entity>
  deletions: Map<string, Deletion>
}

export function createOutgoing({ inPlanner, agreement, baseline, state, sealed, deviceId, now }: StepParts) {
  async function noteStored(texts: RowTexts, beside?: Partial<Beside>): Promise<void> {
    await agreement.agree(texts, beside)
    const marked = state.marked()
    if (marked.some(entityId => texts.has(entityId))) state.setMarked(marked.filter(entityId => !texts.has(entityId)))
  }

  return {
    /** `held`: rows that have to wait. Answers nothing when the server has all. */
    async findUnsent(held: ReadonlySet<string>): Promise<Unsent | null> {
      const data = inPlanner(data => data)
      await agreement.follow(data)
      const isResting = agreement.restingIn(data)
      const mayGo = (entityId: string) => !held.has(entityId) && !isResting(entityId)
      const unsent: Unsent = { rows: new Map(), deletions: new Map() }
      for (const entityId of [...agreement.changed, ...state.marked()].filter(mayGo)) {
        const entity = getLocalEntity(data, entityId)
        if (entity) unsent.rows.set(entityId, entity)
        else unsent.deletions.set(entityId, { reason: 'marked', deletedAt: now().getTime() })
      }
      for (const [entityId, reason] of agreement.explainMissing(data).reasons) {
        if (!isPropagated(reason) || isDeletePropagationLatched(entityId) || !mayGo(entityId)) continue
        const deletedAt = deletionTimeOf(data, entityId, agreement.entityOf(entityId))
        unsent.deletions.set(entityId, { reason, deletedAt })
      }
      return unsent.rows.size + unsent.deletions.size > 0 ? unsent : null
    },
    async pushDirtyRows({ client, accountId }: VaultServer, { rows, deletions }: Unsent): Promise<void> {
      if (isPushDebugOn()) {
        for (const [entityId, entity] of rows)
          console.log(`[push] ${entityId}: ${describeValueDiff(agreement.entityOf(entityId), entity).join('; ')}`)
        for (const [entityId, { reason }] of deletions) console.log(`[push] DELETE ${entityId} (${reason})`)
      }
      await agreement.noteSending(rows)
      const toSend = (entity: Entity) =>
        entityToSend(entity, { lineages: baseline.beside().lineages, deviceId: deviceId(), now: now() })
      await sendInPieces(rows, {
        seal: (entityId, entity) => sealed.seal(entityId, toSend(entity), now()),
        async send(written) {
          await client.batch(plannerApp, { accountId, rows: written })
          sealed.noteSent(written)
          const stored = new Map(written.map(({ entityId }) => [entityId, rows.get(entityId) as Entity]))
          const lineages = withSentNotes(baseline.beside().lineages, [...stored.values()].map(toSend))
          // Their numbers are only known once they are listed. Until then: after all that was.
          const added = written.map(({ entityId }): [string, number] => [entityId, state.cursor() + 1])
          const knownRows = withKnownRows(baseline.beside().knownRows, added)
          const texts = new Map([...stored].map(([entityId, entity]) => [entityId, rowText(entity)]))
          await noteStored(texts, { lineages, knownRows })
        },
      })
      for (const [entityId, { reason, deletedAt }] of deletions) {
        await client.deleteRow(plannerApp, entityId, accountId, { deletedAt })
        await noteStored(new Map([[entityId, null]]))
        // Who moves a task to and fro deletes one of its rows each time: that is no quarrel with another device.
        if (agreement.foreign.has(entityId)) noteDeletePropagation(entityId, reason, now().getTime())
      }
    },
  }
}
