/*
 * Supplies the steps of a simulation as tables of small functions, for the text of a note, for the
 * planner's lists, for a project and for repeating series. Each takes the present state and a
 * Moment and returns new state without changing what it was given. Text deeds return all lines;
 * the others return only the lists they touched, to be laid over the old ones. Choices come from
 * the Moment's pick, and tasks are found again by identity, so the picked object must be the very
 * one in the list.
 */
import { stampAfter } from '../../lib/mergeStamp'
import {
  type DailyNotes,
  dailyNoteText,
  type RecurringTask,
  type RecycleBinEntry,
  restoredRecord,
  type Task,
  type TombstoneMap,
  toBinEntry,
  toDayRecord,
  toInboxRecord,
} from '../../tasks'

// What somebody does with their notes, in an editor or in the planner. Each word that is typed stands nowhere else.

export const days = ['2026-03-10', '2026-03-11']

export interface Moment {
  now: Date
  /**
   * Has to look like "w12", or rename won't find it on a line. It also becomes the id of new tasks
   * and series, so it mustn't be used twice.
   */
  word: string
  day: string
  /**
   * Can give undefined, as for an empty list; the deeds then leave things as they are.
   */
  pick<T>(choices: readonly T[]): T | undefined
}

/**
 * Indented tasks and other bullets don't count: "- [x] w1" matches, "  - [ ] w1" and "* [ ] w1"
 * don't.
 */
const isTaskLine = (line: string) => /^- \[[ xX]\] /.test(line)
/**
 * Splitting an empty text gives one empty line. It is dropped, so that the first words don't end
 * up below a blank line.
 */
const withoutBlankEnd = (lines: string[]) => (lines.length === 1 && !lines[0] ? [] : lines)

type TextDeed = (lines: string[], moment: Moment) => string[]
const changeTaskLine =
  (change: (line: string, moment: Moment) => string): TextDeed =>
  (lines, moment) => {
    // Undefined when there is no task line. No line equals that, so the text comes back unchanged.
    const line = moment.pick(lines.filter(isTaskLine))
    // Lines are compared by their text, so two identical ones would both change.
    return lines.map(other => (other === line ? change(line, moment) : other))
  }

/** Below it, tasks stand in the order of the day. */
export const taskHeading = '## Tasks'

/** In a text, whoever shows it. */
export const textDeeds: Record<string, TextDeed> = {
  // Added once at most, and always at the top.
  addHeading: lines => (lines.includes(taskHeading) ? lines : [taskHeading, ...withoutBlankEnd(lines)]),
  addWords: (lines, { word }) => [...withoutBlankEnd(lines), word],
  putWordsFirst: (lines, { word }) => [word, ...withoutBlankEnd(lines)],
  // With the word "w7" and the second choice, the new line is "- [ ] 9:00pm w7"; with the first it
  // is "- [ ] w7".
  addTask: (lines, { word, pick }) => [
    ...withoutBlankEnd(lines),
    `- [ ] ${pick(['', '9:00pm ', '10:00-11:00 '])}${word}`,
  ],
  tick: changeTaskLine(line => line.replace(/\[(.)\]/, (_, mark) => (mark === ' ' ? '[x]' : '[ ]'))),
  tickWithDay: changeTaskLine(line =>
    line.includes('✅') ? line : `${line.replace('[ ]', '[x]').replace(/( \^tl-\w+)?$/, ' ✅ 2026-03-10$1')}`,
  ),
  rename: changeTaskLine((line, { word }) => line.replace(/\bw\d+\b/, word)),
  setTime: changeTaskLine((line, { pick }) =>
    line.replace(/\] (\d{4}-\d\d-\d\d )?(\d[\d:apm-]* )?/, `] ${pick(['', '08:00 ', '12:00-13:00 '])}`),
  ),
  deleteLine: (lines, { pick }) => lines.filter(line => line !== pick(lines)),
  changeWords: (lines, { word, pick }) => {
    // Blank lines and task lines are passed over, so that only prose gets another word.
    const changed = pick(lines.filter(line => line && !isTaskLine(line)))
    return lines.map(line => (line === changed ? `${line} ${word}` : line))
  },
}

export interface Lists {
  tasks: Task[]
  unscheduledTasks: Task[]
  recycleBin: RecycleBinEntry[]
  dailyNotes: DailyNotes
}

export interface PlannerLists extends Lists {
  recurringTasks: RecurringTask[]
  deletedTaskIds: TombstoneMap
  deletedObsidianKeys: TombstoneMap
}

/**
 * A list that is absent from the result is unchanged.
 */
type ListDeed = (lists: Lists, moment: Moment) => Partial<Lists>

const changeTask =
  (change: (task: Task, moment: Moment) => Partial<Task>): ListDeed =>
  (lists, moment) => {
    const task = moment.pick([...lists.tasks, ...lists.unscheduledTasks])
    if (!task) return {}
    // The stamp stands last, so that a change can't set its own. stampAfter gets the former stamp
    // as well as the clock.
    const changed = { ...task, ...change(task, moment), lastModified: stampAfter(moment.now, task.lastModified) }
    // Applied to both lists, since the task may be in either; the other one is copied with the
    // same entries.
    const next = (list: Task[]) => list.map(other => (other === task ? changed : other))
    return { tasks: next(lists.tasks), unscheduledTasks: next(lists.unscheduledTasks) }
  }

/** In the planner, with the tasks that came from lines. */
export const listDeeds: Record<string, ListDeed> = {
  complete: changeTask(({ completed }) => ({
    completed: !completed,
    completedAt: completed ? null : '2026-03-10T09:00:00+01:00',
  })),
  retitle: changeTask((_, { word }) => ({ title: `${word} #obsidian` })),
  writeNotes: changeTask(({ notes }, { word }) => ({ notes: [notes, word].filter(Boolean).join('\n') })),
  // The new date depends on the Moment's day, not on the task's own: with 2026-03-10 it is
  // 2026-03-11, and the other way round. A task that is already there keeps its date and only
  // moves to 16:00.
  postpone(lists, { now, pick, day }) {
    const task = pick(lists.tasks)
    const date = days.find(other => other !== day)
    const moved = task && {
      ...task,
      date,
      startTime: '16:00',
      isAllDay: false,
      lastModified: stampAfter(now, task.lastModified),
    }
    return moved ? { tasks: lists.tasks.map(other => (other === task ? moved : other)) } : {}
  },
  // Out of the inbox and onto the Moment's day at 07:00; unplan goes the other way.
  plan(lists, { now, pick, day }) {
    const task = pick(lists.unscheduledTasks)
    if (!task) return {}
    return {
      unscheduledTasks: lists.unscheduledTasks.filter(other => other !== task),
      tasks: [...lists.tasks, toDayRecord(task, { date: day, startTime: '07:00', isAllDay: false }, now)],
    }
  },
  unplan(lists, { now, pick }) {
    const task = pick(lists.tasks)
    if (!task) return {}
    return {
      tasks: lists.tasks.filter(other => other !== task),
      unscheduledTasks: [...lists.unscheduledTasks, toInboxRecord(task, now)],
    }
  },
  // Only tasks from the day lists are binned, never those in the inbox.
  bin(lists, { now, pick }) {
    const task = pick(lists.tasks)
    if (!task) return {}
    return {
      tasks: lists.tasks.filter(other => other !== task),
      recycleBin: [...lists.recycleBin, toBinEntry(task, 'calendar', now)],
    }
  },
}

/** In the planner, with a project that has a note. */
export const house = { id: 'house', name: 'House', note: 'Projects/House' }
/**
 * toHouse works as a toggle: a task with a project loses it, whichever it was, and one without
 * gets the house.
 */
export const projectDeeds: Record<string, ListDeed> = {
  // Needs no task to start from, so it works on empty lists too.
  planInHouse: ({ unscheduledTasks }, { now, word }) => ({
    unscheduledTasks: [
      ...unscheduledTasks,
      { id: word, title: word, projectId: house.id, completed: false, lastModified: now.toISOString() } as Task,
    ],
  }),
  toHouse: changeTask(({ projectId }) => ({ projectId: projectId ? undefined : house.id })),
}

/** "Every day": the task goes on as a series, and its line stays where it stands. */
export const seriesDeeds: Record<string, (lists: PlannerLists, moment: Moment) => Partial<PlannerLists>> = {
  // The task leaves both lists and gets a tombstone, while the series takes over its title, notes
  // and subtasks. madeOf records what it was made from, and former keeps the whole task for
  // undoRepeat. Only a task that came from the vault also gets an entry among the Obsidian keys.
  repeat(lists, { now, word, pick }) {
    const task = pick([...lists.tasks, ...lists.unscheduledTasks])
    if (!task) return {}
    const { id, title, notes = '', subtasks = [] } = task
    const deletedAt = stampAfter(now, task.lastModified, 1000)
    const series = {
      ...{ id: word, title: `${title} ${word}`, notes, subtasks, lastModified: now.toISOString() },
      ...{ recurrence: { type: 'daily', startDate: '2026-03-01' }, madeOf: { id: String(id), notes, subtasks } },
      former: task,
    }
    return {
      tasks: lists.tasks.filter(other => other !== task),
      unscheduledTasks: lists.unscheduledTasks.filter(other => other !== task),
      recurringTasks: [...lists.recurringTasks, series as RecurringTask],
      deletedTaskIds: { ...lists.deletedTaskIds, [id]: deletedAt },
      ...(task.importSource === 'obsidian' && {
        deletedObsidianKeys: { ...lists.deletedObsidianKeys, [id]: deletedAt },
      }),
    }
  },
  undoRepeat(lists, { now, pick }) {
    // Only series made by repeat carry former. With any other in the list, reading its date below
    // would throw.
    const series = pick(lists.recurringTasks) as (RecurringTask & { former: Task }) | undefined
    if (!series) return {}
    const { former } = series
    // A task that had a date goes back among the days, one without to the inbox.
    const list = former.date ? 'tasks' : 'unscheduledTasks'
    // If the task is already back in a list or lies in the bin, restoring it would make a second
    // one with the same id.
    if ([...lists.tasks, ...lists.unscheduledTasks, ...lists.recycleBin].some(({ id }) => id === former.id)) return {}
    const deletedAt = lists.deletedTaskIds[former.id] ?? ''
    // The former task's tombstone stays, and its time is handed to restoredRecord. The series gets
    // a tombstone of its own.
    return {
      [list]: [...lists[list], restoredRecord({ ...former, deletedAt } as RecycleBinEntry, now, deletedAt)],
      recurringTasks: lists.recurringTasks.filter(other => other !== series),
      deletedTaskIds: { ...lists.deletedTaskIds, [series.id]: stampAfter(now, series.lastModified, 1000) },
    }
  },
}

export const textOfDay = (lists: Lists, day: string) => dailyNoteText(lists.dailyNotes[day])
