/*
 * Opens the form that the `editor` value asks for and carries out what follows from saving. The
 * goal and project forms keep the record as it was at opening, but look it up again on saving, so
 * they can tell a new record, an existing one and one deleted meanwhile apart. Archiving spreads:
 * a goal's to its projects, a project's to its tasks. The editors themselves only hand over what
 * was typed.
 */
import { type ReactNode, useState } from 'react'
import { useAppContext, useFeatureContext, useSyncContext } from '../core'
import { SheetDialog } from '../editing'
import { withoutGoal } from '../goals'
import { noteLinkOf } from '../obsidian'
import { ConfirmDialog } from '../ui/ConfirmDialog'
import { useTranslation } from '../ui/useTranslation'
import { withGoalArchived, withProjectArchived } from './cascades'
import { AreasManager } from './editors/AreasManager'
import { GoalEditor, type GoalFields } from './editors/GoalEditor'
import { ProjectEditor, type ProjectFields } from './editors/ProjectEditor'
import { isLinkedWithLifeZelvo } from './lifeZelvo'
import { ownFields } from './ownFields'
import { useDeletions } from './useDeletions'
import { useTitleNote } from './useTitleNote'

/** Without an id, a new record is made. */
export type OpenEditor =
  { kind: 'goal'; id?: string } | { kind: 'project'; id?: string; defaultGoalId: string | null } | { kind: 'areas' }

interface SpaceEditorsProps {
  editor: OpenEditor | null
  setEditor(editor: OpenEditor | null): void
}

/** The forms for goals, projects and areas, and what follows when one is saved. */
export function SpaceEditors({ editor, setEditor }: SpaceEditorsProps) {
  const close = () => setEditor(null)
  // The form takes its record once, on mounting. The key makes it mount anew when another id
  // comes; without it, the fields of the previous goal would stay.
  if (editor?.kind === 'goal') return <GoalForm key={editor.id} id={editor.id} onClose={close} />
  if (editor?.kind === 'project') return <ProjectForm key={editor.id} {...editor} onClose={close} />
  if (editor?.kind === 'areas') return <AreasForm onClose={close} />
  return null
}

interface SheetProps {
  title: string
  onClose(): void
  children: ReactNode
}

/** Whoever has typed something must not lose it by a press beside the form. A phone's sheet is left that way, and keeps it. */
function SpaceSheet({ title, onClose, children }: SheetProps) {
  const { t } = useTranslation()
  return (
    <SheetDialog
      historyKey="goalsSpaceForm"
      title={title}
      closeLabel={t('common.close')}
      closesOnBackdrop={useAppContext().isMobile}
      onClose={onClose}
    >
      {children}
    </SheetDialog>
  )
}

function AreasForm({ onClose }: { onClose(): void }) {
  const { t } = useTranslation()
  return (
    <SpaceSheet title={t('goals.manageAreas')} onClose={onClose}>
      <AreasManager />
    </SpaceSheet>
  )
}

interface GoalFormProps {
  id?: string
  onClose(): void
}

function GoalForm({ id, onClose }: GoalFormProps) {
  const { t } = useTranslation()
  const { goals, projects, setProjects, addGoal, updateGoal, setGoalsDashboardFocusId } = useFeatureContext()
  const { sendGoalCreateIntent, linkProjectNote } = useSyncContext()
  const { deleteGoal } = useDeletions()
  const splitNote = useTitleNote('goal')
  // As it was when the form opened.
  const [goal] = useState(() => goals.find(other => other.id === id))
  const [isDeleting, setDeleting] = useState(false)

  function save(typed: Partial<GoalFields>) {
    // Splits what was typed into the fields to store and a function that links the note. That one
    // is called later, because a new goal gets its id only in `addGoal`.
    const [changes, linkNote] = splitNote(typed)
    // Missing for a new goal and for one deleted while the form was open. The `goal` from the
    // opening tells them apart: it is undefined only if there was none to begin with.
    const present = goals.find(other => other.id === id)
    if (!present) {
      // Deleted meanwhile: under its old id it would stay deleted.
      const title = changes.title ?? goal?.title ?? ''
      // A goal deleted meanwhile is made again only if something was changed; otherwise its
      // deletion stands. A new goal is added in either case.
      if (!goal || Object.keys(changes).length > 0) {
        // The order matters: the old fields first, then the changes over them. If only the status
        // was changed, the title comes from the goal as it was at opening. `addGoal` gives it a
        // new id.
        const added = addGoal({ ...ownFields(goal), ...changes, title })
        if (changes.synced_to_lifezelvo) void sendGoalCreateIntent(added)
        linkNote(added.id)
        setGoalsDashboardFocusId(added.id)
      }
      return onClose()
    }
    // Only the step into the archive reaches the projects. Correcting the title of a goal that is
    // archived already leaves them alone.
    const isArchived = changes.status === 'archived' && present.status !== 'archived'
    if (isArchived) setProjects(list => withGoalArchived(list, present.id, new Date()))
    // Saving without a change doesn't touch the goal, so `withPatch` isn't run with a new date for
    // nothing.
    if (Object.keys(changes).length > 0) updateGoal(present.id, changes)
    linkNote(present.id)
    // Typed before the goal was linked to its note.
    const link = noteLinkOf(present)
    if (link && !link.missing && changes.description) linkProjectNote('goal', present.id, link.path)
    // Sent only when the switch comes with this save and the goal isn't linked yet. `present` was
    // read before the update above, so the changes are laid over it once more. The form doesn't
    // wait for the answer.
    if (changes.synced_to_lifezelvo && !isLinkedWithLifeZelvo(present)) {
      void sendGoalCreateIntent({ ...present, ...changes })
    }
    onClose()
  }
  // The question takes the form's place instead of lying over it, so closing it closes the whole
  // editor and doesn't lead back to the form.
  if (isDeleting && goal) {
    return (
      <ConfirmDialog
        title={t('goals.deleteGoal')}
        question={t('goals.deleteGoalConfirm')}
        confirmLabel={t('common.delete')}
        cancelLabel={t('common.cancel')}
        onConfirm={() => {
          // First the goal: without room for its deletion everything stays.
          if (deleteGoal(goal.id)) setProjects(list => withoutGoal(list, goal.id, new Date()))
        }}
        onClose={onClose}
      />
    )
  }
  return (
    <SpaceSheet title={t(goal ? 'goals.editGoal' : 'goals.newGoal')} onClose={onClose}>
      <GoalEditor
        initial={goal}
        childProjects={projects.filter(project => project.goalId === id)}
        onSave={save}
        onCancel={onClose}
        onDelete={() => setDeleting(true)}
      />
    </SpaceSheet>
  )
}

interface ProjectFormProps {
  id?: string
  defaultGoalId?: string | null
  onClose(): void
}

/**
 * Also used outside `SpaceEditors`, with nothing but an id and `onClose`, so it must not count on
 * a default goal.
 */
export function ProjectForm({ id, defaultGoalId, onClose }: ProjectFormProps) {
  const { t } = useTranslation()
  const { setTasks, setUnscheduledTasks } = useAppContext()
  const splitNote = useTitleNote('project')
  const { projects, addProject, updateProject, setGoalsDashboardFocusProjectId } = useFeatureContext()
  const [project] = useState(() => projects.find(other => other.id === id))

  function save(typed: Partial<ProjectFields>) {
    const [changes, linkNote] = splitNote(typed)
    const present = projects.find(other => other.id === id)
    const hasChanged = Object.keys(changes).length > 0
    if (!present) {
      const title = changes.title ?? project?.title ?? ''
      // As with goals: a project deleted meanwhile comes back under a new id, but only if
      // something was changed.
      if (!project || hasChanged) {
        const added = addProject({ ...ownFields(project), ...changes, title })
        linkNote(added.id)
        setGoalsDashboardFocusProjectId(added.id)
      }
      return onClose()
    }
    // Tasks live in two lists, scheduled and unscheduled, and a project may have some in either,
    // so both are gone through. As with goals, this happens only on the step into the archive.
    if (changes.status === 'archived' && present.status !== 'archived') {
      setTasks(tasks => withProjectArchived(tasks, present.id))
      setUnscheduledTasks(tasks => withProjectArchived(tasks, present.id))
    }
    if (hasChanged) updateProject(present.id, changes)
    linkNote(present.id)
    onClose()
  }
  return (
    <SpaceSheet title={t(project ? 'goals.editProject' : 'goals.newProject')} onClose={onClose}>
      <ProjectEditor initial={project} defaultGoalId={defaultGoalId} onSave={save} onCancel={onClose} />
    </SpaceSheet>
  )
}
