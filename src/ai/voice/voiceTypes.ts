import type { Task, TaskDraft, TaskPriority } from '../../tasks'

// What was understood of a sentence, spoken or typed, while the user looks it over.

export interface ParsedVoiceTask extends TaskDraft {
  /** That of the record, once it is made. */
  id: string
}

type VoiceChange =
  /** What is null stays. */
  | { action: 'move'; date: string | null; time: string | null }
  | { action: 'changeDuration'; duration: number }
  | { action: 'rename'; newTitle: string }
  | { action: 'delete' | 'complete' | 'uncomplete' }
  | { action: 'changePriority'; priority: TaskPriority }
  | { action: 'addTag' | 'removeTag'; tag: string }
  /** One that the planner doesn't know, in the words of the reply: it is shown, and changes nothing. */
  | { action: 'other'; name: string }

/** What a task is to become; `taskMatch` stands in its title. */
export type VoiceEdit = VoiceChange & { taskMatch: string }

export type VoiceEditCommand = VoiceEdit & {
  id: string
  /** The task as it was when it was found, or null. */
  resolvedTask: Task | null
  source: 'scheduled' | 'inbox' | null
}

export interface VoiceResult {
  tasks: ParsedVoiceTask[]
  edits: VoiceEditCommand[]
  /** Why the model could not be used, in words for the user: the tasks are then those of the planner's own parser. */
  error?: string
}
