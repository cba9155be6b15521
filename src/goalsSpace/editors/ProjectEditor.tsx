/*
 * Lets the user create a project or edit one, in a kept draft like that of the goal editor. A new
 * project borrows colour and people from its goal, and borrows them again whenever another goal is
 * chosen, until the user picks either one for themselves. Saving ends the draft and passes on the
 * changed fields, or the whole form of a new project. The tasks of an existing project decide
 * whether it may be completed.
 */
import { useState } from 'react'
import { useAppContext, useFeatureContext, useKeptForm } from '../../core'
import type { Goal, Project } from '../../goals'
import { AssigneePicker } from '../../household'
import { defaultTaskColor } from '../../lib/taskColors'
import { indexByProject } from '../../tasks'
import { LeftOverNotice } from '../../ui/LeftOverNotice'
import { SelectField } from '../../ui/SelectField'
import { TextField } from '../../ui/TextField'
import { useTranslation } from '../../ui/useTranslation'
import { CreateNoteCheckbox } from './CreateNoteCheckbox'
import { NoteLinkControls } from './NoteLinkControls'
import { ColorChoice, PlanForm, StatusChoice } from './PlanForm'

export type ProjectFields = Pick<Project, 'title' | 'goalId' | 'color' | 'status' | 'assignedUserSyncIds'> & {
  /** Of a new project: whether it gets a note in the vault. */
  createNote?: boolean
}

/** What a project takes from its goal until the user chooses otherwise. */
const lentBy = (goal: Goal | undefined) => ({
  color: goal?.color || defaultTaskColor,
  assignedUserSyncIds: goal?.assignedUserSyncIds ?? [],
})

/**
 * An existing project without people stays without them, and its goal's people are not filled in.
 * A missing colour, though, is taken from the goal for old and new projects alike.
 */
function fieldsOf(project: Project | undefined, goal: Goal | undefined) {
  const lent = lentBy(goal)
  return {
    title: project?.title ?? '',
    goalId: project ? project.goalId : goal?.id,
    color: project?.color || lent.color,
    status: project?.status ?? ('active' as const),
    assignedUserSyncIds: project ? (project.assignedUserSyncIds ?? []) : lent.assignedUserSyncIds,
    createNote: undefined as boolean | undefined,
  }
}

interface ProjectEditorProps {
  /** None for a new project. */
  initial?: Project
  /**
   * The goal a new project is begun from; it fills the goal field and is part of the draft's key.
   */
  defaultGoalId?: string | null
  /** Is given what was changed here; all fields of a new project. */
  onSave(changes: Partial<ProjectFields>): void
  onCancel(): void
}

export function ProjectEditor({ initial, defaultGoalId, onSave, onCancel }: ProjectEditorProps) {
  const { t } = useTranslation()
  const { isMobile, tasks, unscheduledTasks } = useAppContext()
  const { goals, isVisibleForUser } = useFeatureContext()
  // The key is 'project:garden' for an existing project, 'project:newhouse' for a new one begun
  // from the goal 'house', and 'project:new' for one begun without a goal.
  const { form, changes, isLeftOver, change, drop, end } = useKeptForm(
    // What was typed for a private goal is nobody else's.
    `project:${initial?.id ?? `new${defaultGoalId ?? ''}`}`,
    () =>
      fieldsOf(
        initial,
        goals.find(({ id }) => id === (initial?.goalId ?? defaultGoalId)),
      ),
  )
  // Colour and people are tracked apart: whoever picks a colour still gets the people of the next
  // goal chosen. Both are true from the start for an existing project, so moving it to another
  // goal changes neither.
  const [hasOwnColor, setOwnColor] = useState(Boolean(initial))
  const [hasOwnPeople, setOwnPeople] = useState(Boolean(initial))
  // Tasks with and without a date live in separate lists, and an open one in either keeps the
  // project from being completed.
  const ofProject = initial
    ? [...indexByProject(tasks).get(initial.id), ...indexByProject(unscheduledTasks).get(initial.id)]
    : []
  // Archived tasks count as settled. A project without tasks is ready.
  const isReady = ofProject.every(task => task.completed || task.archived)
  // Its own goal stays a choice when that is archived: else it would seem to have none.
  const choices = goals.filter(
    goal => (goal.status !== 'archived' && isVisibleForUser(goal)) || goal.id === initial?.goalId,
  )

  function save() {
    // The form and changes of this render are still at hand below, after the draft has ended.
    end()
    // The trimmed title goes out only if the title was changed or the project is new; otherwise
    // the changes stay without one.
    const title = form.title.trim()
    onSave(initial ? { ...changes, ...(changes.title && { title }) } : { ...form, title })
  }
  return (
    <PlanForm
      isChanged={Object.keys(changes).length > 0}
      canSave={form.title.trim() !== ''}
      submitLabel={t(initial ? 'common.save' : 'goals.createProject')}
      onSubmit={save}
      onCancel={() => {
        // Cancelling gives the draft up; leaving it open would bring the typed text back as left
        // over.
        end()
        onCancel()
      }}
    >
      {isLeftOver && <LeftOverNotice onDrop={drop} />}
      <TextField
        label={t('common.titleRequired')}
        placeholder={t('goals.projectTitlePlaceholder')}
        autoFocus={!initial && !isMobile}
        value={form.title}
        onChange={event => change({ title: event.target.value })}
      />
      <SelectField
        label={t('goals.goalOptional')}
        choices={[
          { value: '', label: t('goals.noGoalStandalone') },
          ...choices.map(({ id, title }) => ({ value: id, label: title })),
        ]}
        value={choices.some(({ id }) => id === form.goalId) ? form.goalId : ''}
        onChange={event => {
          // The choice of no goal finds nothing, so the project gets the default colour and an
          // empty list of people, unless the user has set them.
          const goal = goals.find(({ id }) => id === event.target.value)
          const { color, assignedUserSyncIds } = lentBy(goal)
          change({ goalId: goal?.id, ...(!hasOwnColor && { color }), ...(!hasOwnPeople && { assignedUserSyncIds }) })
        }}
      />
      {initial ? (
        <NoteLinkControls kind="project" id={initial.id} />
      ) : (
        <CreateNoteCheckbox
          checked={form.createNote === true}
          onChange={createNote => change({ createNote: createNote || undefined })}
        />
      )}
      <ColorChoice
        color={form.color}
        onChoose={color => {
          // Stops the next goal from replacing this colour.
          setOwnColor(true)
          change({ color })
        }}
      />
      <AssigneePicker
        label={t('goals.assignedTo')}
        value={form.assignedUserSyncIds}
        onChange={assignedUserSyncIds => {
          // Also when the list was emptied: having nobody is a choice too, and the next goal won't
          // fill it again.
          setOwnPeople(true)
          change({ assignedUserSyncIds })
        }}
      />
      {initial && (
        <StatusChoice
          status={form.status}
          onChoose={status => change({ status })}
          barrier={isReady ? null : t('goals.completeTasksFirst')}
        />
      )}
    </PlanForm>
  )
}
