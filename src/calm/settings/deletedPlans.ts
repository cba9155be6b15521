import { type HushBackupFile, quietStore, type SyncedKey } from '../../accounts'
import { madeByUser } from '../../backup'
import type { Frame } from '../../lib/busyTime'
import { toDateKey } from '../../lib/civilDate'
import { isMap } from '../../lib/isMap'
import { isDeletedBy } from '../../lib/mergeLists'
import { isLaterStamp, recordStamp, stampAfter } from '../../lib/mergeStamp'
import { readTombstones } from '../../platform/tombstones'
import { expiredFrames } from '../../routines'
import { followRetiredChain, readRetiredTaskIds } from '../../sync'
import { deletedVaultKeysKey, isFetched } from '../../tasks'

// Plans of a file that were deleted here: tasks, habits, goals, and all else that leaves its id when it is deleted.

interface Plan {
  id: string
  /** Of a series: the task that it was made of. */
  madeOf?: { id: string }
  updatedAt?: string
  [field: string]: unknown
}

/** The map with the deleted ids of a key. No import brings the routines of a day. */
const deletionsOf = (key: string) => (key === 'dar-adarave-today-routines' ? undefined : madeByUser[key]?.deletedIds)
const planKeys = Object.keys(madeByUser).filter(deletionsOf) as SyncedKey[]

/** When a plan under this key was deleted, if it was. */
function deletionsUnder(key: SyncedKey): (plan: Plan) => string | undefined {
  const [deletions, vaultDeletions] = [deletionsOf(key) ?? '', deletedVaultKeysKey].map(readTombstones)
  return ({ id, importSource }) => {
    const [here, inVault] = [deletions?.[id], importSource === 'obsidian' ? vaultDeletions?.[id] : undefined]
    return isLaterStamp(inVault, here) ? inVault : here
  }
}

/** Records of different kinds may bear the same id. */
const nameOf = (key: SyncedKey, id: unknown) => `${deletionsOf(key)}:${id}`

/** The records of a list, or of lists by name. */
const plansIn = (text: string | null | undefined) => Object.values(JSON.parse(text ?? '[]')).flat() as Plan[]
const ownPlans = (key: SyncedKey) => plansIn(quietStore.read(key))

/** By name, whether the plan can come back. */
type DeletedPlans = ReadonlyMap<string, boolean>

/** `isSeen`: whether a plan is one of the user's, where several share the planner. */
export function deletedPlans({ payload }: HushBackupFile, isSeen: (plan: object) => boolean, now: Date): DeletedPlans {
  const own = planKeys.flatMap(key => ownPlans(key).map(({ id, madeOf }) => ({ key, id, madeOf })))
  const present = new Set(own.map(({ key, id }) => nameOf(key, id)))
  // A task that was made a series, or has got another id, is still there.
  const taken = new Set([...present, ...own.map(({ key, madeOf }) => nameOf(key, madeOf?.id))])
  const retired = readRetiredTaskIds()
  const canReturn = (key: SyncedKey, plan: Plan) =>
    isSeen(plan) &&
    // Feeds bring theirs by themselves, and what is over would go again at once.
    !isFetched(plan) &&
    expiredFrames([plan as unknown as Frame], toDateKey(now)).length === 0 &&
    ![plan.id, followRetiredChain(retired, plan.id), plan.madeOf?.id].some(id => id && taken.has(nameOf(key, id)))
  const deleted = planKeys.flatMap(key => {
    const deletedAt = deletionsUnder(key)
    return plansIn(payload[key])
      .filter(plan => !present.has(nameOf(key, plan.id)) && isDeletedBy(deletedAt(plan), recordStamp(plan), true))
      .map(plan => [nameOf(key, plan.id), canReturn(key, plan)] as const)
  })
  return new Map(deleted)
}

/** By key, the field that names a plan's goal or area. Once that is deleted, the plan goes on alone, until it is back. */
const links: Partial<Record<SyncedKey, { field: string; home: SyncedKey }>> = {
  'dar-adarave-projects': { field: 'goalId', home: 'dar-adarave-goals' },
  'dar-adarave-goals': { field: 'areaId', home: 'dar-adarave-areas' },
}

/** Maps in which plans of these lists have entries, some of them by date. */
const marks: Partial<Record<SyncedKey, SyncedKey[]>> = {
  'hush-plan-meta': ['dar-adarave-goals', 'dar-adarave-projects'],
  'dar-adarave-habit-logs': ['dar-adarave-habits'],
  // Without its count, a later stamp would take away the one that is here.
  'dar-adarave-habit-log-timestamps': ['dar-adarave-habits'],
}
const withoutDate = (name: string) => name.replace(/^\d{4}-\d\d-\d\d:/, '')

/** The file with its deleted plans as if they had been changed now, or without them. */
export function withDeletedPlans<File extends HushBackupFile>(
  backup: File,
  deleted: DeletedPlans,
  bringsBack: boolean,
  now: Date,
): File {
  if (deleted.size === 0) return backup
  const isBack = (key: SyncedKey, id: unknown) => bringsBack && deleted.get(nameOf(key, id)) === true
  const isLeftOut = (key: SyncedKey, id: unknown) => deleted.has(nameOf(key, id)) && !isBack(key, id)

  function settledText(key: SyncedKey, text: string): string {
    const deletedAt = deletionsUnder(key)
    const link = links[key]
    const own = new Map(link && ownPlans(key).map(plan => [plan.id, plan]))

    function settled(plan: Plan): Plan {
      // Devices that know only the deletion forget one that is 5 s older.
      if (isBack(key, plan.id))
        return { ...plan, [madeByUser[key]?.stamp ?? '']: stampAfter(now, deletedAt(plan), 5001) }
      const twin = own.get(plan.id)
      const home = link && plan[link.field]
      const isAlone = link && twin && !twin[link.field] && !isLaterStamp(recordStamp(plan), recordStamp(twin))
      return isAlone && isBack(link.home, home)
        ? { ...twin, [link.field]: home, updatedAt: stampAfter(now, twin.updatedAt) }
        : plan
    }
    const settledList = (list: Plan[]) => list.filter(({ id }) => !isLeftOut(key, id)).map(settled)
    const value: Plan[] | Record<string, Plan[]> = JSON.parse(text)
    return JSON.stringify(
      Array.isArray(value)
        ? settledList(value)
        : Object.fromEntries(Object.entries(value).map(([name, list]) => [name, settledList(list)])),
    )
  }
  function withoutMarks(text: string, lists: SyncedKey[]): string {
    // A day without any would count as news.
    const isEmptyDay = (name: string, mark: unknown) => name !== '' && isMap(mark) && Object.keys(mark).length === 0
    const isGone = (name: string) => lists.some(key => isLeftOut(key, withoutDate(name)))
    return JSON.stringify(JSON.parse(text, (name, mark) => (isGone(name) || isEmptyDay(name, mark) ? undefined : mark)))
  }

  const texts = (Object.entries(backup.payload) as [SyncedKey, string][]).map(([key, text]) => {
    const lists = marks[key]
    if (lists) return [key, withoutMarks(text, lists)]
    return [key, planKeys.includes(key) ? settledText(key, text) : text]
  })
  return { ...backup, payload: Object.fromEntries(texts) }
}
