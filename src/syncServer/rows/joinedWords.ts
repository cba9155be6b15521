import { sameData } from '../../lib/canonicalJson'
import { type Agreed, titleAndTick } from '../../sync/merge/bases'
import type { SyncData } from '../../sync/merge/syncData'
import { type BothSides, homeOf, listsOf, withAllTypedWords } from '../../sync/merge/typedWords'
import { changedRows } from './changedRows'
import { changedAt, type Entity, entityIdOf, splitEntityId } from './entities'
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

/** Sent from here, with its title and tick. `at`: when it was last changed, in ms. */
export interface SentCopy extends Pick<Agreed, 'title' | 'completed'> {
  at: number
}

export const sentCopyOf = (record: object): SentCopy => ({ at: changedAt(record), ...titleAndTick(record) })

export interface UnheardRows {
  /** The planner may lack words that the agreed records have: the local store went back to an earlier state. */
  isBehind: boolean
  /** Others may have got these copies of a row although no answer came, and have taken back what was changed in them. */
  unheardCopies(entityId: string): readonly SentCopy[]
}

interface Joining extends Pick<BothSides, 'own' | 'theirs'>, Pick<RowMerge, 'rows' | 'entityOf'>, UnheardRows {}

/** Brings into the merged planner what was typed into other copies of its records, also before they were moved. */
export function withJoinedWords(data: SyncData, { own, theirs, rows, entityOf, unheardCopies, isBehind }: Joining) {
  const joined = withAllTypedWords(data, {
    own,
    theirs,
    agreedOf(home, id, mine) {
      const lists = listsOf(home)
      const entities = lists.flatMap(list => rows.get(entityIdOf(list, id))?.entity ?? [])
      const origins = entities.flatMap(({ _extra }) => _extra?.madeFrom ?? [])
      // A page that was closed has sent it: this one hears of it once more. An instant alone is not enough: a joined copy is only
      // a moment later than what it was made of.
      const isSame = (copy: object) => entities.every(({ value }) => sameData(value, copy))
      // A copy that was made from an earlier one lacks what has been agreed on since.
      const hasRead = (copy: object) => isSame(copy) || origins.every(origin => changedAt(copy) <= Number(origin))
      const known = agreedCopies(lists, id, entityOf)
      const agreed = isBehind ? null : known.find(hasRead)
      const unheard = lists.flatMap(list => unheardCopies(entityIdOf(list, id)))
      // What this device has sent itself is no news, nor is a copy from which another one was made that comes along. A row may
      // be made from its own instant: another device has only added a day that was ticked earlier.
      const isNews = (entity: Entity) => {
        const at = changedAt(entity.value)
        const isOrigin = entities.some(other => other !== entity && Number(other._extra?.madeFrom) >= at)
        return ![...known.map(changedAt), ...unheard.map(copy => copy.at)].includes(at) && !isOrigin
      }
      const isSureOf = (entity: Entity) =>
        isNews(entity) && unheard.every(({ at }) => Number(entity._extra?.madeFrom) < at)
      // A deletion doesn't tell what it has read.
      const isSure = entities.length > 0 ? entities.every(isSureOf) : unheard.length === 0
      // Who has gone on from such a copy had that in common with this device, unless its browser has broken down since.
      const isRead = ({ at }: SentCopy) =>
        entities.length > 0 &&
        entities.every(entity => isNews(entity) && entity._extra?.madeFrom === at) &&
        mine.every(copy => changedAt(copy) >= at)
      if (!agreed) return null
      const before = titleAndTick(agreed)
      const both = titleAndTick(isSure ? agreed : (unheard.find(isRead) ?? {}))
      // What is here as before that copy was sent may be all that such a browser has, although its user has gone on.
      const isHeld = (field: 'title' | 'completed') =>
        both[field] === before[field] || mine.every(copy => titleAndTick(copy)[field] !== before[field])
      return {
        ...agreed,
        title: isHeld('title') ? both.title : undefined,
        completed: isHeld('completed') ? both.completed : undefined,
      }
    },
  })
  const { changed, vanished } = changedRows(data, joined)
  return { data: joined, dirty: [...changed, ...vanished] }
}
