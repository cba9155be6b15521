/*
 * Runs random histories of up to 14 steps, in which an assistant's requests mix with a user's
 * edits, then undoes all that the assistant did and checks what is left. A step holds plain
 * numbers, which become an act and a record only when the step runs, so shortened histories remain
 * valid too. One property demands that the user's words and the tasks survive; the other, without
 * user steps, that the starting records come back.
 */
import fc from 'fast-check'
import { expect, it } from 'vitest'
import { type Goal, type Project, withoutArchivedGoals, withoutGoal, withPatch } from '../goals'
import { randomRuns } from '../lib/randomRuns.fixture'
import { type Task, withDeletedTask, withScheduledTask, withTask, withTaskInInbox } from '../tasks'
import { type AskedPlanner, plannerOf } from './planner.fixture'
import type { McpMethod, McpParams } from './protocol'

// HISTORIES=20000 npx vitest run src/mcp/undoAll    lives through others, and more of them

const runs = randomRuns(500)

const stamps = { createdAt: '2026-03-01T08:00:00.000Z', updatedAt: '2026-03-01T08:00:00.000Z' }
/**
 * The assistant's update_subtask names this id, so both starting tasks have a step that it can
 * find.
 */
const subtasks = [{ id: 's', title: 'Step', completed: false }]
const waiting: Task = {
  id: 'waiting',
  title: 'Waiting',
  notes: 'Old',
  subtasks,
  duration: 45,
  priority: 2,
  deadline: '2026-03-20',
  completed: false,
  completedAt: null,
  date: null,
  startTime: null,
  isAllDay: false,
}
/**
 * Differs from the waiting task in id and place only: one starts in the inbox, the other as a
 * scheduled block.
 */
const planned: Task = { ...waiting, id: 'planned', date: '2026-03-12', startTime: '09:00' }
const goal: Goal = { id: 'goal', title: 'Goal', description: 'Why', status: 'active', ...stamps }
/**
 * Linked to the goal, so that archiving or removing the goal has a project to reach.
 */
const project: Project = { id: 'project', title: 'Project', status: 'active', goalId: 'goal', ...stamps }
const start = () =>
  plannerOf({
    unscheduledTasks: [waiting],
    tasks: [planned],
    goals: [goal],
    projects: [project],
    areas: [{ id: 'area', name: '', color: '' }],
  })

interface Step {
  isUser: boolean
  /** What is done, and to which records. */
  act: number
  /**
   * The first number picks the record. The second picks what else an act needs, such as another
   * goal, a status or whether a task is completed.
   */
  one: number
  other: number
}
const steps = (isUser: fc.Arbitrary<boolean>) =>
  fc.array(fc.record({ isUser, act: fc.nat(), one: fc.nat(), other: fc.nat() }), { maxLength: 14 })

/**
 * Wraps round the list: with the 16 requests below, act 17 gives index 1. The list must not be
 * empty, since the remainder by 0 is no index.
 */
const pick = <T>(list: T[], index: number) => list[index % list.length] as T
const idsOf = (list: { id: string | number }[]) => list.map(({ id }) => String(id))

/** Asks for one of all writes. Many are refused. */
async function assist(planner: AskedPlanner, { act, one, other }: Step, text: string) {
  const { tasks, unscheduledTasks, goals, projects } = planner.view
  // The starting record is added once more, so the list is never empty and a request may also name
  // a task that is gone from the lists.
  const taskId = pick(idsOf([...tasks, ...unscheduledTasks, waiting]), one)
  const goalId = pick(idsOf([...goals, goal]), one)
  const projectId = pick(idsOf([...projects, project]), one)
  const otherGoal = pick(idsOf([...goals, goal]), other)
  // Gives back a function, so building the list sends nothing. Only the request that is picked
  // gets called.
  const ask =
    <Method extends McpMethod>(method: Method, params: McpParams[Method]) =>
    () =>
      planner.ask(method, params)
  // Neither the starting place of the planned task nor the place that the user's step chooses, so
  // an assistant's move can be told from both.
  const place = { date: '2026-03-13', startTime: '15:00' }
  await pick(
    [
      ask('create_task', { taskId: text, title: text, projectId }),
      ask('create_task', { taskId: text, title: text, schedule: { ...place, durationMinutes: 30, allDay: false } }),
      ask('schedule_task', { taskId, ...place, durationMinutes: 60 }),
      ask('move_block', { blockId: taskId, ...place }),
      ask('update_task', { taskId, set: { title: text, notes: text } }),
      ask('update_task', { taskId, set: { projectId }, clear: ['notes'] }),
      ask('update_task', { taskId, set: { deadline: '2026-04-01' } }),
      ask('add_subtask', { taskId, subtaskId: text, title: text }),
      ask('update_subtask', { taskId, subtaskId: 's', set: { title: text } }),
      ask('set_completion', { taskId, completed: other % 2 === 0 }),
      ask('create_goal', { goalId: text, title: text }),
      ask('update_goal', { goalId, set: { title: text, description: text, areaId: 'area' } }),
      ask('update_goal', { goalId, set: { status: pick(['active', 'completed'], other) }, clear: ['description'] }),
      ask('create_project', { projectId: text, title: text, goalId: otherGoal }),
      ask('update_project', { projectId, set: { goalId: otherGoal, description: text } }),
      ask('update_project', { projectId, set: { status: pick(['active', 'completed'], other) }, clear: ['goal'] }),
    ],
    act,
  )()
}

/** What the user has typed last into each field. */
type Typed = Map<string, { id: string; field: string; text: string }>

/** Does what the screens do. */
function use(planner: AskedPlanner, { act, one, other }: Step, text: string, typed: Typed) {
  // The step reads this one view and puts its changes over it at the end.
  const { view } = planner
  const { tasks, unscheduledTasks, goals, projects, now } = view
  const id = pick(idsOf([...tasks, ...unscheduledTasks, waiting]), one)
  const plan = pick([...goals, ...projects], one)
  // Goals and projects are picked from one joined list, so the kind is found by looking for the
  // very same object among the goals.
  const isGoal = goals.includes(plan as Goal)
  // Notes the text as typed and returns the patch for it. The key is record and field, so only the
  // last text has to survive. The subtasks of both starting tasks have the id s and therefore
  // share one entry.
  const type = (id: string, field: string) => {
    typed.set(`${id} ${field}`, { id, field, text })
    return { [field]: text }
  }
  const write = (field: string) => withTask(view, id, task => ({ ...task, ...type(id, field) }))
  const describe = (field: string) =>
    isGoal
      ? { goals: withPatch(goals, plan.id, type(plan.id, field), now) }
      : { projects: withPatch(projects, plan.id, type(plan.id, field), now) }
  // Only the picked function may run, because running one also notes what was typed.
  const changes = pick(
    [
      () => write('title'),
      () => write('notes'),
      () =>
        withTask(view, id, task => {
          // A task without subtasks stays as it is, and nothing is noted as typed.
          const [first, ...rest] = task.subtasks ?? []
          return first ? { ...task, subtasks: [{ ...first, ...type(first.id, 'title') }, ...rest] } : task
        }),
      () => withTaskInInbox(view, id, now),
      () => withScheduledTask(view, id, { date: '2026-03-14', startTime: '08:00' }, now),
      () => withDeletedTask(view, id, now),
      () => describe('title'),
      () => describe('description'),
      () => {
        // The goal drawn may be an archived one, which is why the new list goes through
        // withoutArchivedGoals.
        const goalId = goals.length > 0 ? pick(idsOf(goals), other) : undefined
        const added = { ...project, id: text, goalId, ...type(text, 'title') } as Project
        return { projects: withoutArchivedGoals([...projects, added], goals, now) }
      },
      () => {
        // With a project picked there is nothing to do. Null spread over the view changes nothing.
        if (!isGoal) return null
        // The projects are adjusted by the goals as they are after archiving. The goal's texts
        // remain expected, because its record stays.
        const archived = withPatch(goals, plan.id, { status: 'archived' }, now)
        return { goals: archived, projects: withoutArchivedGoals(projects, archived, now) }
      },
      () => {
        if (!isGoal) return null
        // The user removes the goal together with its texts, so these are no longer looked for at
        // the end.
        for (const field of ['title', 'description']) typed.delete(`${plan.id} ${field}`)
        // In this filter other is a goal and hides the step's number of the same name.
        return { goals: goals.filter(other => other !== plan), projects: withoutGoal(projects, plan.id, now) }
      },
    ],
    act,
  )()
  planner.view = { ...view, ...changes }
}

async function live(history: Step[]) {
  const planner = start()
  const typed: Typed = new Map()
  // Gathers the id of each task that ever lay in one of the two lists, beginning with the two of
  // the start.
  const taskIds = new Set(['waiting', 'planned'])
  for (const [index, step] of history.entries()) {
    // The step's index makes each text unique, so a text found at the end can come from no other
    // step. It also serves as the id of new records.
    const text = `text ${index}`
    if (step.isUser) use(planner, step, text, typed)
    else await assist(planner, step, text)
    // Done after each step, since a later one may move a task out of both lists.
    for (const id of idsOf([...planner.view.tasks, ...planner.view.unscheduledTasks])) taskIds.add(id)
  }
  await planner.undoAll()
  return { view: planner.view, typed, taskIds }
}

it('loses nothing that the user has typed, and leaves no record where nobody finds it', async () => {
  const property = fc.asyncProperty(steps(fc.boolean()), async history => {
    const { view, typed, taskIds } = await live(history)
    const { tasks, unscheduledTasks, recycleBin, goals, projects } = view
    const allTasks = [...tasks, ...unscheduledTasks, ...recycleBin]
    // Subtasks count as records here, because the user types into them too.
    const records = [...allTasks, ...allTasks.flatMap(task => task.subtasks ?? []), ...goals, ...projects]
    // Id, field and text have to meet in one record. The same words in another record don't count
    // as kept.
    for (const { id, field, text } of typed.values()) {
      expect(
        records.some(record => record.id === id && record[field] === text),
        `${field} of ${id}`,
      ).toBe(true)
    }
    // Comparing sorted lists finds a lost task and also one that is held twice. If an assistant
    // created text 0, it has to be in the recycle bin at least, beside waiting and planned.
    expect(idsOf(allTasks).sort()).toEqual([...taskIds].sort())
    // A task in this list without a date would belong to no day.
    expect(tasks.filter(task => !task.date)).toEqual([])
    // toBe compares identity: the same list has to come back, with no project in need of a change.
    expect(withoutArchivedGoals(projects, goals, view.now)).toBe(projects)
  })
  await fc.assert(property, runs)
})

it('leaves nothing of what the assistant alone has done', async () => {
  // Takes out the stamps of the last change and the transition id, which an undo needn't bring
  // back. The creation time stays in the comparison.
  const fieldsOf = ({ lastModified, updatedAt, transitionId, ...record }: Record<string, unknown>) => record
  const property = fc.asyncProperty(steps(fc.constant(false)), async history => {
    const { view } = await live(history)
    const { tasks, unscheduledTasks, goals, projects } = view
    const records = [tasks, unscheduledTasks, goals, projects].map(list => list.map(fieldsOf))
    // The order is that of the four lists above. Each holds exactly its starting record, so tasks,
    // goals and projects made by the assistant have to be gone from them.
    expect(records).toEqual([[planned], [waiting], [fieldsOf(goal)], [fieldsOf(project)]])
  })
  await fc.assert(property, runs)
})
