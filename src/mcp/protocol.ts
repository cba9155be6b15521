// What assistants ask of the planner, and what it answers. The server that lets them in and the page both speak it.

import type { Task, TaskId } from '../tasks'

/** Params of the reads are spelt as assistants send them, those of the writes as records have them. */
export interface McpParams {
  ping: object
  get_day: { date: string; include_native?: boolean }
  get_week: { date: string; include_native?: boolean }
  list_unscheduled: { filter?: { scope?: 'all' | 'standalone' | 'project'; includeCompleted?: boolean } }
  list_users: object
  list_areas: object
  list_bucket_list: object
  goal_progress: { goal_id?: string; window?: 'active' | 'all' }

  create_task: {
    taskId: TaskId
    title: string
    notes?: string
    projectId?: string
    assigneeSyncId?: string
    priority?: number
    deadline?: string
    durationMinutes?: number
    schedule?: { date: string; startTime: string | null; durationMinutes: number; allDay: boolean }
    transitionId?: string
  }
  schedule_task: { taskId: TaskId; date: string; startTime: string; durationMinutes?: number; transitionId?: string }
  move_block: { blockId: TaskId; date: string; startTime: string; transitionId?: string }
  resize_block: { blockId: TaskId; durationMinutes: number; transitionId?: string }
  set_completion: { taskId: TaskId; completed: boolean; transitionId?: string }
  update_task: {
    taskId: TaskId
    set?: {
      title?: string
      projectId?: string
      notes?: string
      priority?: number
      deadline?: string
      assigneeSyncId?: string
    }
    clear?: string[]
    transitionId?: string
  }
  add_subtask: { taskId: TaskId; subtaskId: string; title: string }
  update_subtask: { taskId: TaskId; subtaskId: string; set?: { title?: string; completed?: boolean } }
  create_goal: {
    goalId: string
    title: string
    description?: string
    startDate?: string
    targetDate?: string
    areaId?: string
    assigneeSyncIds?: string[]
  }
  update_goal: {
    goalId: string
    set?: {
      title?: string
      description?: string
      descriptionBase?: string
      startDate?: string
      targetDate?: string
      areaId?: string
      status?: string
      assigneeSyncIds?: string[]
    }
    clear?: string[]
  }
  create_project: {
    projectId: string
    title: string
    goalId?: string
    description?: string
    assigneeSyncIds?: string[]
  }
  update_project: {
    projectId: string
    set?: {
      title?: string
      description?: string
      descriptionBase?: string
      goalId?: string
      status?: string
      assigneeSyncIds?: string[]
    }
    clear?: string[]
  }
  undo_mcp_writes: { ops: unknown[] }
}

export type McpMethod = keyof McpParams

export const mcpWriteMethods = [
  'create_task',
  'schedule_task',
  'move_block',
  'resize_block',
  'set_completion',
  'update_task',
  'add_subtask',
  'update_subtask',
  'create_goal',
  'update_goal',
  'create_project',
  'update_project',
  'undo_mcp_writes',
] as const satisfies McpMethod[]

export type McpWriteMethod = (typeof mcpWriteMethods)[number]

export const isMcpWriteMethod = (method: string): method is McpWriteMethod =>
  (mcpWriteMethods as readonly string[]).includes(method)

export interface McpRequest {
  /** Echoed. A request that comes again bears the same. */
  id: unknown
  method: string
  params?: Record<string, unknown>
}

export type McpErrorCode =
  | 'validation'
  | 'not_found'
  | 'device_calendar_readonly'
  | 'calendar_event_readonly'
  | 'routine_readonly'
  | 'routine_conflict'
  | 'note_changed'
  | 'internal'

export interface McpFailure {
  ok: false
  error: { code: McpErrorCode; message: string }
  /** Of what was changed before the rest was refused. */
  undo?: McpUndoRecord
}

export interface McpSuccess {
  ok: true
  data: Record<string, unknown>
  /** Of a write that has changed something. */
  undo?: McpUndoRecord
}

export type McpAnswer = McpSuccess | McpFailure
export type McpResponse = McpAnswer & { id: unknown }

export interface McpUndoRecord {
  /** For the user, with the title between “ and ”. */
  summary: string
  op: McpUndoOp
}

/** How a record was before an assistant has changed these fields, and what it has written. */
export interface FieldsBefore {
  /** The fields that the record had. */
  before: Record<string, unknown>
  /** Those that it lacked. */
  absentBefore?: string[]
  /** What the assistant wrote; a touched field that is missing here was removed. */
  after?: Record<string, unknown>
}

export type EntityFieldsOp =
  | ({ kind: 'restore_goal_fields'; goalId: string } & FieldsBefore)
  | ({ kind: 'restore_project_fields'; projectId: string } & FieldsBefore)

type Fields = Record<string, unknown>

/** How to take a change back. `after`: what the assistant wrote; what the user has made of it since stays. */
export type McpUndoOp =
  | { kind: 'remove_created'; taskId: TaskId }
  | { kind: 'restore_unscheduled'; taskId: TaskId; beforeTask: Record<string, unknown>; after?: Fields }
  | {
      kind: 'restore_block_fields'
      blockId: TaskId
      /** For a move also what the task then knew of its being put off. */
      before: Pick<Task, 'deferrals' | 'planTrail'> & {
        date?: string
        startTime?: string | null
        isAllDay?: boolean
        duration?: number | null
      }
      after?: Fields
    }
  | ({ kind: 'restore_task_fields'; taskId: TaskId } & FieldsBefore)
  | {
      kind: 'restore_completion'
      taskId: TaskId
      before: { completed: boolean; completedAt: string | null }
      after?: Fields
    }
  | { kind: 'restore_recurring_completion'; templateId: TaskId; dateStr: string; wasCompleted: boolean }
  | { kind: 'remove_created_subtask'; taskId: TaskId; subtaskId: string; after?: Fields }
  | ({ kind: 'restore_subtask_fields'; taskId: TaskId; subtaskId: string } & FieldsBefore)
  | { kind: 'remove_created_goal'; goalId: string; after?: Fields }
  | { kind: 'remove_created_project'; projectId: string; after?: Fields }
  | EntityFieldsOp
  | {
      kind: 'restore_note_description'
      entityKind: 'goal' | 'project'
      entityId: string
      path: string
      /** The note's description; empty when it had none. */
      before: string
      /** The base hash of the written text. */
      afterBase?: string
      /** Of the other fields that were edited with it. */
      fields?: EntityFieldsOp
    }
