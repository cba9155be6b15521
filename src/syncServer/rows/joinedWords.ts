import { withSureTitles } from '../../sync/merge/bases'
import type { MergeOptions } from '../../sync/merge/mergeSyncData'
import type { SyncData } from '../../sync/merge/syncData'
import { type BothSides, homeOf, listsOf, withAllTypedWords } from '../../sync/merge/typedWords'
import { changedRows } from './changedRows'
import { changedAt, entityIdOf, splitEntityId } from './entities'
import { lastInCommon, type SentCopy } from './lastInCommon'
import type { RowMerge } from './rowMerge'

type EntityOf = RowMerge['entityOf']

/** What this device and the server last agreed on of a record, whichever lists it stood in; the latest first. */
const agreedCopies = (lists: readonly string[], id: string, entityOf: EntityOf) =>
  lists
    .flatMap(list => (entityOf(entityIdOf(list, id))?.value as object | undefined) ?? [])
    .sort((one, other) => changedAt(other) - changedAt(one))

/**
 * What a record is sent with: when the copy was last changed from which it was made, in ms. Another device may have written
 * since, into a row in which the record stood before. Undefined for records without typed words.
 */
export function originOf(entityId: string, entityOf: EntityOf): { madeFrom: number } | undefined {
  const [kind, id] = splitEntityId(entityId)
  const home = homeOf(kind)
  return home && { madeFrom: changedAt(agreedCopies(listsOf(home), id, entityOf)[0]) }
}

export interface UnheardRows {
  /** The planner may lack words that the agreed records have: the local store went back to an earlier state. */
  isBehind: boolean
  /** Others may have got these copies of a row although no answer came, and have taken back what was changed in them. */
  unheardCopies(entityId: string): readonly SentCopy[]
}

interface Joining
  extends Pick<BothSides, 'own' | 'theirs'>,
    Pick<RowMerge, 'rows' | 'entityOf'>,
    Pick<MergeOptions, 'isUnsure'>,
    UnheardRows {}

/** Brings into the merged planner what was typed into other copies of its records, also before they were moved. */
export function withJoinedWords(data: SyncData, joining: Joining) {
  const { own, theirs, rows, entityOf, unheardCopies, isBehind, isUnsure } = joining
  const joined = withAllTypedWords(data, {
    own,
    theirs,
    agreedOf(home, id) {
      if (isBehind) return null
      const lists = listsOf(home)
      const copies = lists
        .flatMap(list => rows.get(entityIdOf(list, id))?.entity ?? [])
        .map(({ value, _extra }) => ({ record: value as object, madeFrom: Number(_extra?.madeFrom) }))
      const sent = lists.flatMap(list => unheardCopies(entityIdOf(list, id)))
      const common = lastInCommon(copies, agreedCopies(lists, id, entityOf), sent)
      return common && isUnsure ? withSureTitles(common, []) : common
    },
  })
  const { changed, vanished } = changedRows(data, joined)
  return { data: joined, dirty: [...changed, ...vanished] }
}
