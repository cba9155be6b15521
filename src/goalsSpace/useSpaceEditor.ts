/*
 * Keeps the open form in a single state, so opening one replaces another and null means none; an
 * `id` marks an existing goal or project, and its absence a new one.
 */
import { useState } from 'react'
import type { Project } from '../goals'
import type { OpenEditor } from './SpaceEditors'
import type { SpaceTab } from './sidebar/GoalsTabs'

/** The form that is open in the space, and what opens it. */
export function useSpaceEditor(tab: SpaceTab) {
  const [editor, setEditor] = useState<OpenEditor | null>(null)
  return {
    editor,
    setEditor,
    // Follows the tab in view; a project begun this way starts without a goal.
    newItem: () => setEditor(tab === 'goals' ? { kind: 'goal' } : { kind: 'project', defaultGoalId: null }),
    editing: {
      onEditGoal: (goal: { id: string }) => setEditor({ kind: 'goal', id: goal.id }),
      onEditProject: (project: Project) => setEditor({ kind: 'project', id: project.id, defaultGoalId: null }),
      onNewProject: (goalId: string) => setEditor({ kind: 'project', defaultGoalId: goalId }),
    },
  }
}
