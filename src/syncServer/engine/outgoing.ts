import { ownKeysInHousehold } from '../../sync/merge/syncData'
import { plannerApp, type WrittenRow } from '../client/vaultClient'
import { VaultError } from '../client/vaultError'
import { describeValueDiff, isDeletePropagationLatched, isPushDebugOn, noteDeletePropagation } from '../guards'
import { lastOwnSeq } from '../ownWrites'
import {
  deletionsOfReturned,
  deletionTimeOf,
  type Entity,
  entityToSend,
  getLocalEntity,
  isPropagated,
  rowText,
  singletonIdOf,
  splitEntityId,
  withSentNotes,
} from '../rows'
import type { Beside, RowTexts } from './baseline'
import { withKnownRows } from './knownRows'
import { isOutsize, sendInPieces } from './pieces'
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

interface Sent {
  /** Others have written the same rows since: theirs have to be taken in first. */
  hasMissed: boolean
  /** Why a row did not arrive that is too big for the way to the server. All else has. */
  refusal?: unknown
}

const ownRows = new Set(ownKeysInHousehold.map(singletonIdOf))

/** Null when it has nothing to do with the size. A page that asks another host hears of no status, only that it failed. */
function sizeRefusal(piece: WrittenRow[], error: unknown): unknown {
  const { status, message } = error as VaultError
  if (!isOutsize(piece) || (status !== undefined && status !== 413)) return null
  return status ? new VaultError('QUOTA_EXCEEDED', message, { status, cause: error }) : error
}

export function createOutgoing(parts: StepParts) {
  const { inPlanner, agreement, baseline, state, sealed, deviceId, now } = parts
  const refusedRows = new Set<string>()

  /**
   * First in the local store: a page that is closed now must not pass for a browser that broke down. One that did stays behind
   * the baseline until it has taken in what it has lost.
   */
  function noteSending(rows: Map<string, Entity>) {
    const { sendings } = baseline.beside()
    if (state.sendings() >= sendings) state.setSendings(state.sendings() + 1)
    return agreement.noteSending(rows, Math.max(sendings, state.sendings()))
  }

  async function noteStored(texts: RowTexts, beside?: Partial<Beside>): Promise<void> {
    // First: a page that is closed now must not pass for a browser that broke down.
    state.setPushAck(lastOwnSeq())
    await agreement.agree(texts, beside)
    const marked = state.marked()
    if (marked.some(entityId => texts.has(entityId))) state.setMarked(marked.filter(entityId => !texts.has(entityId)))
  }

  return {
    /**
     * `held`: rows that have to wait, and with `withoutRefused` those that were too big. Answers nothing when the server has
     * all others.
     */
    async findUnsent(held: ReadonlySet<string>, withoutRefused: boolean): Promise<Unsent | null> {
      if (!withoutRefused) refusedRows.clear()
      const data = inPlanner(data => data)
      await agreement.follow(data)
      const isResting = agreement.restingIn(data)
      // Settings of a user who isn't known yet wait: the next device to join would take them for its own user's.
      const isSomebodys = parts.isMeUnknownNow()
      const mayGo = (entityId: string) =>
        !held.has(entityId) &&
        !refusedRows.has(entityId) &&
        !isResting(entityId) &&
        !(isSomebodys && ownRows.has(entityId))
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
    /** `reach`: up to which number of the sequence this device has read. */
    async pushDirtyRows({ client, accountId }: VaultServer, { rows, deletions }: Unsent, reach: number): Promise<Sent> {
      let refusal: unknown
      /** The records of which others have written a row since. */
      const missedIds = new Set<string>()
      if (isPushDebugOn()) {
        for (const [entityId, entity] of rows)
          console.log(`[push] ${entityId}: ${describeValueDiff(agreement.entityOf(entityId), entity).join('; ')}`)
        for (const [entityId, { reason }] of deletions) console.log(`[push] DELETE ${entityId} (${reason})`)
      }
      const toSend = (entity: Entity) =>
        entityToSend(entity, {
          lineages: baseline.beside().lineages,
          deviceId: deviceId(),
          now: now(),
          entityOf: agreement.entityOf,
        })
      const steps: Parameters<typeof sendInPieces>[1] = {
        async seal(entityId, entity) {
          const row = await sealed.seal(entityId, toSend(entity), now())
          // Notes of days tell by their lineage what went into them.
          return entity._kind === 'dailyNotes' ? row : { ...row, seen: reach }
        },
        async send(piece) {
          const sending = piece.map(({ entityId }): [string, Entity] => [entityId, rows.get(entityId) as Entity])
          const forget = await noteSending(new Map(sending))
          const answer = await client.batch(plannerApp, { accountId, rows: piece }).catch((error: unknown) => {
            refusal = sizeRefusal(piece, error)
            if (!refusal) throw error
          })
          if (!answer) {
            for (const { entityId } of piece) refusedRows.add(entityId)
            return
          }
          const { missed = [] } = answer
          for (const entityId of missed) missedIds.add(splitEntityId(entityId)[1])
          if (missed.length > 0) await forget(missed)
          const written = piece.filter(({ entityId }) => !missed.includes(entityId))
          // Without a number of its own, this device would pass for one whose browser broke down.
          if (written.length === 0) return
          sealed.noteSent(written)
          const stored = new Map(sending.filter(([entityId]) => !missed.includes(entityId)))
          const lineages = withSentNotes(baseline.beside().lineages, [...stored.values()].map(toSend))
          // Their numbers are only known once they are listed. Until then: after all that was.
          const lastNews = state.cursor() + 1
          const added = written.map(({ entityId }): [string, number] => [entityId, lastNews])
          const knownRows = withKnownRows(baseline.beside().knownRows, added)
          const texts = new Map([...stored].map(([entityId, entity]) => [entityId, rowText(entity)]))
          await noteStored(texts, { lineages, knownRows, lastNews })
        },
      }
      const waiting = deletionsOfReturned(rows)
      await sendInPieces(new Map([...rows].filter(([entityId]) => !waiting.has(entityId))), steps)
      if (missedIds.size === 0) await sendInPieces(waiting, steps)
      for (const [entityId, { reason, deletedAt }] of deletions) {
        const [, id] = splitEntityId(entityId)
        // A task that was moved leaves its old place only once the server has the new one.
        if (missedIds.has(id)) continue
        const answer = await client.deleteRow(plannerApp, entityId, accountId, { deletedAt, seen: reach })
        if (answer?.missed) {
          missedIds.add(id)
          continue
        }
        await noteStored(new Map([[entityId, null]]))
        // Who moves a task to and fro deletes one of its rows each time: that is no quarrel with another device.
        if (agreement.foreign.has(entityId)) noteDeletePropagation(entityId, reason, now().getTime())
      }
      return { hasMissed: missedIds.size > 0, refusal }
    },
  }
}
