import { timeToMinutes } from '../../lib/civilDate'
import { isImportedEvent, type Task } from '../../tasks'
import { minutesOf, timedItems } from './dayMinutes'

// How much of a day serves the user's projects, and how far a project has come.

interface ProjectTitle {
  id: string
  title?: string
}

export function alignedMinutesByProject(tasks: Task[], projects: ProjectTitle[]) {
  const planned = timedItems(tasks.filter(task => !isImportedEvent(task)))
  const byProject = projects
    .map(({ id, title = '' }) => ({
      id,
      title,
      minutes: minutesOf(planned.filter(({ item }) => item.projectId === id)),
    }))
    .filter(({ minutes }) => minutes > 0)
    .sort((a, b) => b.minutes - a.minutes)
  const alignedMinutes = byProject.reduce((sum, { minutes }) => sum + minutes, 0)
  const totalMinutes = minutesOf(planned)
  return {
    alignedMinutes,
    totalMinutes,
    fraction: totalMinutes && alignedMinutes / totalMinutes,
    byProject,
    unaligned: planned
      .map(({ item }) => item)
      .filter(task => !projects.some(({ id }) => id === task.projectId))
      .sort((a, b) => timeToMinutes(a.startTime) - timeToMinutes(b.startTime)),
  }
}

/** What remains comes in the order in which it is due; what has no date comes last. */
export function projectTaskProgress(project: { id: string }, tasks: Task[]) {
  const ofProject = tasks.filter(task => task.projectId === project.id)
  const remaining = ofProject.filter(task => !task.completed)
  const dueDate = (task: Task) => task.deadline || task.date || '9999'
  const done = ofProject.length - remaining.length
  return {
    done,
    total: ofProject.length,
    fraction: ofProject.length && done / ofProject.length,
    remaining: remaining.sort((a, b) => dueDate(a).localeCompare(dueDate(b))),
  }
}
