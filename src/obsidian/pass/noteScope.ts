import { parseTaskLineMetadata } from '../../vaultText/grammar/lineMetadata'
import { completedOnOrAfter } from '../../vaultText/grammar/lineSuffixes'
import { rawTitleOf, type TaskNoteLine } from '../../vaultText/lines/noteLines'
import type { FoldSettings } from './passTypes'

// What is different in notes that are no daily ones, such as those of projects.

/** Whether a line without a task becomes one: lists of what was done long ago don't. */
export const isTakenIn = ({ raw, task }: TaskNoteLine, { scope }: FoldSettings): boolean =>
  !task.obsidianNotePath ||
  !task.completed ||
  Boolean(task.obsidianBlockId) ||
  completedOnOrAfter(raw, scope?.completedSince ?? '')

/** By what the line says, or by whose note it is. Null for a project that isn't here, undefined for none. */
export function projectOfLine(line: TaskNoteLine, { projectOf, scope }: FoldSettings): string | null | undefined {
  const { project } = parseTaskLineMetadata(rawTitleOf(line)).fields
  return project ? projectOf(project) : scope?.projectOfNote(String(line.task.obsidianNotePath ?? ''))
}

/** In its own note, a project needs no name. */
export const settingsIn = (date: string, settings: FoldSettings): FoldSettings => ({
  ...settings,
  projectReference: id => (settings.scope?.projectOfNote(date) === String(id) ? null : settings.projectReference(id)),
})
