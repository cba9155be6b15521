export { type AppliedRows, applyRows, restingRows } from './applyRows'
export { changedRows } from './changedRows'
export { type Entity, getLocalEntity, rowText } from './entities'
export { type NoteLineages, withSentNotes } from './noteLineage'
export type { PulledRow } from './rowMerge'
export { entityToSend } from './sentEntity'
export { reconcileCrossListDuplicates } from './taskPlaces'
export {
  classifyVanishedRows,
  deletionTimeOf,
  isPropagated,
  isSuspected,
  type VanishReason,
} from './vanishedRows'
