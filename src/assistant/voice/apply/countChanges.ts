import type { VoiceResult } from '../voiceTypes'

/** What the user is asked to agree to: new tasks, and edits whose task was found. */
export const countChanges = ({ tasks, edits }: VoiceResult) => ({
  tasks: tasks.length,
  edits: edits.filter(edit => edit.resolvedTask && edit.action !== 'other').length,
})
