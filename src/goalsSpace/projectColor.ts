import type { Goal, Project } from '../goals'
import { defaultTaskColor } from '../lib/taskColors'

/** A project without a colour takes that of its goal. */
export const projectColor = (project: Project, goal: Goal | undefined): string =>
  project.color || goal?.color || defaultTaskColor
