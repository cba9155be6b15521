/*
 * Builds the local store of a planner with areas, goals, projects and tasks, as a map from storage
 * key to JSON text. The records refer to each other by id: a task names its project, a project its
 * goal, and a goal its area. Each of these links may be absent, which gives the loose records
 * their place in the tests. An id that changes here must change in the records that point to it.
 */
import { guest } from './fixture'

// Two areas of life with goals in every state, for the day at which the tests begin.

const plan = (id: string, title: string, fields: object) => ({
  id,
  title,
  status: 'active',
  createdAt: '2026-02-20T08:00:00.000Z',
  updatedAt: '2026-02-20T08:00:00.000Z',
  ...fields,
})
/**
 * The title doubles as the id, so two steps with the same title need an id of their own in the
 * fields, which are spread last and win.
 */
const step = (title: string, projectId: string, fields: object = {}) => ({
  id: title,
  title,
  projectId,
  duration: 30,
  color: 'bg-green-500',
  completed: false,
  ...fields,
})
const done = { completed: true, completedAt: '2026-03-09T18:00:00+01:00' }

/**
 * Areas carry a name instead of a title, so the title stays empty.
 */
const areas = [
  { ...plan('body', '', {}), name: 'Body and mind', color: 'bg-green-500', order: 10 },
  { ...plan('home', '', {}), name: 'Home', color: 'bg-orange-500', order: 20 },
]
/**
 * The dates vary on purpose in what they leave out: the novel has only an end, Italian only a
 * start, the balcony and the piano neither.
 */
const goals = [
  plan('marathon', 'Run a marathon', {
    areaId: 'body',
    color: 'bg-green-500',
    description: 'Slowly, and to the end.',
    startDate: '2026-02-02',
    targetDate: '2026-05-17',
  }),
  plan('kitchen', 'A new kitchen', {
    areaId: 'home',
    color: 'bg-orange-500',
    startDate: '2026-01-10',
    targetDate: '2026-03-15',
  }),
  plan('novel', 'Finish the novel', { color: 'bg-purple-500', targetDate: '2026-09-30' }),
  plan('italian', 'Learn Italian', { color: 'bg-purple-500', startDate: '2026-04-01' }),
  plan('balcony', 'Green balcony', { areaId: 'home', color: 'bg-teal-500', status: 'completed' }),
  plan('piano', 'Play the piano again', { status: 'archived' }),
]
/**
 * The last three belong to no goal. The marathon has three projects, one of them completed, and
 * with the tasks below 2 of its 6 steps are done: 1 of 4 in training, 0 of 1 for the shoes, 1 of 1
 * at the doctor.
 */
const projects = [
  plan('training', 'Training', { goalId: 'marathon', color: 'bg-green-500' }),
  plan('shoes', 'Equipment', { goalId: 'marathon', color: 'bg-blue-500' }),
  plan('doctor', 'Check-up', { goalId: 'marathon', status: 'completed', color: 'bg-teal-500' }),
  plan('plans', 'Plan and offers', {
    goalId: 'kitchen',
    color: 'bg-orange-500',
    createdAt: '2026-01-10T08:00:00.000Z',
  }),
  plan('chapters', 'Write the chapters', {
    goalId: 'novel',
    color: 'bg-purple-500',
    sortOrder: 0,
    description: 'Each morning **one page**.',
  }),
  plan('editor', 'Find an editor', { goalId: 'novel', color: 'bg-pink-500', sortOrder: 10 }),
  plan('taxes', 'Tax return', { color: 'bg-red-500' }),
  plan('photos', 'Photo book for grandma', { color: 'bg-pink-500' }),
  plan('cellar', 'Clear out the cellar', { status: 'completed' }),
]
/**
 * Tasks without a date. The last two override the empty project with undefined, which JSON leaves
 * out, so they are stored with no project at all.
 */
const inbox = [
  step('Choose a plan for sixteen weeks', 'training', done),
  step('Run 10 km without a break', 'training', { notes: 'Along the river' }),
  step('Run a half marathon', 'training', { deadline: '2026-04-12' }),
  step('Try on new shoes', 'shoes'),
  step('See the doctor', 'doctor', done),
  step('Ask for three offers', 'plans'),
  step('Collect the receipts', 'taxes', done),
  step('Fill in the form #money', 'taxes', { deadline: '2026-03-20' }),
  step('Choose forty pictures', 'photos'),
  step('Name the ship', 'chapters', { id: 'ship', projectOrder: 0 }),
  step('Ask Marta', 'chapters', { id: 'marta', projectOrder: 10 }),
  step('Find a title', 'chapters', { id: 'title', projectOrder: 20 }),
  step('Water the plants', '', { projectId: undefined }),
  step('Renew the passport', '', { projectId: undefined }),
]
/**
 * Tasks with a date go under a key of their own, so the chapters have three steps in the inbox and
 * two here. The kitchen's completedAt must follow the spread of done, or the 9th of March would
 * replace it.
 */
const scheduled = [
  step('Interval training', 'training', { date: '2026-03-11', startTime: '18:00', duration: 60 }),
  step('Measure the kitchen', 'plans', { ...done, date: '2026-02-20', completedAt: '2026-02-20T10:00:00+01:00' }),
  step('Draft the fourth chapter', 'chapters', { id: 'draft', date: '2026-03-11', startTime: '16:00' }),
  step('Read it aloud', 'chapters', { id: 'aloud', date: '2026-03-12', startTime: '10:00' }),
]

const storedAs = (records: object) => JSON.stringify(records)

export const yearOfGoals: Record<string, string> = {
  ...guest,
  'dar-adarave-areas': storedAs(areas),
  'dar-adarave-goals': storedAs(goals),
  'dar-adarave-projects': storedAs(projects),
  'dar-adarave-unscheduled': storedAs(inbox),
  'dar-adarave-tasks': storedAs(scheduled),
}
