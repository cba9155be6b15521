import { type Goal, goalIdOf, goalProgress, type Project } from '../../goals'
import { addDays, daysUntil, toDateKey } from '../../lib/civilDate'
import { dateOfStamp } from '../../lib/stampDate'
import { shownTasksOf, type Task, tasksOn } from '../../tasks'
import { plannedMinutes, seriesDates } from './planFigures'
import { datesFrom, frameRows, type ReviewLists, wholePercent } from './weekReview'

// The next seven days, from tomorrow on.

/** Below that many planned minutes, a day is open for deep work. */
const openDayMinutes = 60

export function lookAhead(lists: ReviewLists, now: Date) {
  const today = toDateKey(now)
  const dates = datesFrom(addDays(today, 1))
  const [from = today] = dates
  const series = lists.recurringTasks.map(template => {
    const { done, open } = seriesDates(template, from, addDays(today, 7), lists.isVisibleForUser)
    return { minutes: Number(template.duration) || 0, dates: [...done, ...open] }
  })
  const days = dates.map(date => {
    const items = tasksOn(date, lists.tasks).filter(lists.isVisibleForUser)
    const tasks = items.filter(item => !item.imported)
    const occurrences = series.filter(({ dates }) => dates.includes(date))
    const seriesMinutes = occurrences.reduce((sum, { minutes }) => sum + minutes, 0)
    return {
      date,
      tasks: tasks.length,
      recurring: occurrences.length,
      /** Without what comes from calendars. */
      ownMinutes: plannedMinutes(tasks) + seriesMinutes,
      minutes: plannedMinutes(items) + seriesMinutes,
    }
  })
  const sum = (figure: 'tasks' | 'recurring' | 'ownMinutes') => days.reduce((total, day) => total + day[figure], 0)
  const fullest = Math.max(...days.map(({ minutes }) => minutes))
  const frames = frameRows(lists, dates)
  return {
    dates,
    scheduled: sum('tasks') + sum('recurring'),
    recurring: sum('recurring'),
    plannedMinutes: sum('ownMinutes'),
    busiestDate: fullest > 0 ? days.find(({ minutes }) => minutes === fullest)?.date : undefined,
    /** What the time frames have left; null without any. */
    freeFrameMinutes:
      frames.length > 0
        ? frames.reduce((free, { capacity, scheduled }) => free + Math.max(0, capacity - scheduled), 0)
        : null,
    openDates: days.filter(({ minutes }) => minutes < openDayMinutes).map(({ date }) => date),
    ...duePlans(lists, today),
  }
}

/** The goals whose day comes within a week, and the projects that belong to none. */
function duePlans(lists: ReviewLists, today: string) {
  const { goalsProjectsEnabled, isVisibleForUser, ownedBy, tasks, unscheduledTasks } = lists
  if (!goalsProjectsEnabled) return { goals: [], projects: [] }
  const isOwn = (plan: Goal | Project) => plan.status === 'active' && isVisibleForUser(plan) && ownedBy(plan)
  const tasksOf = ({ id }: Project): Task[] =>
    [tasks, unscheduledTasks].flatMap(list => shownTasksOf(id, list, isVisibleForUser))
  const visibleProjects = lists.projects.filter(isVisibleForUser)

  const goals = lists.goals.filter(isOwn).flatMap(goal => {
    const daysLeft = daysUntil(goal.targetDate, today) ?? -1
    if (daysLeft < 0 || daysLeft > 7) return []
    const ofGoal = visibleProjects
      .filter(project => project.goalId === goal.id && project.status !== 'archived')
      .flatMap(tasksOf)
    return {
      goal,
      daysLeft,
      percent: Math.round(goalProgress(goal.id, visibleProjects, ofGoal) * 100),
      total: ofGoal.length,
      completed: ofGoal.filter(task => task.completed).length,
    }
  })
  const projects = visibleProjects
    .filter(project => goalIdOf(project, lists.goals) === null && isOwn(project))
    .flatMap(project => {
      const ofProject = tasksOf(project)
      if (ofProject.length === 0) return []
      const completed = ofProject.filter(task => task.completed)
      return {
        project,
        percent: wholePercent(completed.length, ofProject.length),
        total: ofProject.length,
        completed: completed.length,
        momentum: momentumOf(completed, today),
      }
    })
  return { goals: goals.sort((a, b) => a.daysLeft - b.daysLeft), projects }
}

/** By the last date on which something of it was done. */
function momentumOf(completed: Task[], today: string): 'green' | 'amber' | 'red' {
  const wasDoneSince = (date: string) => completed.some(task => (dateOfStamp(task.completedAt) ?? '') >= date)
  if (wasDoneSince(addDays(today, -7))) return 'green'
  return wasDoneSince(addDays(today, -14)) ? 'amber' : 'red'
}
