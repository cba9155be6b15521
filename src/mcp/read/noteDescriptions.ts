/*
 * Puts the text of linked notes in place of the descriptions in the planner. The notes are loaded
 * side by side, at most 40 of them, and a plan whose note fails or is late keeps its own
 * description.
 */
import { noteTextHash } from '../../vaultText'
import type { NoteAccess } from '../noteAccess'
import type { getGoalProgress, PlanRecord } from './plans'

// The descriptions that live in linked notes, told with the progress of goals.

const mostNotes = 40
const patienceMs = 2000

/** Nothing when it takes too long, or fails. */
const inTime = <Value>(answer: Promise<Value>): Promise<Value | null> =>
  new Promise(resolve => {
    // The third argument is what `resolve` gets, so the wait ends with null; an answer after that
    // changes nothing.
    const timer = setTimeout(resolve, patienceMs, null)
    answer.then(resolve, () => resolve(null)).finally(() => clearTimeout(timer))
  })

type GoalProgress = ReturnType<typeof getGoalProgress>

export async function withNoteDescriptions(progress: GoalProgress, { loadNoteDescription }: NoteAccess) {
  const plans = [...progress.goals.flatMap(goal => [goal, ...goal.projects]), ...progress.standalone_projects]
  const linked = plans.filter(plan => plan.obsidian_note && !plan.obsidian_note.missing).slice(0, mostNotes)
  const notes = await Promise.all(linked.map(plan => inTime(loadNoteDescription(plan.obsidian_note?.path ?? ''))))

  const described = <Plan extends PlanRecord>(plan: Plan) => {
    // `notes` runs parallel to `linked`. A plan that is not in it gives index -1, hence undefined,
    // and is returned as it was.
    const note = notes[linked.findIndex(({ id }) => id === plan.id)]
    if (!note || !('text' in note)) return plan
    const { text } = note
    return { ...plan, description: text, description_source: 'obsidian_note', description_base: noteTextHash(text) }
  }
  return {
    goals: progress.goals.map(goal => ({ ...described(goal), projects: goal.projects.map(described) })),
    standalone_projects: progress.standalone_projects.map(described),
  }
}
