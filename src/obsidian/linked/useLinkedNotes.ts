import { useCommands } from '../../core'
import type { Goal, Project } from '../../goals'
import { observedStore } from '../../platform/localStore'
import type { VisibilityTest } from '../../tasks'
import type { NoteOperation } from '../../vaultText/notes/applyNoteOperation'
import type { ProjectNoteOperation } from '../../vaultText/rows/bridgeRows'
import { knownPairing } from '../bridge/pairingMeta'
import type { Vault } from '../vault'
import { notePathOf } from './noteLinks'
import { recordNoteSent } from './notesSent'

interface LinkedNotesInput {
  open(): Promise<Vault>
  /** Once it has been opened. */
  heldVault(): Vault | null
  isEnabled(): boolean
  fail(message: string): void
  /** Answers whether there was room. */
  write(operation: NoteOperation | ProjectNoteOperation): boolean
  goals: Goal[]
  projects: Project[]
  updateGoal(id: string, changes: Partial<Goal>): unknown
  updateProject(id: string, changes: Partial<Project>): unknown
  isVisibleForUser: VisibilityTest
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

  /** From now on, the description stands in the note. */
  function leave(kind: LinkedKind, id: string, path: string, description: string): void {
    recordNoteSent(observedStore, { id: `${kind}:${id}`, target: path, body: description }, new Date())
    update(kind, id, { description: '' })
  }

  async function moveDescription(kind: LinkedKind, id: string, path: string): Promise<void> {
    const vault = await open()
    const note = await vault.loadNoteDescription(path)
    const content = planNow(kind, id)?.description?.trim()
    // Without the note it stays where it is, and comes back when the link goes.
    if (!content || !note || !('text' in note)) return
    await save(async () => vault.write({ type: 'project_note_description', path, content, mode: 'merge' }))
    leave(kind, id, path, content)
  }

  const isPaired = () => knownPairing(observedStore).meta !== null

  return useCommands({
    /** What waited for the vault's plugin: links are written into notes, and descriptions live there. */
    sendNoteLinks(): void {
      for (const [kind, plans] of [
        ['goal', input.goals],
        ['project', input.projects],
      ] as const) {
        for (const plan of plans) {
          const { id, obsidianNoteMissingAt, obsidianNoteLinkPending, description } = plan
          const path = plan.obsidianNotePath as string | undefined
          // Whoever shares the planner may have a vault of their own, with a note of that name.
          if (!path || obsidianNoteMissingAt || !input.isVisibleForUser(plan)) continue
          const isLinked = !obsidianNoteLinkPending || input.write({ type: 'project_note_link', path, targetId: id })
          if (isLinked && obsidianNoteLinkPending) update(kind, id, { obsidianNoteLinkPending: null })
          const content = (description as string | undefined)?.trim()
          // It may be in the vault of somebody else.
          const isHere = input.heldVault()?.pass.textOf(notePathOf(path)) != null
          if (
            isLinked &&
            isHere &&
            content &&
            input.write({ type: 'project_note_description', path, content, mode: 'merge' })
          )
            leave(kind, id, path, content)
        }
      }
    },
    /** Has the vault's plugin make a note. The description stays here until that note is known. */
    createProjectNote(kind: LinkedKind, id: string, plan: Partial<Goal & Project>): boolean {
      const { title = '', goalId, description } = plan
      if (!title.trim() || !input.isEnabled() || !isPaired()) return false
      const goal = input.goals.find(other => other.id === goalId)
      return input.write({
        ...{ type: 'project_note_create', targetId: id, kind, title: title.trim() },
        ...(goal && { goalId: goal.id, goalTitle: goal.title }),
        ...(description && { description }),
      })
    },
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
    unlinkProjectNote(kind: LinkedKind, id: string): void {
      const plan = planNow(kind, id)
      update(kind, id, { obsidianNotePath: null, obsidianNoteMissingAt: null, obsidianNoteLinkPending: null })
      // One that still waits was never written.
      if (plan?.obsidianNotePath && !plan.obsidianNoteLinkPending && isPaired())
        input.write({ type: 'project_note_unlink', path: String(plan.obsidianNotePath), targetId: id })
    },
  })
}
