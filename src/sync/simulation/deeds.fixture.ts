/*
 * Describes single actions of a user as functions from a planner's data to the part of it that
 * changes. A history calls a deed with the data and a moment, which supplies the clock, a fresh
 * word and the choices, and lays the result over the planner. Small factories cover what most
 * lists have in common, such as adding, changing, removing and moving; the rest is written out.
 * Records are replaced and not altered in place, and an edit passes on the former stamp together
 * with the clock, so that its new stamp doesn't rest on the clock alone.
 */
import { type HyperZelvoSessionConfig, type Project, stampSessions } from '../../goals'
import type { Frame } from '../../lib/busyTime'
import { addDays, localMidnightIso, toDateKey } from '../../lib/civilDate'
import { madeAt, recordStamp, stampAfter } from '../../lib/mergeStamp'
import { stampSeries } from '../../lib/ruleAndDays'
import { withFrameException } from '../../routines'
import {
  type DailyNotes,
  dailyNoteText,
  type RecurringTask,
  type RecycleBinEntry,
  restoredRecord,
  type Subtask,
  type Task,
  toBinEntry,
  toDayRecord,
  toInboxRecord,
} from '../../tasks'
import type { SyncData } from '../merge/syncData'
import { taskPlaces } from '../merge/taskLists'

// What somebody does with a planner, as the planner would store it.

/** Where the choices of a history come from, and what it has written. */
interface Moment {
  now: Date
  /** A word that stands nowhere else. */
  word: string
  /**
   * Callers have to reckon with undefined, as for an empty list. They then do nothing or fall back
   * on a fixed value.
   */
  pick<T>(choices: readonly T[]): T | undefined
}

/**
 * The result holds only the keys that have changed. Undefined means that there was nothing to act
 * on.
 */
type Deed = (data: SyncData, moment: Moment) => SyncData | undefined

/**
 * What the shared factories read of a record, whichever list it comes from. Some kinds are stamped
 * in `lastModified` and others in `updatedAt`, so a factory has to be told which one to write.
 */
interface Stamped {
  id: string | number
  title?: string
  lastModified?: string
  updatedAt?: string
  notes?: string
  description?: string
  subtasks?: Subtask[]
  completed?: boolean
}

/**
 * A missing list reads as empty. The cast checks nothing, so the caller must name the type that
 * the key really holds. What comes back is the planner's own array and must not be altered.
 */
const listOf = <T = Stamped>(data: SyncData, key: string) => (data[key] ?? []) as T[]
const mapOf = <T = string>(data: SyncData, key: string) => (data[key] ?? {}) as Record<string, T>

/**
 * The word becomes the id, so a record can be traced to the deed that made it. The stamp is spread
 * last and can't be overridden by the fields. With no former stamp to follow, it is simply the
 * clock.
 */
const add =
  (key: string, stampField: string, fields: (moment: Moment) => object): Deed =>
  (data, moment) => ({
    [key]: [...listOf(data, key), { id: moment.word, ...fields(moment), [stampField]: moment.now.toISOString() }],
  })

const change =
  (key: string, stampField: 'lastModified' | 'updatedAt', fields: (moment: Moment, record: Stamped) => object): Deed =>
  (data, moment) => {
    const record = moment.pick(listOf(data, key))
    if (!record) return
    // The stamp comes after the fields for the same reason as in `add`, and takes the record's
    // former stamp into account.
    const changed = { ...record, ...fields(moment, record), [stampField]: stampAfter(moment.now, recordStamp(record)) }
    // The record is found again by identity and not by id, so exactly the one that was picked is
    // replaced and the order of the list stays.
    return { [key]: listOf(data, key).map(other => (other === record ? changed : other)) }
  }

/**
 * Takes a record out of its list and leaves a tombstone under its id. Both belong in one result:
 * without the tombstone, another device's copy would look like a record that is new here.
 */
const remove =
  (key: string, tombstones: string): Deed =>
  (data, { now, pick }) => {
    const record = pick(listOf(data, key))
    if (!record) return
    const deletedAt = stampAfter(now, recordStamp(record), 1000)
    return {
      [key]: listOf(data, key).filter(other => other !== record),
      [tombstones]: { ...mapOf(data, tombstones), [record.id]: deletedAt },
    }
  }

/** The id of a task that any device may make. */
export const alike = 'moved-alike'

const title = ({ word }: Moment) => ({ title: word })

/** Below, above or beside what stands there, as people write. */
const withWord = (text: string | undefined, { word, pick }: Moment) =>
  text ? pick([`${text}\n${word}`, `${word}\n${text}`, `${text} ${word}`]) : word

/**
 * With the notes "milk" and the word w5, this gives "milk" and "w5" on two lines in either order,
 * or "milk w5" on one. Empty notes become just "w5".
 */
const typeInNotes = (key: string) =>
  change(key, 'lastModified', (moment, { notes }) => ({ notes: withWord(notes, moment) }))

/**
 * The word serves as id and title, so a merged list shows which deed each subtask came from. A
 * task without subtasks gets its first one.
 */
const addSubtask = (key: string) =>
  change(key, 'lastModified', ({ word }, { subtasks = [] }) => ({
    subtasks: [...subtasks, { id: word, title: word, completed: false }],
  }))

/** What every planned task begins with. */
const shopping = ['milk', 'bread'].map(id => ({ id, title: id, completed: false }))

/**
 * Index 0 means the first subtask and -1 the last; with a single subtask both are the same. An
 * empty list stays empty, yet the task still gets a new stamp.
 */
const changeSubtask = (key: string, index: 0 | -1, fields: (subtask: Subtask, moment: Moment) => Partial<Subtask>) =>
  change(key, 'lastModified', (moment, { subtasks }) => ({
    subtasks: subtasks?.map(subtask =>
      subtask === subtasks.at(index) ? { ...subtask, ...fields(subtask, moment) } : subtask,
    ),
  }))
/**
 * Toggles, so the same deed played twice takes the tick back.
 */
const tickSubtask = (key: string, index: 0 | -1) =>
  changeSubtask(key, index, ({ completed }) => ({ completed: !completed }))

const describe = (key: string) =>
  change(key, 'updatedAt', (moment, { description }) => ({ description: withWord(description, moment) }))

/**
 * The two lists must differ: with the same key twice, the second entry would replace the first and
 * the task would stand there double. No stamp is written here, that is left to `moved`, and no
 * tombstone either, as the task lives on elsewhere.
 */
const moveBetween =
  (from: string, to: string, moved: (task: Task, moment: Moment, data: SyncData) => Task): Deed =>
  (data, moment) => {
    const task = moment.pick(listOf<Task>(data, from))
    if (!task) return
    // `moved` gets the data from before the move, in which a restore looks up the tombstone of its
    // entry.
    return {
      [from]: listOf<Task>(data, from).filter(other => other !== task),
      [to]: [...listOf(data, to), moved(task, moment, data)],
    }
  }

/**
 * Ticks a day of a series or takes the tick back. The day's stamp is written in both cases: with
 * "2026-03-09" done, picking it again empties the list but leaves a newer stamp for that day,
 * which tells a tick taken back from one never made.
 */
const toggleDate: Deed = (data, { now, pick }) => {
  const series = pick(listOf<RecurringTask>(data, 'recurringTasks'))
  const date = pick(['2026-03-09', '2026-03-10', '2026-03-11'])
  if (!series || !date) return
  const { completedDates = [], completedDatesTimestamps: stamps } = series
  const changed = {
    ...series,
    completedDates: completedDates.includes(date)
      ? completedDates.filter(other => other !== date)
      : [...completedDates, date],
    completedDatesTimestamps: { ...stamps, [date]: stampAfter(now, stamps?.[date]) },
    lastModified: stampAfter(now, series.lastModified),
  }
  return { recurringTasks: listOf(data, 'recurringTasks').map(other => (other === series ? changed : other)) }
}

const changeSeries =
  (fields: (series: RecurringTask, moment: Moment) => Partial<RecurringTask>): Deed =>
  (data, moment) => {
    const series = moment.pick(listOf<RecurringTask>(data, 'recurringTasks'))
    if (!series) return
    const lastModified = stampAfter(moment.now, series.lastModified)
    // `stampSeries` gets the series before and after the change, so it has to run once all fields
    // are in place.
    const changed = stampSeries({ ...series, ...fields(series, moment), lastModified }, series, moment.now)
    return { recurringTasks: listOf(data, 'recurringTasks').map(other => (other === series ? changed : other)) }
  }

/**
 * For the session settings inside a project. The function gets the old settings and returns
 * complete new ones, since they replace the old ones as a whole.
 */
const changeSessions =
  (sessions: (before: HyperZelvoSessionConfig, moment: Moment) => HyperZelvoSessionConfig): Deed =>
  (data, moment) => {
    const project = moment.pick(listOf<Project>(data, 'projects'))
    // A project without session settings has nothing to change here.
    if (!project?.hyperzelvo) return
    const updatedAt = stampAfter(moment.now, project.updatedAt)
    const hyperzelvo = sessions(project.hyperzelvo, moment)
    // As with a series, the finished project is handed over together with its former state.
    const changed = stampSessions({ ...project, hyperzelvo, updatedAt }, project, moment.now)
    return { projects: listOf(data, 'projects').map(other => (other === project ? changed : other)) }
  }

/**
 * For to-dos known only by a uid, with no record in the planner. The stamp stays when the uid
 * leaves the list, as it does for the days of a series.
 */
const toggleTodo: Deed = (data, { now, pick }) => {
  const uid = pick(['milk', 'post']) ?? ''
  const uids = listOf<string>(data, 'completedTaskUids')
  const stamps = mapOf(data, 'completedTaskUidTimestamps')
  return {
    completedTaskUids: uids.includes(uid) ? uids.filter(other => other !== uid) : [...uids, uid],
    completedTaskUidTimestamps: { ...stamps, [uid]: stampAfter(now, stamps[uid]) },
  }
}

const countHabit: Deed = (data, { now, pick }) => {
  const habit = pick(listOf(data, 'habits'))
  const date = pick(['2026-03-10', '2026-03-11'])
  const count = pick([0, 1, 2, 3])
  // Zero is a count like the others, so only undefined may stop the deed.
  if (!habit || !date || count === undefined) return
  const logs = mapOf<Record<string, number>>(data, 'habitLogs')
  const stamps = mapOf(data, 'habitLogTimestamps')
  // The stamp goes by day and habit together, for example "2026-03-10:w4". Two habits counted on
  // one day thus keep separate stamps.
  const cell = `${date}:${habit.id}`
  // The inner spread keeps the day's other habits. For the first count of a day it spreads
  // undefined, which adds nothing.
  return {
    habitLogs: { ...logs, [date]: { ...logs[date], [habit.id]: count } },
    habitLogTimestamps: { ...stamps, [cell]: stampAfter(now, stamps[cell]) },
  }
}

const writeNote =
  (write: (text: string, word: string) => string): Deed =>
  (data, { now, word, pick }) => {
    const notes = data.dailyNotes as DailyNotes
    // The last choice is a key with a suffix after the date, so that notes kept under such keys
    // take part as well.
    const date = pick(['2026-03-10', '2026-03-11', '2026-03-11:ann']) ?? ''
    const text = write(dailyNoteText(notes[date]), word)
    const lastModified = stampAfter(now, notes[date]?.lastModified)
    // A cleared note isn't removed from the map: its entry stays with an empty text, a stamp and
    // `deleted`, so the clearing itself can be carried to other devices.
    return { dailyNotes: { ...notes, [date]: text ? { text, lastModified } : { text, lastModified, deleted: true } } }
  }

/**
 * For a single value whose stamp stands beside it: `habitsEnabled` is stamped in
 * `habitsEnabledUpdatedAt`. The name of the stamp is built from the key, so it must follow that
 * pattern.
 */
const set =
  (key: string, value: (moment: Moment) => unknown): Deed =>
  (data, moment) => ({
    [key]: value(moment),
    [`${key}UpdatedAt`]: stampAfter(moment.now, data[`${key}UpdatedAt`] as string | null),
  })

interface Chip extends Stamped {
  name: string
}
/**
 * Routines stand in lists by name, of which these deeds use just `everyday`.
 */
const routinesOf = (data: SyncData) => mapOf<Chip[]>(data, 'routineDefinitions').everyday ?? []
/**
 * Writes the whole map anew with `everyday` alone. That fits planners that began as
 * `emptyPlanner`; a list under another name would be lost.
 */
const changeRoutines = (data: SyncData, change: (chips: Chip[]) => Chip[]) => ({
  routineDefinitions: { everyday: change(routinesOf(data)) },
})

/** The planner has noticed that another day has begun. */
export function beginDay(data: SyncData, now: Date): SyncData {
  // The stamps are those of midnight and not of the moment when the change of day was noticed.
  // Devices in one time zone that notice it at different hours write the same stamps, and what is
  // done later that day has a newer one.
  const midnight = localMidnightIso(now)
  const atMidnight = (ids: string[]) => Object.fromEntries(ids.map(id => [id, midnight]))
  // Emptying the lists alone would tell other devices nothing. Yesterday's routines are therefore
  // noted as removed, and each known completion stamp is moved to midnight while its completion
  // goes.
  return {
    routinesDate: toDateKey(now),
    todayRoutines: [],
    removedTodayRoutineIds: {
      ...mapOf(data, 'removedTodayRoutineIds'),
      ...atMidnight(listOf(data, 'todayRoutines').map(({ id }) => String(id))),
    },
    routineCompletions: {},
    routineCompletionTimestamps: atMidnight(Object.keys(mapOf(data, 'routineCompletionTimestamps'))),
  }
}

/** "Every day": the task goes, and its series knows what it was. Some give it another title at once. */
const repeat =
  (key: string): Deed =>
  (data, { now, word, pick }) => {
    const task = pick(listOf(data, key))
    if (!task) return
    const { id, notes, subtasks } = task
    // The series gets an id of its own, and `madeOf` keeps the task's id, notes and subtasks as
    // they were, for a later undo. The id is stored as text, though a task's may be a number.
    const series = {
      ...{ id: word, title: pick([task.title, word]), notes, subtasks, lastModified: now.toISOString() },
      ...{ recurrence: { type: 'daily', startDate: '2026-03-01' }, madeOf: { id: String(id), notes, subtasks } },
    }
    // The task leaves with a tombstone in the same result that brings the series, so no state in
    // between holds both or neither.
    return {
      [key]: listOf(data, key).filter(other => other !== task),
      recurringTasks: [...listOf(data, 'recurringTasks'), series],
      deletedTaskIds: { ...mapOf(data, 'deletedTaskIds'), [id]: stampAfter(now, recordStamp(task), 1000) },
    }
  }

/** The task returns as it was, and its series goes. What was written into that since then waits in the recycle bin. */
const undoRepeat: Deed = (data, { now, word, pick }) => {
  // Only a series that was made of a task can be undone; one that was added as a series has no
  // `madeOf`.
  const series = pick(listOf<RecurringTask>(data, 'recurringTasks').filter(({ madeOf }) => madeOf))
  const id = series?.madeOf?.id
  // If the task already stands in one of the lists again, another one with its id would be a
  // duplicate. The ids are compared as text, because `madeOf` holds text.
  if (!series || !id || taskPlaces.some(place => listOf(data, place).some(other => String(other.id) === id))) return
  const deletedIds = mapOf(data, 'deletedTaskIds')
  // `madeOf` holds no title, so the task comes back under its id. For one planned as w1, that is
  // the title it began with.
  const task = { ...series.madeOf, title: id, deletedAt: deletedIds[id] } as RecycleBinEntry
  const { notes, subtasks } = series
  // The copy needs a new id: that of the series gets a tombstone below, which would apply to the
  // copy, too.
  const copy = toBinEntry({ id: word, title: series.title, notes, subtasks } as Task, 'calendar', now)
  // The task's own tombstone stays in the map. That is why `restoredRecord` is given its stamp, as
  // in `restore`.
  return {
    tasks: [...listOf(data, 'tasks'), restoredRecord(task, now, deletedIds[id])],
    recycleBin: [...listOf(data, 'recycleBin'), copy],
    recurringTasks: listOf(data, 'recurringTasks').filter(other => other !== series),
    deletedTaskIds: { ...deletedIds, [series.id]: stampAfter(now, series.lastModified, 1000) },
  }
}

/** By subject: whoever does many things with few records meets more. */
export const subjects: Record<string, Record<string, Deed>> = {
  tasks: {
    planTask: add('tasks', 'lastModified', moment => ({
      ...title(moment),
      date: '2026-03-10',
      startTime: '10:00',
      subtasks: shopping,
    })),
    noteTask: add('unscheduledTasks', 'lastModified', title),
    /** As each device would by itself: of a day of a series, or for a session. */
    makeAlike(data, { now }) {
      const known = taskPlaces.flatMap(place => listOf(data, place).map(({ id }) => id))
      // A device makes this task once at most: neither while it stands in a list nor after it was
      // deleted for good. Two devices that haven't met may still both make it, under the same id.
      if (known.includes(alike) || mapOf(data, 'deletedTaskIds')[alike]) return
      return { tasks: [...listOf(data, 'tasks'), { id: alike, title: 'Swim', date: '2026-03-11', ...madeAt(now) }] }
    },
    renamePlanned: change('tasks', 'lastModified', title),
    renameWaiting: change('unscheduledTasks', 'lastModified', title),
    postpone: change('tasks', 'lastModified', ({ now }) => ({ date: addDays(toDateKey(now), 1) })),
    moveToInbox: moveBetween('tasks', 'unscheduledTasks', (task, { now }) => toInboxRecord(task, now)),
    moveToDay: moveBetween('unscheduledTasks', 'tasks', (task, { now }) =>
      toDayRecord(task, { date: '2026-03-12', startTime: '08:00' }, now),
    ),
    binPlanned: moveBetween('tasks', 'recycleBin', (task, { now }) => toBinEntry(task, 'calendar', now)),
    binWaiting: moveBetween('unscheduledTasks', 'recycleBin', (task, { now }) => toBinEntry(task, 'inbox', now)),
    restore: moveBetween('recycleBin', 'tasks', (entry, { now }, data) =>
      restoredRecord(entry as RecycleBinEntry, now, mapOf(data, 'deletedTaskIds')[entry.id]),
    ),
    deleteForGood: remove('recycleBin', 'deletedTaskIds'),
    // The order of the inbox has a stamp of its own, and the tasks keep theirs. `toReversed` makes
    // a new array, where `reverse` would alter the planner's.
    reorderInbox: (data, { now }) => ({
      unscheduledTasks: listOf(data, 'unscheduledTasks').toReversed(),
      unscheduledOrderTimestamp: stampAfter(now, data.unscheduledOrderTimestamp as string | null),
    }),
    typeInPlanned: typeInNotes('tasks'),
    typeInWaiting: typeInNotes('unscheduledTasks'),
    typeInSeries: typeInNotes('recurringTasks'),
    addSubtaskToPlanned: addSubtask('tasks'),
    addSubtaskToWaiting: addSubtask('unscheduledTasks'),
    addSubtaskToSeries: addSubtask('recurringTasks'),
    deleteFirstLine: change('tasks', 'lastModified', (_, { notes }) => ({
      notes: notes?.split('\n').slice(1).join('\n'),
    })),
    deleteSubtask: change('tasks', 'lastModified', (_, { subtasks }) => ({ subtasks: subtasks?.slice(1) })),
    /** As Undo does after its deletion. */
    bringBackSubtask: change('tasks', 'lastModified', (_, { subtasks = [] }) => ({
      subtasks: [...shopping.filter(({ id }) => !subtasks.some(subtask => subtask.id === id)), ...subtasks],
    })),
    tickFirstSubtask: tickSubtask('tasks', 0),
    tickLastSubtask: tickSubtask('tasks', -1),
    tickSubtaskOfSeries: tickSubtask('recurringTasks', 0),
    renameSubtask: changeSubtask('tasks', 0, (_, moment) => title(moment)),
    tick: change('tasks', 'lastModified', ({ word }, { completed }) => ({ completed: !completed, transitionId: word })),
    repeatPlanned: repeat('tasks'),
    repeatWaiting: repeat('unscheduledTasks'),
    undoRepeat,
  },
  series: {
    addSeries: add('recurringTasks', 'lastModified', moment => ({
      ...title(moment),
      recurrence: { type: 'daily', startDate: '2026-03-01' },
    })),
    renameSeries: change('recurringTasks', 'lastModified', title),
    toggleDate,
    changeDay: changeSeries(({ exceptions }, { word, pick }) => {
      // Works as a switch. A day that already has an exception loses it; another gets one with the
      // word as title. Days that weren't picked are carried over in `others`.
      const date = pick(['2026-03-09', '2026-03-10', '2026-03-11']) ?? ''
      const { [date]: own, ...others } = exceptions ?? {}
      return { exceptions: own ? others : { ...others, [date]: { title: word } } }
    }),
    changeEnd: changeSeries(({ recurrence }, { pick }) => ({
      recurrence: { ...recurrence, endDate: pick(['2026-03-09', '2026-03-10', undefined]) },
    })),
    deleteSeries: remove('recurringTasks', 'deletedTaskIds'),
  },
  calendar: { toggleTodo },
  plans: {
    addGoal: add('goals', 'updatedAt', title),
    describeGoal: describe('goals'),
    renameGoal: change('goals', 'updatedAt', title),
    archiveGoal: change('goals', 'updatedAt', () => ({ status: 'archived' })),
    deleteGoal: remove('goals', 'deletedGoalIds'),
    // The fields given to `add` see only the moment. This deed wraps it to reach the goals in the
    // data, and without any goal the project gets an undefined `goalId`.
    addProjectToGoal: (data, moment) =>
      add('projects', 'updatedAt', () => ({ ...title(moment), goalId: moment.pick(listOf(data, 'goals'))?.id }))(
        data,
        moment,
      ),
  },
  sessions: {
    addProject: add('projects', 'updatedAt', moment => ({ ...title(moment), hyperzelvo: { enabled: true } })),
    describeProject: describe('projects'),
    renameProject: change('projects', 'updatedAt', title),
    changeSessions: changeSessions((sessions, { word }) => ({ ...sessions, scheduledTime: word })),
    changeSessionDay: changeSessions((sessions, { word, pick }) => {
      // The same switch as for a day of a series, here with the word as the time of that day's
      // session.
      const date = pick(['2026-03-09', '2026-03-10']) ?? ''
      const { [date]: own, ...others } = sessions.scheduledTimeOverrides ?? {}
      return { ...sessions, scheduledTimeOverrides: own ? others : { ...others, [date]: word } }
    }),
    deleteProject: remove('projects', 'deletedProjectIds'),
  },
  frames: {
    addFrame: add('gtdFrames', 'lastModified', ({ word }) => ({ label: word })),
    renameFrame: change('gtdFrames', 'lastModified', ({ word }) => ({ label: word })),
    changeFrameDay(data, { now, word, pick }) {
      const frame = pick(listOf<Frame>(data, 'gtdFrames'))
      const date = pick(['2026-03-09', '2026-03-10']) ?? ''
      // A day that has an exception is handed on with undefined, one that has none with a new
      // start.
      const exception = frame?.exceptions?.[date] ? undefined : { start: word }
      const changed = frame && withFrameException(frame, date, exception, now)
      // Without a frame to pick, the result is undefined, which means that nothing was done.
      return frame && { gtdFrames: listOf(data, 'gtdFrames').map(other => (other === frame ? changed : other)) }
    },
    deleteFrame: remove('gtdFrames', 'deletedFrameIds'),
  },
  habits: {
    addHabit: add('habits', 'createdAt', ({ word }) => ({ name: word })),
    renameHabit: change('habits', 'lastModified', ({ word }) => ({ name: word })),
    deleteHabit: remove('habits', 'deletedHabitIds'),
    countHabit,
    importHealth: (data, { now, word, pick }) => {
      const habit = pick(listOf(data, 'habits'))
      // An import writes only its own mark. `lastModified` stays as it was, so this doesn't count
      // as an edit by the user. Spreading an undefined habit does no harm, as the next line then
      // returns undefined.
      const imported = { ...habit, lastAutoSync: { deviceId: word, timestamp: now.toISOString() } }
      return habit && { habits: listOf(data, 'habits').map(other => (other === habit ? imported : other)) }
    },
  },
  routines: {
    addRoutine: (data, { now, word }) =>
      changeRoutines(data, chips => [...chips, { id: word, name: word, lastModified: now.toISOString() }]),
    deleteRoutine(data, { now, pick }) {
      const chip = pick(routinesOf(data))
      if (!chip) return
      const deletedAt = stampAfter(now, chip.lastModified)
      // The routine also leaves today's list, which holds copies of the routines and not
      // references. The tombstone goes by the id that both share.
      return {
        ...changeRoutines(data, chips => chips.filter(other => other !== chip)),
        todayRoutines: listOf(data, 'todayRoutines').filter(({ id }) => id !== chip.id),
        deletedRoutineChipIds: { ...mapOf(data, 'deletedRoutineChipIds'), [chip.id]: deletedAt },
      }
    },
    pickForToday(data, { now, pick }) {
      const chip = pick(routinesOf(data))
      if (!chip || listOf(data, 'todayRoutines').some(({ id }) => id === chip.id)) return
      // The routine can't be both picked and removed, so its removal is taken out of the map. The
      // stamp of that removal goes into the new one, which has to count against it on other
      // devices.
      const { [chip.id]: removedAt, ...removed } = mapOf(data, 'removedTodayRoutineIds')
      const picked = { ...chip, lastModified: stampAfter(now, removedAt) }
      return { todayRoutines: [...listOf(data, 'todayRoutines'), picked], removedTodayRoutineIds: removed }
    },
    takeFromToday: remove('todayRoutines', 'removedTodayRoutineIds'),
    completeRoutine(data, { now, pick }) {
      const id = pick(listOf(data, 'todayRoutines'))?.id
      if (id === undefined) return
      // A second press takes the completion back. The value is the planner's current routine day
      // and not the clock's date, so the two differ until the change of day has been noticed.
      const { [id]: isDone, ...others } = mapOf(data, 'routineCompletions')
      const stamps = mapOf(data, 'routineCompletionTimestamps')
      // The stamp is written either way, or a completion taken back would look the same as one
      // never made.
      return {
        routineCompletions: isDone ? others : { ...others, [id]: data.routinesDate },
        routineCompletionTimestamps: { ...stamps, [id]: stampAfter(now, stamps[id]) },
      }
    },
  },
  notes: {
    addLine: writeNote((text, word) => (text ? `${text}\n${word}` : word)),
    changeLine: writeNote((text, word) => `${word} ${text}`.trim()),
    clearNote: writeNote(() => ''),
  },
  settings: {
    switchHabits: set('habitsEnabled', ({ pick }) => pick([true, false])),
    /** The main feed stands in the list of feeds, too. */
    setAddress: (data, moment) => ({
      ...set('syncUrl', ({ word, pick }) => pick(['', word]))(data, moment),
      icsCalendarsUpdatedAt: stampAfter(moment.now, data.icsCalendarsUpdatedAt as string | null),
    }),
    // Here the stamp stands inside the window and not beside the key, so `set` doesn't fit. Only
    // `defaults` is replaced, and other windows are kept.
    setDayWindow: (data, { now, word }) => {
      const windows = mapOf<{ lastModified: string }>(data, 'dayWindows')
      const window = { start: word, stop: null, lastModified: stampAfter(now, windows.defaults?.lastModified) }
      return { dayWindows: { ...windows, defaults: window } }
    },
  },
}

/**
 * The subjects are flattened into one table, in which a later deed replaces an earlier one of the
 * same name. Names must therefore be unique across all subjects.
 */
export const deeds: Record<string, Deed> = Object.assign({}, ...Object.values(subjects))

/**
 * The start of a history. `dailyNotes` has to be there because `writeNote` reads it without a
 * fallback, unlike the lists and maps read through the helpers. The arrays and maps are shared by
 * whoever starts from this object, so they must be replaced and not altered.
 */
export const emptyPlanner: SyncData = {
  tasks: [],
  unscheduledTasks: [],
  unscheduledOrderTimestamp: null,
  recycleBin: [],
  recurringTasks: [],
  deletedTaskIds: {},
  completedTaskUids: [],
  completedTaskUidTimestamps: {},
  goals: [],
  deletedGoalIds: {},
  projects: [],
  deletedProjectIds: {},
  gtdFrames: [],
  deletedFrameIds: {},
  habits: [],
  deletedHabitIds: {},
  habitLogs: {},
  habitLogTimestamps: {},
  routineDefinitions: { everyday: [] },
  deletedRoutineChipIds: {},
  todayRoutines: [],
  removedTodayRoutineIds: {},
  routineCompletions: {},
  routineCompletionTimestamps: {},
  routinesDate: '',
  dailyNotes: {},
  habitsEnabled: true,
  habitsEnabledUpdatedAt: null,
  syncUrl: '',
  syncUrlUpdatedAt: null,
  dayWindows: {},
}
