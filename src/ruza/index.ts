/*
 * Gathers the ledger hooks, the record helpers and the screens under one entry. Hooks and helpers
 * are plain re-exports, while the screens are passed to fetchedScreen as import() calls, so this
 * module itself doesn't import them statically.
 */
import { fetchedScreen } from '../core'

export { readRestoreMark } from './ledger/finishRestore'
export type { WriteTexts } from './ledger/recordStore'
export { useRuzaLedgerRecorder } from './ledger/useRuzaLedgerRecorder'
export { useRuzaRecords } from './ledger/useRuzaRecords'
export { useRuzaRecordUndo } from './ledger/useRuzaRecordUndo'
export { waitingDos } from './ledger/waitingList'
export { mergeRuzaRecordLists } from './pickRecord'
export type { RuzaRecord } from './records'
export { usePastDos } from './usePastDos'
export { useRuzaFocus } from './useRuzaFocus'

// Fetched when one of them is first opened.
export const RuzaDesktopView = fetchedScreen(() => import('./RuzaDesktopView'), 'RuzaDesktopView')
export const PhoneRuzaView = fetchedScreen(() => import('./PhoneRuzaView'), 'PhoneRuzaView')
export const RuzaStatsStrip = fetchedScreen(() => import('./statistics/RuzaStatsStrip'), 'RuzaStatsStrip')
/** The buttons come with the view that answers them. */
export const RuzaHeaderActions = fetchedScreen(async () => {
  // The import begins only after the phone view has been fetched; if that fetch rejects, this one
  // does too.
  await PhoneRuzaView.fetch()
  return import('./RuzaHeaderActions')
}, 'RuzaHeaderActions')
