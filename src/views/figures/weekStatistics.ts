import type { WeekStatistics } from '../../ai'
import { goalProgress, type Project, projectProgress } from '../../goals'
import { daysUntil, toDateKey, weekdayOfDate } from '../../lib/civilDate'
import { weekdayName } from '../../lib/dateLabels'
import { displayTitle, writtenTags } from '../../lib/titleText'
import {
  inProjectTest,
  isImportedEvent,
  isProjectStalled,
  openInboxTasks,
  shownTasksOf,
  type Task,
  tasksOn,
} from '../../tasks'
import { lookAhead } from './weekAhead'
import type { ReviewedWeek, ReviewLists } from './weekReview'

// What a model is told of the week: the figures of both pages of the review, and some that only it reads.

const namedAtMost = 5
const tagsAtMost = 8

/** `week` is what the review shows of it. */
export function weekStatistics(lists: ReviewLists, week: ReviewedWeek, now: Date, language: string): WeekStatistics {
  const { isVisibleForUser, goalsProjectsEnabled, unscheduledTasks } = lists
  const ahead = lookAhead(lists, now)
  const open = openInboxTasks(unscheduledTasks, isVisibleForUser)
  const ofProjects = open.filter(inProjectTest(goalsProjectsEnabled ? lists.projects : []))
  const nextItems = ahead.dates.flatMap(date => tasksOn(date, lists.tasks)).filter(isVisibleForUser)
  return {
    dateRange: `${week.dates[0]} to ${week.dates.at(-1)}`,
    tasksCompleted: week.completed,
    tasksScheduled: week.scheduled,
    completionRate: week.percent,
    timeSpent: week.spentMinutes,
    timePlanned: week.plannedMinutes,
    focusMinutes: week.focusMinutes,
    recurringCompleted: week.recurringCompleted,
    recurringScheduled: week.recurringScheduled,
    bestDay: week.bestDay && weekdayName(weekdayOfDate(week.bestDay.date) ?? 0, 'short', language),
    bestDayCount: week.bestDay?.count ?? 0,
    incompleteCount: week.incomplete.length,
    tagBreakdown: tagBreakdown(week.tasks),
    inboxCount: open.length - ofProjects.length,
    projectTaskCount: ofProjects.length,
    nextWeekTaskCount: ahead.scheduled,
    nextWeekTopTasks: nextItems
      .filter(task => !task.imported && !task.isExample)
      .sort((a, b) => (b.priority ?? 0) - (a.priority ?? 0))
      .slice(0, namedAtMost)
      .map(({ title, date, priority }) => ({ title: displayTitle(title), date: date ?? '', priority: priority ?? 0 })),
    nextWeekCalendarEvents: nextItems
      .filter(isImportedEvent)
      .sort((a, b) => startOf(a).localeCompare(startOf(b), 'en'))
      .slice(0, namedAtMost)
      .map(({ title, date, startTime, isAllDay = false }) => ({
        title: displayTitle(title),
        date: date ?? '',
        time: startTime,
        isAllDay,
      })),
    habitStats: week.habits.map(({ habit, hits }) => ({
      name: habit.name,
      type: habit.type,
      daysHit: hits.filter(Boolean).length,
    })),
    frameStats: week.frames.map(({ label, capacity, scheduled, percent }) => ({
      label,
      totalCapacityMin: capacity,
      scheduledMin: scheduled,
      utilizationPct: percent,
    })),
    ...planStatistics(lists, week.dates, now),
  }
}

const startOf = ({ date, startTime }: Task) => `${date} ${startTime ?? ''}`

/** The tags as they are written. */
function tagBreakdown(tasks: Task[]) {
  const tags = new Map<string, { tag: string; total: number; completed: number }>()
  for (const task of tasks.filter(task => !task.isExample)) {
    for (const tag of new Set(writtenTags(task.title))) {
      const { total, completed } = tags.get(tag) ?? { total: 0, completed: 0 }
      tags.set(tag, { tag, total: total + 1, completed: completed + Number(task.completed === true) })
    }
  }
  return [...tags.values()].sort((a, b) => b.total - a.total).slice(0, tagsAtMost)
}

/** What is not archived of goals and projects. */
function planStatistics(lists: ReviewLists, dates: string[], now: Date) {
  const { goalsProjectsEnabled, isVisibleForUser, tasks, unscheduledTasks } = lists
  if (!goalsProjectsEnabled) return { goalStats: [], projectStats: [] }
  const projects = lists.projects.filter(isVisibleForUser)
  const recurring = lists.recurringTasks.filter(isVisibleForUser)
  const tasksOf = ({ id }: Project) =>
    [tasks, unscheduledTasks].flatMap(list => shownTasksOf(id, list, isVisibleForUser))

  const projectStats = projects
    .filter(project => project.status !== 'archived')
    .flatMap(project => {
      const ofProject = tasksOf(project)
      const ofWeek = ofProject.filter(({ date }) => date && dates.includes(date))
      const stalled = isProjectStalled(project.id, ofProject, project, recurring, now)
      // Most projects of ten years rest.
      if (ofWeek.length === 0 && !stalled) return []
      const progress = projectProgress(project.id, ofProject)
      return {
        title: project.title,
        weekTotal: ofWeek.length,
        weekCompleted: ofWeek.filter(task => task.completed).length,
        overallProgressPct: progress === null ? null : Math.round(progress * 100),
        stalled,
      }
    })
  const goalStats = lists.goals
    .filter(goal => goal.status !== 'archived' && isVisibleForUser(goal))
    .map(goal => {
      const ofGoal = projects.filter(({ goalId }) => goalId === goal.id)
      return {
        title: goal.title,
        progressPct: Math.round(goalProgress(goal.id, ofGoal, ofGoal.flatMap(tasksOf)) * 100),
        daysToTarget: daysUntil(goal.targetDate, toDateKey(now)),
      }
    })
  return { goalStats, projectStats }
}
