/*
 * Turns the planner's current state into one plain object for rendering outside the page. The
 * caller passes the moment, the device facts and the coming days; the planner supplies the rest.
 * One builder first works out shared values, such as the visible lists, the overdue rows and the
 * next item, then assembles the result from them, with small mappers shaping habits, tomorrow's
 * preview and the day's totals. A single now drives the date, the current minute and the
 * countdown, so they can't disagree around midnight.
 */
import type { TFunction } from 'i18next'
import { goalsDueOn, habitState, overdueRows } from '../../classic'
import { minuteOfDay, timeToMinutes, toDateKey } from '../../lib/civilDate'
import { formatDuration } from '../../lib/durationText'
import { formatTimeOfDay } from '../../lib/localeText'
import { extractTags } from '../../lib/titleText'
import {
  buildDaySky,
  buildDialModel,
  dueHyperZelvoSessions,
  type Habit,
  habitRing,
  sessionItem,
  sessionTaskCount,
  summarizeDayMinutes,
} from '../../routines'
import type { Task } from '../../tasks'
import type { AgendaItem, TomorrowPreview } from '../../views'
import {
  buildFrameSections,
  type computeWidgetProjectedDays,
  dialInput,
  projectNames,
  shortDate,
  visibleLists,
  type WidgetPlanner,
} from './dayProjection'
import type { DeviceFacts } from './deviceFacts'
import type { MonthWindow } from './monthWindow'
import { buildGoalsProjectsSummary } from './planSummary'
import { buildUpNextCountdown, findUpNext, type UpNextItem } from './upNext'
import { widgetItem, widgetTimedItem } from './widgetItems'

// Today as the phone shells draw it outside the page: on the home screen and as a live activity.

const limits = { habits: 5, tags: 5, notes: 300, subtasks: 7 }

/**
 * Worked out by the caller and spread unchanged into the snapshot, so a field added here appears
 * there under the same name and must not clash with one set earlier in the object.
 */
export interface ComingDays {
  days: ReturnType<typeof computeWidgetProjectedDays>
  monthWindow: MonthWindow | null
}

const startOf = (task: Task) => timeToMinutes(task.startTime)
/**
 * The sum does not wrap at midnight: 23:30 with 60 minutes gives 1410 + 60 = 1470, which is later
 * than any minute of today, so such an item stays current until the date changes. A missing
 * duration counts as 0.
 */
const endOf = (task: Task) => startOf(task) + (task.duration ?? 0)

/**
 * A limit habit counts as complete until it is exceeded: with a target of 3, counts 0 to 3 are
 * complete and 4 is not. Other habits must reach the target, and a target of 0 never completes.
 */
const habitEntry = (habit: Habit, count: number) => ({
  ...habitState(habit, count),
  progress: habitRing(habit, count).progress,
  complete: habit.type === 'limit' ? count <= habit.target : habit.target > 0 && count >= habit.target,
})

/**
 * Takes committedMinutes out of the spread, so only its formatted text is passed on. A missing
 * start and zero minutes both become empty strings, not null.
 */
function aheadEntry({ committedMinutes, firstStartTime, ...preview }: TomorrowPreview, t: TFunction) {
  return {
    ...preview,
    firstStartTime: firstStartTime ?? '',
    committedStr: committedMinutes > 0 ? formatDuration(committedMinutes, t) : '',
  }
}

/** What the live activity shows of a task besides its time. */
const detailsOf = ({ title, notes = '', subtasks = [] }: Task) => ({
  tags: extractTags(title).slice(0, limits.tags),
  // Half an emoji is no text to the shell.
  notes: notes.slice(0, limits.notes).replace(/\p{Surrogate}$/u, ''),
  subtasks: subtasks.slice(0, limits.subtasks).map(({ title, completed }) => ({ title, completed })),
})

/**
 * Carries the raw minutes beside their formatted texts. unblockedMinutes can be null, and its text
 * then stays null too, so that an unknown amount isn't shown as zero.
 */
function daySummary(planner: WidgetPlanner, nextUpNext: UpNextItem | null, now: Date) {
  const { t, language, use24HourClock } = planner
  const date = toDateKey(now)
  const dayWindow = planner.getDayWindow(date)
  const minutes = summarizeDayMinutes(planner.getTasksForDate(date, false), planner.listEndOfDayTime, dayWindow)
  const { unblockedMinutes, blockedMinutes, effortMinutes, restoreMinutes, doneMinutes, completableMinutes } = minutes
  const duration = (length: number) => formatDuration(length, t)
  return {
    date,
    windowStart: dayWindow?.start ?? null,
    windowEnd: dayWindow?.stop ?? null,
    unblockedMinutes,
    blockedMinutes,
    effortMinutes,
    restoreMinutes,
    doneMinutes,
    completableMinutes,
    unblocked: unblockedMinutes === null ? null : duration(unblockedMinutes),
    effort: duration(effortMinutes),
    restore: duration(restoreMinutes),
    done: `${duration(doneMinutes)}/${duration(completableMinutes)}`,
    upNext: buildUpNextCountdown(nextUpNext, now, {
      until: t('strip.until'),
      at: t('strip.at'),
      formatTime: time => formatTimeOfDay(time, language, use24HourClock),
    }),
    labels: {
      done: t('strip.done'),
      remaining: t('strip.remaining'),
      startsIn: t('strip.startsIn'),
      noMoreBlocks: t('strip.noMoreBlocks'),
    },
  }
}

/** The open timed items of today that run or are still to come. One without length stays for its minute. */
const comingItems = (scheduled: Task[], minute: number) =>
  scheduled
    .filter(task => !task.completed && task.startTime && Math.max(endOf(task), startOf(task) + 1) > minute)
    .sort((a, b) => startOf(a) - startOf(b))

export function buildWidgetSnapshot(planner: WidgetPlanner, now: Date, device: DeviceFacts, coming: ComingDays) {
  const { t, todayAgenda, routineCompletions } = planner
  const today = toDateKey(now)
  const minute = minuteOfDay(now)
  const projectNameOf = projectNames(planner)
  const visible = visibleLists(planner)
  // Session counts and due goals look at scheduled and unscheduled tasks alike, so both use this
  // joined list instead of visible.tasks.
  const visibleTasks = [...visible.tasks, ...visible.unscheduledTasks]
  const todayRoutines = planner.routinesEnabled ? planner.todayRoutines : []

  // These rows are split in two: those picked by overdueRows, and the remainder as overdueToday.
  // The split uses includes, which compares by reference, so a row leaves the remainder only if
  // overdueRows returns the same object.
  const allOverdue = planner.getOverdueTasks()
  const overdue = overdueRows(allOverdue, now)
  // Keeps overdue tasks out of the frame sections, so they aren't listed twice. Ids are compared
  // as strings, so 7 and '7' match.
  const overdueIds = new Set(allOverdue.map(({ id }) => String(id)))
  const itemsOf = (kind: AgendaItem['_agendaType']) =>
    todayAgenda.filter(item => item._agendaType === kind).map(task => widgetItem(task, projectNameOf))
  const scheduled = todayAgenda.filter(item => item._agendaType === 'scheduled')
  // Completed items count here as well, until their end. With a last item at 16:00 for 60 minutes
  // this turns true at 17:00 (1020 <= 1020), and tomorrow's preview appears before 19:00. With
  // nothing scheduled it is true all day.
  const isDayOver = scheduled.every(task => !task.startTime || endOf(task) <= minute)

  // With nothing left, nextTask is undefined and the rest is empty; the snapshot then holds null
  // and an empty list.
  const [nextTask, ...upcomingTasks] = comingItems(scheduled, minute)
  const sessions = dueHyperZelvoSessions(visible.projects, now, planner.isVisibleForUser).map(session => ({
    ...sessionItem(session),
    taskCount: sessionTaskCount(session, visibleTasks),
  }))
  // Used both as its own field and for the summary's countdown, so the two name the same item.
  const nextUpNext = findUpNext(nextTask, sessions, now, t)

  return {
    date: today,
    dateLabel: shortDate(now, planner.language),
    steps: device.steps,
    use24Hour: planner.use24HourClock,
    overdue: overdue.map(item => ({ ...widgetItem(item, projectNameOf), overdueType: item._overdueType })),
    overdueToday: allOverdue.filter(item => !overdue.includes(item)).map(item => widgetTimedItem(item, projectNameOf)),
    habits: (planner.habitsEnabled ? planner.activeHabits : [])
      .slice(0, limits.habits)
      .map(habit => habitEntry(habit, planner.getTodayHabitCount(habit.id))),
    goals: goalsDueOn(today, { ...visible, tasks: visibleTasks }),
    ...buildGoalsProjectsSummary(visible, today),
    allDay: itemsOf('allday'),
    deadlines: itemsOf('deadline'),
    sections: buildFrameSections(
      scheduled.filter(({ id }) => !overdueIds.has(String(id))),
      planner.getFrameInstancesForDate(today).filter(frame => timeToMinutes(frame.end) > minute),
      planner,
    ),
    routines: todayRoutines.map(({ id, name, startTime, isAllDay }) => ({
      id,
      name,
      startTime: startTime || '',
      isAllDay: isAllDay || !startTime,
      completed: Boolean(routineCompletions[id]),
    })),
    hyperZelvo: sessions,
    zelvoAhead: now.getHours() >= 19 || isDayOver ? aheadEntry(planner.zelvoAhead, t) : null,
    nextTask: nextTask ? { ...widgetTimedItem(nextTask, projectNameOf), ...detailsOf(nextTask) } : null,
    upcomingTasks: upcomingTasks.map(task => widgetTimedItem(task, projectNameOf)),
    nextUpNext,
    liveActivityEnabled: planner.liveActivityEnabled,
    daySummary: daySummary(planner, nextUpNext, now),
    sky: buildDaySky(today, device.place),
    dial: buildDialModel({ ...dialInput(today, planner), routines: todayRoutines, routineCompletions }),
    ...coming,
    timezone: device.timezone,
    dialAlarm: device.dialAlarm,
    updatedAt: now.getTime(),
  }
}
