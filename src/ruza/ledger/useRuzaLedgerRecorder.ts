import { useEffect, useState } from 'react'
import { isUndone } from '../../core'
import { isLeaving } from '../../lib/pageLeaving'
import { nextFrame } from '../../platform/pageTime'
import { isTrayWindow } from '../../platform/trayWindow'
import { followNewIds, withNewIds } from '../../tasks'
import { useBeforeGone } from '../../ui/useBeforeGone'
import type { RuzaRecord } from '../records'
import { buildLedgerRecords, noReceipts, type Receipts, updateReceipts } from './completionDos'
import { type CompletionEdges, type CompletionLists, gateCompletionEdges } from './completionEdges'
import type { RuzaWriteResult } from './recordController'

interface RecorderInput extends CompletionLists {
  /** Whether the lists are those of the store. Before that they are empty. */
  dataLoaded: boolean
  enabled: boolean
  ruzaLoaded: boolean
  ruzaWritable: boolean | undefined
  readRuzaWorkingSet(): RuzaRecord[] | undefined
  recordRuza(records: RuzaRecord[], replaced: RuzaRecord[]): Promise<RuzaWriteResult>
  applyRemoteRuza(records: RuzaRecord[]): Promise<unknown>
  isRemoteApply(): boolean
}

/** What one change of the planner has completed and opened again. */
interface Step {
  edges: CompletionEdges
  /** The tasks were opened by undo. */
  byUndo: boolean
  /** The Dos that stand for it already. */
  settled: RuzaRecord[]
}

function createRecorder() {
  let latest: RecorderInput
  let baseline: CompletionLists | null = null
  let receipts = noReceipts()
  /**
   * What the ledger has yet to take. A task that is opened and done again meanwhile has two Dos: its state before and
   * after would show none of that.
   */
  let steps: Step[] = []
  let isRecording = false

  /** Runs with every drawing of the planner: it must cost nothing while no list has changed. */
  function look(input: RecorderInput) {
    latest = input
    const { dataLoaded, enabled, ruzaLoaded: loaded, ruzaWritable, tasks, unscheduledTasks, recurringTasks } = input
    if (!dataLoaded || isTrayWindow()) return
    const writable = ruzaWritable !== false
    if (!enabled || !loaded || !writable) receipts = noReceipts()
    if (!enabled || (loaded && !writable)) steps = []
    const isUnchanged =
      tasks === baseline?.tasks &&
      unscheduledTasks === baseline.unscheduledTasks &&
      recurringTasks === baseline.recurringTasks
    if (!isUnchanged) {
      const lists = { tasks, unscheduledTasks, recurringTasks }
      const isRemoteApply = input.isRemoteApply()
      const { edges, advanceTo } = gateCompletionEdges(baseline, lists, { isRemoteApply, enabled, loaded, writable })
      const earlier = Object.values(baseline ?? {})
      const byUndo = Object.values(lists).some(list => isUndone(list) && !earlier.includes(list))
      baseline = advanceTo ?? baseline
      if (edges) steps.push({ edges, byUndo, settled: [] })
    }
    if (steps.length > 0 && !isRecording) record()
  }

  async function record() {
    isRecording = true
    // The tick itself is seen first, then what else shows it. A hidden page shows nothing, and may end without an event.
    if (!isLeaving()) {
      await nextFrame()
      await nextFrame()
    }
    for (let [step] = steps; step && latest.ruzaLoaded; [step] = steps) {
      const receiptsBefore = receipts
      let next = noReceipts()
      try {
        next = await write(step)
      } catch (error) {
        console.error('[ruza] ledger write failed:', error)
      }
      // Emptied meanwhile, they stay so.
      if (receipts === receiptsBefore) receipts = next
      steps = steps.filter(other => other !== step)
    }
    isRecording = false
  }

  /** Answers the receipts that hold afterwards. */
  async function write({ edges, byUndo, settled }: Step): Promise<Receipts> {
    const observedAt = new Date().toISOString()
    for (;;) {
      const ledger = latest.readRuzaWorkingSet() ?? []
      const records = buildLedgerRecords(edges, ledger, { observedAt, receipts, byUndo })
      const nextReceipts = updateReceipts(receipts, edges, [...settled, ...records], ledger)
      if (records.length === 0) return nextReceipts
      const result = await latest.recordRuza(records, ledger)
      if (result.ok || result.held) return nextReceipts
      if (result.error !== 'recordChanged') {
        console.warn('[ruza] ledger write refused:', result.error)
        return noReceipts()
      }
      // Another window has seen the same and was quicker: its copies are the ones that may return.
      const ids = new Set(records.map(({ id }) => id))
      settled.push(...(latest.readRuzaWorkingSet()?.filter(record => ids.has(record?.id)) ?? []))
    }
  }

  /** The page may end here. What waits for the ledger or for its last write is held by it, so that a next start finds it. */
  function leave() {
    look({ ...latest, isRemoteApply: () => false })
    const observedAt = new Date().toISOString()
    let present = receipts
    /** All that is known of a ledger that has yet to be read. */
    const held: RuzaRecord[] = []
    for (const { edges, byUndo, settled } of steps) {
      const { ruzaLoaded, readRuzaWorkingSet, recordRuza, applyRemoteRuza } = latest
      const ledger = readRuzaWorkingSet() ?? held
      const records = buildLedgerRecords(edges, ledger, { observedAt, receipts: present, byUndo })
      held.push(...records)
      settled.push(...records)
      present = updateReceipts(present, edges, settled, ledger)
      if (records.length === 0) continue
      if (ruzaLoaded) recordRuza(records, ledger)
      else applyRemoteRuza(records)
    }
  }

  function followIds() {
    baseline = baseline && withNewIds(baseline)
  }

  return { look, leave, followIds }
}

/** Makes a Do of every completed task, wherever that was ticked, as long as the record of what was done is switched on. */
export function useRuzaLedgerRecorder(input: RecorderInput): void {
  const [{ look, leave, followIds }] = useState(createRecorder)
  useEffect(() => look(input))
  useEffect(() => followNewIds(followIds), [followIds])
  useBeforeGone(leave)
}
