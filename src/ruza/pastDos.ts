import type { DoSession, PastDo } from '../editing'
import { dayNumber, minutesToTime, timeToMinutes, toMinutesLoose } from '../lib/civilDate'
import { oncePerRecord } from '../lib/oncePerRecord'
import type { Task, VisibilityTest } from '../tasks'
import { type DaySlice, dosNear, ruzaDaySlice } from './doTimes'
import { isLive, singleCopies } from './liveRecords'
import type { RuzaRecord } from './records'
import { buildRecordTaskResolver, type RecordTaskResolver, type TaskSources } from './recordTasks'

// Days that are over show what was really done: its measured times in place of the completed tasks.

// The Dos of each date

interface DoSlice extends DaySlice {
  record: RuzaRecord
}

interface SlicesByDate {
  get(date: string): DoSlice[]
}

export interface PastDoIndex {
  slicesByDate: SlicesByDate
  resolveTask: RecordTaskResolver
}

/** Days between which a Do shows only on its first and on its last one. */
const manyDays = 14

function sliceOn(record: RuzaRecord, date: string): DoSlice[] {
  const { endDate, timingBasis } = record
  const slice = timingBasis !== 'planDuration' && isLive(record) ? ruzaDaySlice(record, date) : null
  const isLong = dayNumber(endDate ?? '') - dayNumber(record.date) > manyDays
  return slice && !(isLong && date !== record.date && date !== endDate) ? [{ record, ...slice }] : []
}

/** Only the Dos of a date that is shown are examined. */
export function indexRuzaSlicesByDate(records: unknown): SlicesByDate {
  const { copies } = singleCopies(records)
  const known = new Map<string, DoSlice[]>()
  function get(date: string) {
    const slices = known.get(date) ?? dosNear(date, copies).flatMap(record => sliceOn(record, date))
    known.set(date, slices)
    return slices
  }
  return { get }
}

export const buildPastDoIndex = (slicesByDate: SlicesByDate, sources: TaskSources): PastDoIndex => ({
  slicesByDate,
  resolveTask: buildRecordTaskResolver(sources),
})

interface DayInput {
  dateStr: string
  index: PastDoIndex
  isVisibleForUser: VisibilityTest
}

/** The Dos of a date that the user sees, each with its task. */
const visibleSlices = ({ dateStr, index, isVisibleForUser }: DayInput) =>
  index.slicesByDate
    .get(dateStr)
    .map(slice => ({ slice, task: index.resolveTask(slice.record) }))
    .filter(({ slice, task }) => isVisibleForUser(task ?? slice.record))

// What a view draws of a date

const withoutTask = 'bg-gray-500'

const drawnDos = oncePerRecord((_record: RuzaRecord) => new Map<string, { task: Task | null; item: PastDo }>())

/** The same item as long as its Do and its task are the same, so that its block isn't drawn again. */
function pastDoOf({ record, ...slice }: DoSlice, task: Task | null, date: string): PastDo {
  const known = drawnDos(record).get(date)
  if (known?.task === task) return known.item
  const item: PastDo = {
    id: `ruza-do:${record.id}:${date}`,
    title: task?.title ?? record.title,
    color: task ? task.color : withoutTask,
    date,
    startTime: minutesToTime(slice.startMinute),
    duration: slice.durationMinutes,
    isAllDay: false,
    completed: false,
    projectId: task?.projectId,
    ruzaDo: true,
    ruzaRecordId: record.id,
    ruzaTaskId: task?.id ?? null,
    ruzaProgress: record.progress,
    ruzaClippedStart: slice.clippedStart,
    ruzaClippedEnd: slice.clippedEnd,
  }
  drawnDos(record).set(date, { task, item })
  return item
}

const taskIdsOf = (slices: ReturnType<typeof visibleSlices>) =>
  new Set(slices.flatMap(({ task }) => (task ? String(task.id) : [])))

/** The tasks that have Dos on a date. */
const tasksWithDosOn = (input: DayInput) => taskIdsOf(visibleSlices(input))

interface DisplayInput extends DayInput {
  dayTasks: Task[]
}

/** The Dos of a date in place of its completed tasks; of those in `replaceIds` alone where it is given. */
function substitutePastDos(input: DisplayInput & { replaceIds?: ReadonlySet<string> | null }): Task[] {
  const { dateStr, dayTasks, replaceIds } = input
  const slices = visibleSlices(input)
  if (slices.length === 0) return dayTasks
  const recorded = taskIdsOf(slices)
  const isReplaced = ({ id, completed }: Task) =>
    completed && recorded.has(String(id)) && (!replaceIds || replaceIds.has(String(id)))
  const dos = slices
    .map(({ slice, task }) => pastDoOf(slice, task, dateStr))
    .sort((a, b) => timeToMinutes(a.startTime) - timeToMinutes(b.startTime) || (a.id < b.id ? -1 : 1))
  return [...dayTasks.filter(task => !isReplaced(task)), ...dos]
}

/** The days to come, and today until something of it has ended, stay as they are planned. */
export function dayDisplayWithDos({
  index,
  todayStr,
  todayEnded = null,
  tagFilter,
  ...day
}: Omit<DisplayInput, 'index'> & {
  index: PastDoIndex | null
  todayStr: string
  todayEnded?: ReadonlySet<string> | null
  tagFilter?: ((items: Task[]) => Task[]) | null
}): Task[] {
  const { dateStr, dayTasks } = day
  const isToday = dateStr === todayStr
  if (!index || dateStr > todayStr || (isToday && !todayEnded)) return dayTasks
  const shown = substitutePastDos({ ...day, index, replaceIds: isToday ? todayEnded : null })
  return tagFilter && shown !== dayTasks ? tagFilter(shown) : shown
}

/** The Dos of each task on a date, by the task's id. */
export function doSessionsByTask(input: DayInput): Map<string, DoSession[]> {
  const sessions = new Map<string, DoSession[]>()
  for (const { slice, task } of visibleSlices(input)) {
    if (!task) continue
    const { record, startMinute, endMinute, clippedStart, clippedEnd } = slice
    const session = { recordId: record.id, startMinute, endMinute, progress: record.progress, clippedStart, clippedEnd }
    sessions.set(String(task.id), [...(sessions.get(String(task.id)) ?? []), session])
  }
  for (const list of sessions.values()) list.sort((a, b) => a.startMinute - b.startMinute || a.endMinute - b.endMinute)
  return sessions
}

// Today

function plannedEndMinute({ startTime, duration }: Task): number | null {
  const start = toMinutesLoose(startTime)
  return start === null ? null : start + (duration ?? 0)
}

interface EndedTasks {
  dateStr: string
  ids: ReadonlySet<string>
  key: string
}

/** The completed tasks of today whose time is over, and which therefore give way to their Dos. */
export function todayEndedTasks(input: DisplayInput & { nowMinute: number }): EndedTasks {
  const recorded = tasksWithDosOn(input)
  const ended = input.dayTasks.filter(task => {
    const end = plannedEndMinute(task)
    const isOver = end !== null && end <= input.nowMinute
    return isOver && !task.isAllDay && task.completed && recorded.has(String(task.id))
  })
  const ids = ended.map(({ id }) => String(id)).sort()
  return { dateStr: input.dateStr, ids: new Set(ids), key: ids.join('|') }
}

/** The known ones as long as nothing has changed or something is being dragged: each change draws the timelines anew. */
export const settleEnded = (known: EndedTasks, next: EndedTasks, gestureActive: boolean): EndedTasks =>
  gestureActive || (known.dateStr === next.dateStr && known.key === next.key) ? known : next
