/*
 * Gives tasks the plain fields that the widgets read. Three shapes build on one another: the basic
 * item, then its time, then its tags; the caller supplies the lookup of the project's name.
 */
import { taskColorHex } from '../../lib/taskColors'
import { plainTitle } from '../../lib/titleText'
import type { Task } from '../../tasks'

// Tasks as the phone's widgets read them.

const shownTags = 3

export type ProjectNameOf = (task: Task) => string

export const widgetItem = (task: Task, projectNameOf: ProjectNameOf) => ({
  id: task.id,
  title: plainTitle(task.title),
  colorHex: taskColorHex(task.color, task.nativeCalendarColor),
  projectName: projectNameOf(task),
})

export const widgetTimedItem = (task: Task, projectNameOf: ProjectNameOf) => ({
  ...widgetItem(task, projectNameOf),
  startTime: task.startTime || '',
  duration: task.duration ?? 0,
})

/**
 * Of four tags the first three remain; anything but an array gives an empty list.
 */
export const widgetTaskSummary = (task: Task, projectNameOf: ProjectNameOf) => ({
  ...widgetTimedItem(task, projectNameOf),
  tags: Array.isArray(task.tags) ? task.tags.slice(0, shownTags) : [],
})
