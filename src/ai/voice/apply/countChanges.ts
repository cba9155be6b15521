import type { VoiceEditCommand, VoiceResult } from '../voiceTypes'

/** Only tasks that wait have a priority to be changed. */
export const ranksPlannedTask = ({ action, source }: VoiceEditCommand) =>
  action === 'changePriority' && source === 'scheduled'

/** What the user is asked to agree to: new tasks, and edits that change a task that was found. */
export const countChanges = ({ tasks, edits }: VoiceResult) => ({
  tasks: tasks.length,
  edits: edits.filter(edit => edit.resolvedTask && edit.action !== 'other' && !ranksPlannedTask(edit)).length,
})
