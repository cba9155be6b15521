/*
 * Offers the planner's methods as MCP tools and turns their arguments into what the planner's page
 * expects. Each entry of the list joins a method with its description and schema, and
 * registerTools gives them all to a server. A call's arguments are checked by the schema, then
 * completed and respelled by paramsOf, and handed to the `answer` function that the caller
 * supplies. Nothing changes here between calls, so several servers can share the list.
 */
import { randomUUID } from 'node:crypto'
import type { McpServer } from '@modelcontextprotocol/server'
import { toStandardJsonSchema } from '@valibot/to-json-schema'
import * as v from 'valibot'
import { isValidCivilDate, toDateKey } from '../../src/lib/civilDate'
import { isMap } from '../../src/lib/isMap'
import { isMcpWriteMethod, type McpMethod } from '../../src/mcp/protocol'
import { mostUrgent, priorities } from '../../src/tasks/priorities'

// What assistants see of each method: its description and its arguments. Whatever isn't named here is refused, so that an
// assistant learns of a slip in place of believing that it counted.

const described = <Schema extends v.GenericSchema<string>>(schema: Schema, text: string) =>
  v.pipe(schema, v.description(text))

/**
 * An empty id is refused here, before the planner is asked.
 */
const id = v.pipe(v.string(), v.nonEmpty())
/** Those of old tasks are numbers. */
const taskId = v.union([id, v.number()])
const title = v.string()
/** The pattern can't know that February has no 30th. */
const date = v.pipe(
  v.string(),
  v.description('YYYY-MM-DD'),
  v.isoDate(),
  v.rawTransform(({ dataset, addIssue, NEVER }) => {
    if (isValidCivilDate(dataset.value)) return dataset.value
    // The issue carries the reason to the assistant; NEVER then ends the transform without a
    // value.
    addIssue({ message: 'There is no such day in the calendar' })
    return NEVER
  }),
)
/**
 * Two digits are needed for the hour: 09:05 and 23:59 pass, 9:05 and 24:00 don't.
 */
const time = v.pipe(v.string(), v.regex(/^([01]\d|2[0-3]):[0-5]\d$/), v.description('HH:MM, on a clock of 24 hours'))
/**
 * Whole minutes from 1 to 1440, so a day is the longest.
 */
const minutes = v.pipe(v.number(), v.integer(), v.minValue(1), v.maxValue(24 * 60))
/**
 * Both the allowed values and the number in the description come from the planner's own list, so
 * they can't drift apart.
 */
const priority = v.pipe(
  v.picklist(priorities.map(({ value }) => value)),
  v.description(`0 is none, ${mostUrgent.value} the highest`),
)
const status = v.pipe(v.string(), v.description('"active" or "completed"'))
const people = v.array(id)
/**
 * These are names for emptying, not arguments: 'assignee' here, where the field to set is
 * assignee_id.
 */
const clear = <Field extends string>(...fields: Field[]) =>
  v.optional(v.pipe(v.array(v.picklist(fields)), v.description('Fields to empty')))
/**
 * Each field may be left out, but an unknown one is still refused. Where some fields are required,
 * the create methods spread its `.entries` beside them.
 */
const optional = <Entries extends Record<string, v.GenericSchema>>(entries: Entries) =>
  v.partial(v.strictObject(entries))

const schedule = v.pipe(
  v.strictObject({
    date,
    start_time: v.optional(time),
    duration_minutes: minutes,
    all_day: v.optional(v.boolean(), false),
  }),
  v.rawTransform(({ dataset: { value }, addIssue, NEVER }) => {
    // The null goes first, so a given start_time replaces it. With all_day and no time, { date,
    // duration_minutes: 30, all_day: true } comes out with start_time: null; with neither, the
    // issue below is raised.
    if (value.start_time || value.all_day) return { start_time: null, ...value }
    addIssue({ message: 'start_time is missing. For a task without a time, set all_day' })
    return NEVER
  }),
)

const descriptionBase = described(
  id,
  'When the description stands in a linked note: the description_base that came with it, so that nothing newer is lost',
)
/**
 * paramsOf recognises the methods that default to today by this very object. A method given an
 * equal copy would get no date filled in.
 */
const dayArguments = v.strictObject({ date: v.optional(date) })
const noArguments = v.strictObject({})

interface Tool {
  method: McpMethod
  description: string
  schema: v.GenericSchema<Record<string, unknown>, Record<string, unknown>>
  /** The id of what it creates. */
  newId?: string
}

/**
 * What stands here is what assistants can call. Whether an entry counts as a write is not noted in
 * it but asked of isMcpWriteMethod, which decides about ids, hints and the user's permission.
 */
const tools: Tool[] = [
  {
    method: 'get_day',
    description:
      "One day of the user's plans in the order of time: tasks, appointments, routines, frames with their free slots, and the daily note. Without a date, today.",
    schema: dayArguments,
  },
  {
    method: 'get_week',
    description:
      'The seven days of the week that holds the date, each as tolvane_get_day has it. Without a date, this week.',
    schema: dayArguments,
  },
  {
    method: 'list_unscheduled',
    description: 'The inbox: tasks that have no time yet.',
    schema: v.strictObject({
      filter: v.optional(
        optional({ scope: v.picklist(['all', 'standalone', 'project']), include_completed: v.boolean() }),
      ),
    }),
  },
  { method: 'list_users', description: 'The people who share the planner.', schema: noArguments },
  { method: 'list_areas', description: 'The areas of life to which goals belong.', schema: noArguments },
  {
    method: 'list_bucket_list',
    description: 'The two lists of ideas for some day, beside the inbox.',
    schema: noArguments,
  },
  {
    method: 'goal_progress',
    description: 'Goals with their projects, the projects without a goal, and how far each has come.',
    schema: optional({
      goal_id: id,
      window: described(v.string(), '"active", or "all" for those completed and archived, too'),
    }),
  },
  {
    method: 'create_task',
    description: 'Adds a task: to the inbox, or with a schedule to the calendar.',
    schema: v.strictObject({
      title,
      ...optional({
        notes: v.string(),
        project_id: id,
        assignee_id: id,
        priority,
        deadline: date,
        duration_minutes: minutes,
      }).entries,
      schedule: v.optional(schedule),
    }),
    newId: 'taskId',
  },
  {
    method: 'schedule_task',
    description: 'Moves a task from the inbox to a time in the calendar.',
    schema: v.strictObject({ task_id: taskId, date, start_time: time, duration_minutes: v.optional(minutes) }),
  },
  {
    method: 'move_block',
    description: 'Moves a task that has a time to another.',
    schema: v.strictObject({ block_id: taskId, date, start_time: time }),
  },
  {
    method: 'resize_block',
    description: 'Changes how long a task in the calendar takes.',
    schema: v.strictObject({ block_id: taskId, duration_minutes: minutes }),
  },
  {
    method: 'set_completion',
    description:
      'Ticks a task or takes its tick back. For one day of a repeating task, give the id that the day shows.',
    schema: v.strictObject({ task_id: taskId, completed: v.boolean() }),
  },
  {
    method: 'update_task',
    description: 'Edits fields of a task. Priority and deadline belong to the inbox only.',
    schema: v.strictObject({
      task_id: taskId,
      set: v.optional(
        optional({ title, project_id: id, notes: v.string(), priority, deadline: date, assignee_id: id }),
      ),
      clear: clear('notes', 'deadline', 'assignee', 'project'),
    }),
  },
  {
    method: 'add_subtask',
    description: 'Adds a step to a task.',
    schema: v.strictObject({ task_id: taskId, title }),
    newId: 'subtaskId',
  },
  {
    method: 'update_subtask',
    description: 'Renames a step of a task, ticks it, or takes its tick back.',
    schema: v.strictObject({
      task_id: taskId,
      subtask_id: id,
      set: optional({ title, completed: v.boolean() }),
    }),
  },
  {
    method: 'create_goal',
    description: 'Adds a goal.',
    schema: v.strictObject({
      title,
      ...optional({ description: v.string(), start_date: date, target_date: date, area_id: id, assignee_ids: people })
        .entries,
    }),
    newId: 'goalId',
  },
  {
    method: 'update_goal',
    description: 'Edits fields of a goal, or completes it.',
    schema: v.strictObject({
      goal_id: id,
      set: v.optional(
        optional({
          title,
          description: v.string(),
          description_base: descriptionBase,
          start_date: date,
          target_date: date,
          area_id: id,
          status,
          assignee_ids: people,
        }),
      ),
      clear: clear('description', 'start_date', 'target_date', 'area', 'assignees'),
    }),
  },
  {
    method: 'create_project',
    description: 'Adds a project, to a goal or standing alone.',
    schema: v.strictObject({
      title,
      ...optional({ goal_id: id, description: v.string(), assignee_ids: people }).entries,
    }),
    newId: 'projectId',
  },
  {
    method: 'update_project',
    description: 'Edits fields of a project, or completes it.',
    schema: v.strictObject({
      project_id: id,
      set: v.optional(
        optional({
          title,
          description: v.string(),
          description_base: descriptionBase,
          goal_id: id,
          status,
          assignee_ids: people,
        }),
      ),
      clear: clear('description', 'goal', 'assignees'),
    }),
  },
]

/** Those that differ by more than their spelling. */
const renamed: Record<string, string> = { assignee_id: 'assigneeSyncId', assignee_ids: 'assigneeSyncIds' }

/**
 * The table is asked first, as the general rule would make assigneeId of assignee_id. Other names
 * follow the rule: start_time becomes startTime, and title stays as it is.
 */
const recordName = (name: string) => renamed[name] ?? name.replace(/_(.)/g, (_, letter) => letter.toUpperCase())

/** Assistants spell names as answers do, writes and filters as records do. */
function spelledAsRecords(value: unknown): unknown {
  // Stops at anything that isn't a map, lists included, so clear: ['start_date'] keeps the
  // spelling of its values.
  if (!isMap(value)) return value
  // Goes down into nested maps: { task_id: 'a', set: { project_id: 'b' } } becomes { taskId: 'a',
  // set: { projectId: 'b' } }.
  return Object.fromEntries(Object.entries(value).map(([name, part]) => [recordName(name), spelledAsRecords(part)]))
}

/**
 * Takes the cases in order: the methods by day get a date, the inbox gets its filter respelled,
 * other reads pass unchanged, and writes are respelled and given ids.
 */
function paramsOf({ method, schema, newId }: Tool, given: Record<string, unknown>, now: Date): Record<string, unknown> {
  // Assistants often don't know which day it is.
  if (schema === dayArguments) return { date: toDateKey(now), ...given }
  // Has to come before the check for writes, which would pass the filter on in the assistant's
  // spelling.
  if (method === 'list_unscheduled') return spelledAsRecords(given) as Record<string, unknown>
  if (!isMcpWriteMethod(method)) return given
  // Both stay the same when the request has to be sent again, which then changes nothing.
  const ids = { ...(newId && { [newId]: randomUUID() }), transitionId: randomUUID() }
  // The ids are spelled as records already and go last, so nothing in the arguments can replace
  // them.
  return { ...(spelledAsRecords(given) as object), ...ids }
}

/**
 * One tool has a name other than its method's: goal_progress is offered as
 * tolvane_get_goal_progress.
 */
const toolName = (method: McpMethod) => `tolvane_${method === 'goal_progress' ? 'get_goal_progress' : method}`

/**
 * The text reaches the assistant as it stands, also for an error, so it should say what to do
 * next.
 */
export interface ToolAnswer {
  text: string
  isError?: boolean
}

/** `answer` asks the planner. */
export function registerTools(
  server: McpServer,
  answer: (method: McpMethod, params: Record<string, unknown>) => Promise<ToolAnswer>,
): void {
  for (const tool of tools) {
    const isWrite = isMcpWriteMethod(tool.method)
    // The hints let the assistant's program tell reads from writes. For writes destructiveHint is
    // spelled out, since MCP takes a write without it to be destructive.
    const config = {
      description: tool.description,
      inputSchema: toStandardJsonSchema(tool.schema),
      annotations: { readOnlyHint: !isWrite, openWorldHint: false, ...(isWrite && { destructiveHint: false }) },
    }
    // `given` is what the schema made of the arguments, with defaults and transforms applied, such
    // as the start_time: null of a task for the whole day.
    server.registerTool(toolName(tool.method), config, async given => {
      // The time is taken per call, not at registration, so that today is still right after
      // midnight.
      const { text, isError } = await answer(tool.method, paramsOf(tool, given, new Date()))
      // A failure goes back as a result marked isError, not as an exception, so the assistant can
      // read the reason.
      return { content: [{ type: 'text', text }], isError }
    })
  }
}
