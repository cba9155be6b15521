import { later } from '../core'

export { useRuzaLedgerRecorder } from './ledger/useRuzaLedgerRecorder'
export { useRuzaRecords } from './ledger/useRuzaRecords'
export { useRuzaRecordUndo } from './ledger/useRuzaRecordUndo'
export { waitingDos } from './ledger/waitingList'
export { mergeRuzaRecordLists } from './pickRecord'
export type { RuzaRecord } from './records'
export { usePastDos } from './usePastDos'
export { useRuzaFocus } from './useRuzaFocus'

// Fetched when one of them is first opened.
export const RuzaDesktopView = later(() => import('./RuzaDesktopView'), 'RuzaDesktopView')
export const PhoneRuzaView = later(() => import('./PhoneRuzaView'), 'PhoneRuzaView')
export const RuzaStatsStrip = later(() => import('./statistics/RuzaStatsStrip'), 'RuzaStatsStrip')
/** They come with the view that answers them. */
export const RuzaHeaderActions = later(async () => {
  await PhoneRuzaView.fetch()
  return import('./RuzaHeaderActions')
}, 'RuzaHeaderActions')
