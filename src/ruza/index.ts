export { useRuzaLedgerRecorder } from './ledger/useRuzaLedgerRecorder'
export { useRuzaRecords } from './ledger/useRuzaRecords'
export { useRuzaRecordUndo } from './ledger/useRuzaRecordUndo'
export { usePastDos } from './usePastDos'
