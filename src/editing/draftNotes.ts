import { type NewTask, parseRecurringId, type Subtask, type Task, type TaskId, type TaskLists } from '../tasks'

// Whose notes the task form shows, and how those of a new task change with it.

type NotesTarget = { kind: 'draft' } | { kind: 'live'; task: Task }

interface NotesTargetInput extends Omit<TaskLists, 'recycleBin'> {
  editingTask: Task | null
  /** The inbox task that is getting a time. */
  schedulingId?: TaskId
}

/** Null when the edited task is gone, and for imported ones. */
export function resolveNotesTarget({
  editingTask,
  schedulingId,
  tasks,
  unscheduledTasks,
  recurringTasks,
}: NotesTargetInput): NotesTarget | null {
  const id = editingTask?.id ?? schedulingId
  if (id === undefined) return { kind: 'draft' }
  const isWanted = (record: { id: TaskId }) => String(record.id) === String(id)

  // A series has its notes in common.
  const templateId = parseRecurringId(id)?.templateId
  if (editingTask && templateId !== undefined) {
    const template = recurringTasks.find(record => String(record.id) === String(templateId))
    if (!template) return null
    return { kind: 'live', task: { ...editingTask, notes: template.notes ?? '', subtasks: template.subtasks ?? [] } }
  }
  const task = unscheduledTasks.find(isWanted) ?? tasks.find(record => isWanted(record) && !record.imported)
  return task ? { kind: 'live', task } : null
}

export type DraftNotesAction =
  | { type: 'notes'; notes: string }
  | { type: 'addSubtask'; subtask: Subtask }
  | { type: 'toggleSubtask' | 'deleteSubtask'; id: string }
  | { type: 'renameSubtask'; id: string; title: string }

/** `key` names the form that the notes were opened in: a late change never reaches the draft of the next one. */
export function reduceDraftNotes(draft: NewTask, key: string, action: DraftNotesAction): NewTask {
  if (draft.notesDraftKey !== key) return draft
  if (action.type === 'notes') return { ...draft, notes: action.notes }
  const subtasks = draft.subtasks ?? []
  const changed = (id: string, fields: (subtask: Subtask) => Partial<Subtask>) => ({
    ...draft,
    subtasks: subtasks.map(subtask => (subtask.id === id ? { ...subtask, ...fields(subtask) } : subtask)),
  })
  switch (action.type) {
    case 'addSubtask':
      return { ...draft, subtasks: [...subtasks, action.subtask] }
    case 'toggleSubtask':
      return changed(action.id, ({ completed }) => ({ completed: !completed }))
    case 'renameSubtask':
      return changed(action.id, () => ({ title: action.title }))
    case 'deleteSubtask':
      return { ...draft, subtasks: subtasks.filter(({ id }) => id !== action.id) }
  }
}
