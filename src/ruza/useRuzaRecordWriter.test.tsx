// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { aDo } from './dos.fixture'
import type { RuzaWriteResult } from './ledger/recordController'
import type { RuzaRecord } from './records'
import { useRuzaRecordWriter } from './useRuzaRecordWriter'

/**
 * Three states of one Do under the same id: the stored one, an edit of 13:00, and one of 14:00
 * that beats the edit.
 */
const stored = aDo('manual:1', '09:00–10:00')
const edited = { ...stored, endTime: '10:30', updatedAt: '2024-05-01T13:00:00Z' }
const newer = { ...stored, endTime: '11:00', updatedAt: '2024-05-01T14:00:00Z' }

/** A view whose ledger answers when the test says so. */
function openView() {
  // The resolvers of calls not yet answered, oldest first.
  const answers: ((result: RuzaWriteResult) => void)[] = []
  const recordRuza = vi.fn(
    (_records: RuzaRecord[], _replaced: RuzaRecord[]) => new Promise<RuzaWriteResult>(answer => answers.push(answer)),
  )
  const onWritten = vi.fn()
  const { result, rerender } = renderHook(records => useRuzaRecordWriter({ records, recordRuza, onWritten }), {
    initialProps: [stored],
  })
  return {
    // Read through a function, because each render replaces result.current.
    writer: () => result.current,
    recordRuza,
    onWritten,
    show: (record: RuzaRecord) => rerender([record]),
    /** Writes, and lets the ledger answer. */
    async write(answer: RuzaWriteResult) {
      // write runs up to its call of recordRuza before it yields, so the resolver is already
      // queued when act takes it. Had it returned early, the queue would be empty and the answer
      // would go nowhere.
      const written = result.current.write([edited])
      await act(async () => answers.shift()?.(answer))
      return written
    },
  }
}

it('writes an edit in place of the copy that it was made from', async () => {
  const view = openView()
  expect(await view.write({ ok: true, value: [edited] })).toMatchObject({ ok: true })
  expect(view.recordRuza).toHaveBeenCalledExactlyOnceWith([edited], [stored])
  expect(view.onWritten).toHaveBeenCalledExactlyOnceWith(stored, edited)
  expect(view.writer()).toMatchObject({ pendingIds: [], conflict: false })
})

it('writes nothing for a copy that says the same, and only one of a Do at a time', async () => {
  const view = openView()
  // The spread gives a new object with equal data, so this passes only if contents are compared
  // and not references.
  expect(await view.writer().write([{ ...stored }])).toMatchObject({ ok: true })
  expect(view.recordRuza).not.toHaveBeenCalled()
  // This write gets no answer, which keeps its id pending for the lines below.
  act(() => void view.writer().write([edited]))
  expect(view.writer().pendingIds).toEqual(['manual:1'])
  // Refused by id, although the second record is the newer one.
  expect(await view.writer().write([newer])).toEqual({ ok: false, error: 'pending' })
})

it.each<[string, RuzaWriteResult]>([
  ['another device', { ok: true, value: [newer] }],
  ['another window', { ok: false, error: 'recordChanged' }],
])('tells of an edit that has lost against that of %s', async (_, answer) => {
  const view = openView()
  // In the first case the ledger says ok but returns the 14:00 record, and the writer still has to
  // report a loss.
  expect(await view.write(answer)).toEqual({ ok: false, error: 'recordChanged' })
  expect(view.writer().conflict).toBe(true)
  expect(view.onWritten).not.toHaveBeenCalled()
})

it.each([
  ['it is stored', edited, false],
  ['a newer one takes its place', newer, true],
])('counts a held edit at once, and waits until %s', async (_, next, conflict) => {
  const view = openView()
  await view.write({ ok: false, error: 'full', held: true })
  // A held write counts as accepted although its result is not ok.
  expect(view.onWritten).toHaveBeenCalledOnce()
  expect(view.writer()).toMatchObject({ pendingIds: ['manual:1'], conflict: false })
  // No second answer comes: the new records alone settle the held write.
  view.show(next)
  expect(view.writer()).toMatchObject({ pendingIds: [], conflict })
})

it('can be tried again after a refusal', async () => {
  const view = openView()
  expect(await view.write({ ok: false, error: 'readOnly' })).toEqual({ ok: false, error: 'readOnly' })
  // An id left pending here would block the next attempt.
  expect(view.writer()).toMatchObject({ pendingIds: [], conflict: false })
  expect(view.onWritten).not.toHaveBeenCalled()
})
