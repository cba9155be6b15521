import { defaultTaskColor } from '../lib/taskColors'
import type { Goal, Project } from './records'

/** A project without a colour takes that of its goal. */
export const projectColor = (project: Project, goal: Goal | undefined): string =>
  project.color || goal?.color || defaultTaskColor
