// Goals with their projects and tasks, for the day at which the tests begin.

import { guest } from './fixture'

const stamp = '2026-02-01T08:00:00.000Z'
/**
 * The extra fields come last and so win over the defaults, for instance over the status. A color
 * such as green becomes the class bg-green-500.
 */
const record = (id: string, title: string, color: string, fields = {}) => ({
  id,
  title,
  color: `bg-${color}-500`,
  status: 'active',
  createdAt: stamp,
  updatedAt: stamp,
  ...fields,
})
const task = (id: string, title: string, projectId: string, fields = {}) => ({
  id,
  title,
  projectId,
  duration: 30,
  color: 'bg-purple-500',
  ...fields,
})

/**
 * The shed has neither a date nor a project, so a goal with nothing in it is there too.
 */
const goals = [
  record('marathon', 'Run a marathon', 'green', { targetDate: '2026-05-10' }),
  record('novel', 'Finish the novel', 'purple', { targetDate: '2026-09-30' }),
  record('shed', 'Build a shed', 'teal'),
]

/**
 * Steps of ten leave room between neighbours. "Train" has no sortOrder, and the kitchen belongs to
 * no goal.
 */
const projects = [
  record('chapters', 'Write the chapters', 'purple', {
    goalId: 'novel',
    sortOrder: 0,
    description: 'Each morning **one page**.',
  }),
  record('editor', 'Find an editor', 'pink', { goalId: 'novel', sortOrder: 10 }),
  record('training', 'Train', 'green', { goalId: 'marathon' }),
  record('kitchen', 'Paint the kitchen', 'yellow'),
]

/**
 * These have a day and a time, while those of the inbox have only a place in their project.
 */
const tasks = [
  task('draft', 'Draft the fourth chapter', 'chapters', { date: '2026-03-11', startTime: '16:00' }),
  task('aloud', 'Read it aloud', 'chapters', { date: '2026-03-12', startTime: '10:00' }),
]

/**
 * By projectOrder they read ship, marta, title, the order from which the planner's tests start.
 */
const inbox = [
  task('ship', 'Name the ship', 'chapters', { projectOrder: 0 }),
  task('marta', 'Ask Marta', 'chapters', { projectOrder: 10 }),
  task('title', 'Find a title', 'chapters', { projectOrder: 20 }),
]

/** The local store. */
export const goalsPlan: Record<string, string> = {
  ...guest,
  'dar-adarave-use-24h-clock': 'true',
  'dar-adarave-goals-projects-enabled': 'true',
  'dar-adarave-goals': JSON.stringify(goals),
  'dar-adarave-projects': JSON.stringify(projects),
  'dar-adarave-tasks': JSON.stringify(tasks),
  'dar-adarave-unscheduled': JSON.stringify(inbox),
}
