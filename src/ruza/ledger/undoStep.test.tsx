// @vitest-environment happy-dom
import { renderHook } from '@testing-library/react'
import type { TFunction } from 'i18next'
import { expect, it } from 'vitest'
import type { Task } from '../../tasks'
import { mergeRuzaRecordsById } from '../pickRecord'
import { type RuzaRecord, reassessRuzaRecord } from '../records'
import type { RuzaWriteResult } from './recordController'
import { useRuzaRecordUndo } from './useRuzaRecordUndo'

const stamp = '2026-03-10T10:00:00.000Z'
const completion: RuzaRecord = {
  id: 'do:report:1',
  taskId: 'report',
  title: 'Report',
  source: 'completion',
  progress: 'completed',
  deleted: false,
  createdAt: stamp,
  updatedAt: stamp,
  observedAt: stamp,
  date: '2026-03-10',
  timing: 'untimed',
  startTime: null,
  endDate: null,
  endTime: null,
  planSnapshot: null,
}
/** Written by a device with a fast clock. */
const partial = reassessRuzaRecord(completion, 'partial', '2099-01-01T00:00:00.000Z')

/**
 * What the tests call of the history entry that the hook pushes.
 */
interface Action {
  undo(): Promise<object>
  redo(): Promise<object>
}

/** A written Do with its step in the history. */
function writeDo(before: RuzaRecord | null, after: RuzaRecord, completed = true) {
  // While `answer` is null, recordRuza merges what it gets and reports success. Once a test sets
  // it, that result comes back and the records stay as they are, like a store that refuses a
  // write.
  const ledger = { records: [after], answer: null as RuzaWriteResult | null }
  const actions: Action[] = []
  const { result } = renderHook(() =>
    useRuzaRecordUndo({
      // A function, so that an undo or redo meets the records as they stand then, also after a
      // test has swapped them.
      readRuzaWorkingSet: () => ledger.records,
      async recordRuza(records) {
        if (!ledger.answer) ledger.records = mergeRuzaRecordsById(ledger.records, records)
        return ledger.answer ?? { ok: true, value: ledger.records }
      },
      pushUndoAction: action => actions.push(action),
      tasks: [{ id: 'report', title: 'Report', completed } as Task],
      unscheduledTasks: [],
      expandedRecurringTasks: [],
      recurringTasks: [],
      t: ((key: string) => key) as unknown as TFunction,
    }),
  )
  result.current.recordRuzaUndo(before, after)
  // recordRuzaUndo has to push its step before it returns, as nothing is awaited here.
  const [action] = actions
  if (!action) throw new Error('No step was made')
  return { ledger, action }
}

it('takes a new Do back by deleting it, and brings it again', async () => {
  const { ledger, action } = writeDo(null, partial)
  expect(await action.undo()).toEqual({ ok: true, message: 'ruza.undo.undone' })
  // With no copy from before, undoing means deleting. The stamp in `partial` lies ahead of the
  // clock, so the new one is a millisecond past it: .000 becomes .001, and .002 with the redo.
  expect(ledger.records).toEqual([{ ...partial, deleted: true, updatedAt: '2099-01-01T00:00:00.001Z' }])
  expect(await action.redo()).toEqual({ ok: true, message: 'ruza.undo.redone' })
  expect(ledger.records).toEqual([{ ...partial, updatedAt: '2099-01-01T00:00:00.002Z' }])
})

it('completes a Do again only with its task', async () => {
  const whileDone = writeDo(completion, partial)
  expect(await whileDone.action.undo()).toMatchObject({ ok: true })
  expect(whileDone.ledger.records).toMatchObject([{ progress: 'completed' }])
  // Undo would turn the partial Do completed, which an open task forbids, so the ledger keeps the
  // partial copy.
  const whileOpen = writeDo(completion, partial, false)
  expect(await whileOpen.action.undo()).toEqual({ ok: false, message: 'ruza.undo.completionBlocked' })
  expect(whileOpen.ledger.records).toEqual([partial])
})

it('leaves a Do that has changed since, here or in another window', async () => {
  const { ledger, action } = writeDo(null, partial)
  ledger.answer = { ok: false, error: 'recordChanged' }
  expect(await action.undo()).toEqual({ ok: false, message: 'ruza.undo.changed' })
  // Of the ledger's refusals, recordChanged is told as a change and readOnly as a failure.
  ledger.answer = { ok: false, error: 'readOnly' }
  expect(await action.undo()).toEqual({ ok: false, message: 'ruza.undo.failed' })
  ledger.answer = null
  // The ledger would take a write again, but the step compares the copy it finds with the one it
  // expects, and the title differs, so it gives up by itself.
  ledger.records = [{ ...partial, title: 'Other' }]
  expect(await action.undo()).toEqual({ ok: false, message: 'ruza.undo.changed' })
  expect(ledger.records).toMatchObject([{ title: 'Other' }])
})
