// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { aDo } from '../dos.fixture'
import type { RuzaWriteResult } from '../ledger/recordController'
import type { RuzaRecord } from '../records'
import { useDoSubmit } from './useDoSubmit'

// Texts come back as their keys, so the tests compare keys and not wording.
vi.mock('../../ui/useTranslation', () => ({ useTranslation: () => ({ t: (key: string) => key }) }))

const written = aDo('manual:1', '09:00–10:00')
/**
 * The same Do with a later updatedAt and another end, as if changed elsewhere.
 */
const newer = { ...written, endTime: '11:00', updatedAt: '2024-05-01T14:00:00Z' }

interface Ledger {
  records: RuzaRecord[]
  pendingIds: string[]
}

/**
 * Renders the hook with an empty ledger. Tests change its records and pending ids through show,
 * and editor reads the latest result at each call, since a render replaces it.
 */
function openEditor(recordRuza: () => Promise<RuzaWriteResult>) {
  const onClose = vi.fn()
  const initialProps: Ledger = { records: [], pendingIds: [] }
  const { result, rerender } = renderHook((ledger: Ledger) => useDoSubmit({ ...ledger, recordRuza, onClose }), {
    initialProps,
  })
  return {
    editor: () => result.current,
    show: rerender,
    onClose,
    submit: (prepare: () => RuzaRecord | null = () => written) => act(() => result.current.submit(prepare)),
  }
}

/**
 * Not stored yet, but kept by the ledger: the editor has to wait without showing an error.
 */
const held = async (): Promise<RuzaWriteResult> => ({ ok: false, error: 'full', held: true })

it.each([
  ['closes once a held Do is stored', written, null],
  ['stays open when a newer copy has taken its place', newer, 'ruza.view.recordChanged'],
])('%s', async (_, stored, error) => {
  const { editor, show, onClose, submit } = openEditor(held)
  // The id is pending before the submit, so the hook leaves the held Do undecided afterwards.
  show({ records: [], pendingIds: [written.id] })
  await submit()
  expect(editor()).toMatchObject({ isHeld: true, error: null })
  expect(onClose).not.toHaveBeenCalled()
  // The id leaves the pending list in the same render that brings the stored copy, which then
  // decides between closing and the error.
  show({ records: [stored], pendingIds: [] })
  expect(onClose).toHaveBeenCalledTimes(error ? 0 : 1)
  // A saved Do stays held, as the hook only calls onClose; a superseded one is let go.
  expect(editor()).toMatchObject({ isHeld: error === null, error })
})

// "pending" has no message of its own and gets the general one.
it.each([
  ['readOnly', 'ruza.view.readOnly'],
  ['notLoaded', 'ruza.view.loadError'],
  ['pending', 'ruza.view.updateFailed'],
])('says why the ledger has refused with "%s"', async (code, message) => {
  const { editor, onClose, submit } = openEditor(async () => ({ ok: false, error: code }))
  await submit()
  expect(editor()).toMatchObject({ error: message, isSubmitting: false })
  expect(onClose).not.toHaveBeenCalled()
})

it('writes nothing for a form without an interval, or of a Do that has changed', async () => {
  const recordRuza = vi.fn(held)
  const { editor, submit } = openEditor(recordRuza)
  await submit(() => {
    throw new TypeError('A time is missing')
  })
  expect(editor().error).toBe('ruza.view.completeInterval')
  await submit(() => null)
  expect(editor().error).toBe('ruza.view.recordChanged')
  // A prepare that throws or answers null ends the submit before the ledger is called.
  expect(recordRuza).not.toHaveBeenCalled()
})
