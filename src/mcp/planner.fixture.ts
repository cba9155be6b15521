import { normalizeBucketConfig } from '../routines'
import { answerMcp, type McpPlanner } from './answerMcp'
import type { NoteAccess } from './noteAccess'
import type { McpMethod, McpParams, McpUndoRecord } from './protocol'
import type { McpView } from './view'

/** A planner that takes every change as it is, for the tests of what assistants read and change. */
export function plannerOf(fields: Partial<McpView> = {}, notes: NoteAccess | null = null) {
  const now = new Date('2026-03-11T12:00:00')
  const planner = {
    view: {
      now,
      newId: 'new',
      todayDate: '2026-03-11',
      tasks: [],
      unscheduledTasks: [],
      recurringTasks: [],
      recycleBin: [],
      goals: [],
      projects: [],
      areas: [],
      frames: [],
      users: [],
      routines: [],
      dailyNotes: {},
      bucketConfig: normalizeBucketConfig(null),
      isVisibleForUser: () => true,
      weekStartDay: 1,
      retiredTaskIds: {},
      deletedGoalIds: {},
      deletedProjectIds: {},
      ...fields,
    } as McpView,
    /** The newest first, as they come back. */
    undos: [] as McpUndoRecord[],
    /** Answers the data, or the code and message of a refusal. */
    async ask<Method extends McpMethod>(method: Method, params: McpParams[Method]) {
      const answer = await answerMcp(access, { id: 1, method, params: params as Record<string, unknown> })
      // As the journal keeps it.
      if (answer.undo) planner.undos.unshift(JSON.parse(JSON.stringify(answer.undo)))
      return answer.ok ? answer.data : [answer.error.code, answer.error.message]
    },
    undoAll: () => planner.ask('undo_mcp_writes', { ops: planner.undos.splice(0).map(({ op }) => op) }),
  }
  const access: McpPlanner = {
    view: () => planner.view,
    change(changes) {
      planner.view = { ...planner.view, ...changes }
      return true
    },
    notes: () => notes,
  }
  return planner
}
export type AskedPlanner = ReturnType<typeof plannerOf>
