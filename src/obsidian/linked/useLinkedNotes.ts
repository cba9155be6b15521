import { useCommands } from '../../core'
import type { Goal, Project } from '../../goals'
import type { Vault } from '../vault'
import { notePathOf } from './noteLinks'

interface LinkedNotesInput {
  open(): Promise<Vault>
  /** Once it has been opened. */
  heldVault(): Vault | null
  isEnabled(): boolean
  fail(message: string): void
  goals: Goal[]
  projects: Project[]
  updateGoal(id: string, changes: Partial<Goal>): unknown
  updateProject(id: string, changes: Partial<Project>): unknown
}

export type LinkedKind = 'goal' | 'project'

/** Reads and writes the notes that tasks, goals and projects link to. */
export function useLinkedNotes(input: LinkedNotesInput) {
  const { open, fail } = input
  /** Without a base, a text is kept in the same turn: the page may be going. */
  async function save<Answer>(saving: (vault: Vault) => Promise<Answer>): Promise<Answer> {
    try {
      return await saving(input.heldVault() ?? (await open()))
    } catch (error) {
      // It couldn't even be kept for later, and stands nowhere but on the screen.
      fail((error as Error).message)
      throw error
    }
  }
  // Of the moment when it is asked.
  const { planNow } = useCommands({
    planNow: (kind: LinkedKind, id: string) =>
      (kind === 'goal' ? input.goals : input.projects).find(plan => plan.id === id),
  })
  const update = (kind: LinkedKind, id: string, changes: Partial<Goal & Project>) =>
    kind === 'goal' ? input.updateGoal(id, changes) : input.updateProject(id, changes)

  async function moveDescription(kind: LinkedKind, id: string, path: string): Promise<void> {
    const vault = await open()
    const note = await vault.loadNoteDescription(path)
    const content = planNow(kind, id)?.description?.trim()
    // Without the note it stays where it is, and comes back when the link goes.
    if (!content || !note || 'notFound' in note) return
    await save(async () => vault.write({ type: 'project_note_description', path, content, mode: 'merge' }))
    update(kind, id, { description: '' })
  }

  return useCommands({
    loadWikiNote: async (name: string) => (await open()).loadWikiNote(name),
    saveWikiNote: (...edit: Parameters<Vault['saveWikiNote']>) => save(vault => vault.saveWikiNote(...edit)),
    loadNoteDescription: async (path: string) => (await open()).loadNoteDescription(path),
    saveNoteDescription: (...edit: Parameters<Vault['saveNoteDescription']>) =>
      save(vault => vault.saveNoteDescription(...edit)),
    openInObsidian: async (path: string) => (await open()).openInObsidian(path),
    /** Answers whether it is linked. What was written about it here goes into the note. */
    linkProjectNote(kind: LinkedKind, id: string, target: string): boolean {
      const path = notePathOf(target)
      if (!path || !input.isEnabled()) return false
      const obsidianNoteLinkPending = new Date().toISOString()
      update(kind, id, { obsidianNotePath: path, obsidianNoteMissingAt: null, obsidianNoteLinkPending })
      moveDescription(kind, id, path).catch(() => {})
      return true
    },
    unlinkProjectNote: (kind: LinkedKind, id: string) =>
      update(kind, id, { obsidianNotePath: null, obsidianNoteMissingAt: null, obsidianNoteLinkPending: null }),
  })
}
