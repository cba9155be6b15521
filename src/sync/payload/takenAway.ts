import { addedLines } from '../../lib/addedLines'
import { lazily } from '../../lib/lazily'
import { sharedEnds } from '../../lib/sharedEnds'
import { type DailyNotes, dailyNoteText, hasNoteText, isFetched, partsOfKey, type Task } from '../../tasks'
import type { SyncData } from '../merge/syncData'
import { followRetiredChain, type RetiredTaskMap } from '../retiredIds'
import { payloadTable } from './payloadTable'

// What an exchange with other devices would take away of what the user has planned and written.

const planLists = [
  'tasks',
  'unscheduledTasks',
  'recurringTasks',
  'habits',
  'goals',
  'projects',
  'areas',
  'gtdFrames',
] as const

/** Who stands in one of these afterwards has only been moved. */
const allLists = [...planLists, 'recycleBin']

interface Plan {
  id: string | number
}

/** By key of the data, the records by their ids; notes by their dates. */
export type TakenRecords = Record<string, Record<string, unknown>>

const listOf = (data: SyncData, key: string) => (Array.isArray(data[key]) ? (data[key] as Plan[]) : [])
/** What a calendar holds comes again from there. */
const isOwnPlan = (record: Plan) => !isFetched(record as Task)
const notesIn = (data: SyncData) => (data.dailyNotes ?? {}) as DailyNotes
const writtenNotes = (data: SyncData) => Object.entries(notesIn(data)).filter(([, note]) => hasNoteText(note))

export const countPlans = (data: SyncData): number =>
  planLists.reduce((sum, key) => sum + listOf(data, key).filter(isOwnPlan).length, writtenNotes(data).length)

/** By date, what users have of their own. Their vaults take over what was everybody's. */
function ownTextsIn(data: SyncData): Map<string, string> {
  const texts = new Map<string, string>()
  for (const [key, note] of writtenNotes(data)) {
    const { name, user } = partsOfKey(key)
    if (user !== null) texts.set(name, `${texts.get(name) ?? ''}\n${dailyNoteText(note)}`)
  }
  return texts
}

export function takenAway(before: SyncData, after: SyncData): TakenRecords {
  const keptIds = lazily(() => new Set(allLists.flatMap(key => listOf(after, key).map(({ id }) => String(id)))))
  const successors = (after.retiredTaskIds ?? {}) as RetiredTaskMap
  const isKept = ({ id }: Plan) =>
    keptIds().has(String(id)) || keptIds().has(followRetiredChain(successors, id) ?? String(id))
  const lists = planLists.flatMap(key => {
    const [own, present] = [listOf(before, key), listOf(after, key)]
    // Of all years, nearly nothing is left between the ends.
    const { middleOf } = sharedEnds(own, present)
    const changed = new Set(middleOf(present).map(({ id }) => String(id)))
    const gone = middleOf(own).filter(record => !changed.has(String(record.id)) && isOwnPlan(record) && !isKept(record))
    return gone.length > 0 ? [[key, Object.fromEntries(gone.map(record => [record.id, record]))]] : []
  })
  if (before.dailyNotes === after.dailyNotes) return Object.fromEntries(lists)
  const ownTexts = lazily(() => ownTextsIn(after))
  const isMoved = (key: string, text: string) => !addedLines(ownTexts().get(key) ?? '', text).trim()
  const notes = writtenNotes(before).filter(
    ([key, note]) => !hasNoteText(notesIn(after)[key]) && !isMoved(key, dailyNoteText(note)),
  )
  return Object.fromEntries(notes.length > 0 ? [...lists, ['dailyNotes', Object.fromEntries(notes)]] : lists)
}

/** The records as the planner stores them, by stored key. */
export const storedTexts = (taken: TakenRecords): Record<string, string> =>
  Object.fromEntries(
    Object.entries(taken).flatMap(([key, records]) => {
      const row = payloadTable[key]
      const value = key === 'dailyNotes' ? records : Object.values(records)
      return row && 'slice' in row ? [[row.slice, JSON.stringify(value)]] : []
    }),
  )
