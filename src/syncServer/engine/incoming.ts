import { isFull } from '../../platform/textStore'
import type { SyncData } from '../../sync/merge/syncData'
import { tombstoneFence, tombstoneKeys } from '../../sync/merge/tombstones'
import { type DailyNote, hasNoteText } from '../../tasks'
import type { VaultRow } from '../client/vaultClient'
import {
  checkReconcileWarGuard,
  checkRetirementHealBreaker,
  clearGlitchHealAttempts,
  noteGlitchHealAttempt,
} from '../guards'
import {
  applyRows,
  type Entity,
  getLocalEntity,
  isPropagated,
  isSuspected,
  type PulledRow,
  rowText,
  singletonIdOf,
} from '../rows'
import type { RowTexts } from './baseline'
import { hasLostRows, type KnownRows, withKnownRows } from './knownRows'
import { fetchRows, nothingPulled, type Pulled, pullRows, type VaultServer } from './pull'
import type { StepParts } from './stepParts'
import type { UnreadableRow } from './syncState'

// What other devices have written joins the planner in one turn: nothing that is typed can fall between.

/** More rows than these are not asked for one by one. */
const mostFetched = 40

interface Taken {
  pulled: Pulled
  unreadable: UnreadableRow[]
  isRateLimited: boolean
}

const isCleared = ({ _kind: kind, value }: Entity) => kind === 'dailyNotes' && !hasNoteText(value as DailyNote)

const mayTakeAway = ({ entityId, entity }: PulledRow) =>
  !entity || isCleared(entity) || tombstoneKeys.some(key => entityId === singletonIdOf(key))

export function createIncoming({ inPlanner, agreement, ...parts }: StepParts) {
  const { planner, state, baseline, sealed, now } = parts
  /** What a round that failed has pulled already. */
  let unapplied: Pulled | null = null
  let hasRetriedUnreadable = false
  /** Deletions from before then are forgotten. */
  let fence = 0
  /** Tasks stand in two lists, because a guard wants it so for a while. */
  let isDisputed = false

  /** The rows that have gone from this device for no reason. */
  async function seekLost(data: SyncData): Promise<string[]> {
    const { reasons, successorTombstoned } = agreement.explainMissing(data)
    const lost: string[] = []
    const released: RowTexts = new Map()
    for (const [entityId, reason] of reasons) {
      if (isPropagated(reason)) continue
      const successor = successorTombstoned.get(entityId)
      const isGivenUp = successor !== undefined && checkRetirementHealBreaker(entityId, successor, now().getTime())
      if (isSuspected(reason) && !isGivenUp) lost.push(entityId)
      else released.set(entityId, null)
    }
    await agreement.agree(released)
    if (lost.length > 0) {
      const some = lost.slice(0, 25).join(', ')
      console.warn(
        `[push] GUARD: ${lost.length} row(s) have gone without a reason, and are fetched again. Ids: ${some}`,
      )
    }
    return lost
  }

  async function pull(server: VaultServer): Promise<Taken> {
    const data = inPlanner(data => data)
    await agreement.follow(data)
    const lost = await seekLost(data)
    const unreadable = state.unreadable()
    const wanted = [...lost, ...(hasRetriedUnreadable ? [] : unreadable.map(({ entityId }) => entityId))]
    const isWhole = baseline.isEmpty() || wanted.length > mostFetched
    const since = isWhole ? 0 : state.cursor()
    if (unapplied?.since !== since) unapplied = nothingPulled(since)
    const pulled = unapplied
    const source = { server, sealed, data }
    // The server also lists what it got from here: there is no need to open that.
    const lostIds = new Set(lost)
    const isKnown = (row: VaultRow) =>
      sealed.isOwn(row) && baseline.get(row.entityId) !== undefined && !lostIds.has(row.entityId)
    await pullRows(source, row => row.deleted || !isKnown(row), pulled)
    if (await hasLostRows(baseline.beside().knownRows, pulled, server)) {
      console.warn('[pull] GUARD: the server has lost rows, and gets them again')
      await startOver()
      return pull(server)
    }
    const { failed, isRateLimited } = await fetchRows(source, isWhole ? [] : wanted, pulled)
    hasRetriedUnreadable = true

    const released: RowTexts = new Map()
    for (const entityId of lost) {
      const isAnswered = !failed.includes(entityId)
      if (isAnswered) clearGlitchHealAttempts(entityId)
      const isGone = isAnswered ? !pulled.rows.has(entityId) : noteGlitchHealAttempt(entityId, now().getTime())
      if (isGone) released.set(entityId, null)
    }
    await agreement.agree(released)
    const isStillUnreadable = (entityId: string) =>
      !isWhole && !pulled.rows.has(entityId) && (!wanted.includes(entityId) || failed.includes(entityId))
    const known = unreadable.filter(({ entityId }) => isStillUnreadable(entityId))
    const all = new Map([...known, ...pulled.unreadable.values()].map(row => [row.entityId, row]))
    return { pulled, unreadable: [...all.values()], isRateLimited }
  }

  /** Null when they would take so much away that a backup has to be made first. */
  function mergeIntoPlanner(rows: PulledRow[], isUnsure: boolean, isBackedUp = false) {
    const { lineages, knownRows, lastNews = knownRows[0]?.[1] ?? 0, sendings } = baseline.beside()
    // A browser that breaks down may lose the last minute of the local store, but not the baseline. That notes a push under the
    // number after the cursor, as others may have written before it arrived.
    const isBehind = lastNews > state.stored() + Number(state.pushAck() > state.stored()) || sendings > state.sendings()
    const noteBases = isBehind ? {} : agreement.noteBasesOf(rows)
    isDisputed = false
    const merged = inPlanner((data, at) => {
      const merged = applyRows(data, rows, {
        ...agreement,
        isUnsure,
        isBehind,
        now: at,
        noteBases,
        lineages,
        retentionDays: parts.retentionDays(),
        unsent: [...agreement.missing],
        mayStandTwice(id) {
          const mayStay = checkReconcileWarGuard(id, at.getTime())
          isDisputed ||= mayStay
          return mayStay
        },
      })
      const hasChanged = merged.data !== data
      if (hasChanged && !isBackedUp && rows.some(mayTakeAway) && !planner.guard.mayTake(data, merged.data)) return null
      for (const [key, records] of Object.entries(merged.leftOut)) parts.keepOdd(key, records)
      if (hasChanged) planner.applyEngineData(merged.data, { allowEmpty: true, now: at })
      return {
        hasChanged,
        beside: { later: merged.later, lineages: merged.lineages },
        dirty: new Set(merged.dirty),
      }
    })
    // In the same turn: a screen that goes because of the news stores what was typed there, and the server lacks that.
    return merged && { ...merged, data: inPlanner(data => data) }
  }

  /** Merging them forgets those that are too old: once a day this device hears of its own. */
  function ownDeletions(): PulledRow[] {
    const present = tombstoneFence(now().getTime()).getTime()
    if (present === fence) return []
    fence = present
    return inPlanner(data =>
      tombstoneKeys.flatMap(key => {
        const entityId = `singleton:${key}`
        const entity = getLocalEntity(data, entityId)
        return entity ? [{ entityId, entity, deletedAt: 0 }] : []
      }),
    )
  }

  /** `refusal`: why deletions have to wait. */
  async function mergeAfterBackup(rows: PulledRow[]) {
    // What a page has taken in that was closed then may have been changed here since.
    const isUnsure = state.isTaking() || state.hasOtherWay()
    state.setTaking(true)
    const merged = mergeIntoPlanner(rows, isUnsure)
    if (merged) return merged
    const refusal = await planner.guard.backUp().catch((error: unknown) => error)
    const taken = refusal ? rows.map(row => ({ ...row, waits: mayTakeAway(row) })) : rows
    return { ...(mergeIntoPlanner(taken, isUnsure, true) as NonNullable<ReturnType<typeof mergeIntoPlanner>>), refusal }
  }

  /**
   * What a backup has brought back and the server has yet to get stays where somebody has deleted its rows who can't read them.
   * The planner's own deletions also stand in the lists of deleted ids, which remember them as long as the fence says.
   */
  async function withoutBareDeletions(rows: PulledRow[]): Promise<PulledRow[]> {
    if (!state.hasRestored()) return rows
    // Somebody may have changed it during the pull.
    await agreement.follow(inPlanner(data => data))
    const present = tombstoneFence(now().getTime()).getTime()
    const isPassedOver = ({ entityId, entity, deletedAt }: PulledRow) =>
      !entity && deletedAt >= present && agreement.changed.has(entityId)
    return rows.filter(row => !isPassedOver(row))
  }

  async function apply(rows: PulledRow[], knownRows: KnownRows): Promise<{ applied: number; refusal?: unknown }> {
    if (rows.length > 0) await parts.pressEnd()
    const own = ownDeletions()
    if (rows.length + own.length === 0 && !isDisputed) return { applied: 0 }
    const { hasChanged, beside, dirty, data, ...waiting } = await mergeAfterBackup([...own, ...rows])
    const agreed: RowTexts = new Map()
    for (const { entityId, entity } of rows) {
      if (entity) agreement.foreign.add(entityId)
      const held = dirty.has(entityId) ? entity : getLocalEntity(data, entityId)
      agreed.set(entityId, held && rowText(held))
    }
    const isMet = (entityId: string) => agreement.entityOf(entityId) || agreement.unheardCopies(entityId).length > 0
    const unmet = rows.filter(({ entityId, entity }) => entity && dirty.has(entityId) && !isMet(entityId))
    const last = knownRows[0]?.[1] ?? 0
    // Also what the planner has already, by a file or from a page that was closed: a browser that breaks down may lose it.
    const isNews = [...agreed].some(([entityId, text]) => text !== (baseline.get(entityId) ?? null))
    if (isNews) planner.noteOthersPlans()
    // The baseline never claims what the store has refused.
    if (!parts.isStored()) throw new DOMException('No room for what is new elsewhere', 'QuotaExceededError')
    // First: a page that is closed now must not pass for a browser that broke down.
    state.setStored(last)
    state.setSendings(Math.max(state.sendings(), baseline.beside().sendings))
    await agreement.agree(
      agreed,
      { ...beside, knownRows, ...(isNews && { lastNews: last }) },
      unmet.map(({ entityId }) => entityId),
    )
    state.setTaking(false)
    return { applied: hasChanged ? rows.length : 0, ...waiting }
  }

  /** All that was agreed on is void: what follows is as a device's first round. */
  async function startOver(): Promise<void> {
    unapplied = null
    // First: an empty baseline alone has the next round begin anew, whatever happens now.
    await baseline.clear()
    const hasRead = state.hasRead()
    state.forget()
    // The plans are shared all the same, also while the server is out of reach.
    if (hasRead) state.setCursor(0)
    agreement.forget()
  }

  return {
    startOver,
    /** Has the next round ask again for rows that could not be read: they may be readable by now. */
    retryUnreadable(): void {
      hasRetriedUnreadable = false
    },
    async pullRemoteChanges(server: VaultServer) {
      const { pulled, unreadable, isRateLimited } = await pull(server)
      const known = new Set(state.unreadable().map(({ entityId }) => entityId))
      const hasMoreUnreadable = unreadable.some(({ entityId }) => !known.has(entityId))
      const result = {
        applied: 0,
        unreadable,
        hasMoreUnreadable,
        isRateLimited,
        /** Why this device could not take everything in, and the rows that it has yet to. */
        refusal: undefined as unknown,
        held: new Set<string>(),
        /** Up to this number of the sequence, this device knows all that others have written. */
        reach: pulled.reach,
      }
      const knownRows = withKnownRows(baseline.beside().knownRows, pulled.listed)
      try {
        const later = baseline.beside().later.map(({ waits, ...row }) => row)
        const news = await withoutBareDeletions([...pulled.rows.values()])
        Object.assign(result, await apply([...later, ...news], knownRows))
      } catch (refusal) {
        if (!isFull(refusal)) throw refusal
        // What was typed here goes out all the same, but for rows whose news are yet to be taken in.
        return { ...result, held: new Set(pulled.rows.keys()), refusal }
      }
      state.setUnreadable(unreadable)
      // What this device has sent and its store refused is listed again: the next start lacks it.
      if (parts.isStored()) {
        // The baseline last: one that an earlier version has left tells by these rows whether the local store has lost some.
        state.setCursor(pulled.reach)
        await baseline.write(new Map(), { knownRows })
      }
      unapplied = null
      return result
    },
  }
}
