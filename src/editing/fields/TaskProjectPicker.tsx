/*
 * Puts the new task into a project, either one from a list or one that is named here. The draft's
 * `projectId` decides which part shows: while it equals newProjectId it is the form for a new
 * project, else the list. Neither part keeps state of its own, as the title and goal of the new
 * project live in the draft too.
 */
import { X } from 'lucide-react'
import { useRef } from 'react'
import { flushSync } from 'react-dom'
import { useAppContext, useFeatureContext } from '../../core'
import { draftNewProjectTask, newProjectId } from '../../tasks'
import { IconButton } from '../../ui/IconButton'
import { SelectField } from '../../ui/SelectField'
import { TextField } from '../../ui/TextField'
import { useTranslation } from '../../ui/useTranslation'
import { useNewTask } from '../newTaskContext'
import { projectChoices, withoutNewProject, withProject } from '../taskProject'

/** The task's project: one that there is, or a new one that is made with the task. */
export function TaskProjectPicker() {
  const { setNewTask } = useAppContext()
  const { projectId } = useNewTask()
  const frame = useRef<HTMLDivElement>(null)
  const callOff = () => {
    // The list has to be on the page before it can take the focus. Without the flush, the query
    // would still search the old form and find its goal select or nothing.
    flushSync(() => setNewTask(withoutNewProject))
    frame.current?.querySelector('select')?.focus()
  }
  // The frame stays while its content is swapped, so the ref holds for both parts.
  return <div ref={frame}>{projectId === newProjectId ? <NewProject onCallOff={callOff} /> : <ProjectChoice />}</div>
}

function ProjectChoice() {
  const { t } = useTranslation()
  const { setNewTask } = useAppContext()
  const { projectId } = useNewTask()
  const { goals, projects, isVisibleForUser } = useFeatureContext()
  // The chosen project is offered even if the user can't see it otherwise; else the select would
  // have a value without an option.
  const offered = projects.filter(project => isVisibleForUser(project) || project.id === projectId)
  // Those that are archived keep their projects away, and are named nowhere.
  const knownGoals = goals.filter(goal => isVisibleForUser(goal) || goal.status === 'archived')
  // `own` is kept apart from the groups and stands as a plain option right after the two fixed
  // ones.
  const { own, groups } = projectChoices(offered, knownGoals, projectId)
  // Three cases: the option for a new project starts its draft with an empty title, an id is
  // looked up among all projects, and the empty value finds none, so withProject gets undefined.
  const choose = (id: string) =>
    setNewTask(task =>
      id === newProjectId
        ? draftNewProjectTask(task, { title: '' }, goals)
        : withProject(
            task,
            projects.find(project => project.id === id),
            goals,
          ),
    )
  // A select can't hold null, so the empty string stands for no project. A group takes the id of
  // its first project as its key, because its label need not be unique.
  return (
    <SelectField
      label={t('task.project')}
      value={projectId ?? ''}
      choices={[
        { value: '', label: t('task.noProject') },
        { value: newProjectId, label: t('task.newProjectOption') },
        ...(own ? [{ value: own.id, label: own.title }] : []),
      ]}
      onChange={event => choose(event.target.value)}
    >
      {groups.map(group => (
        <optgroup key={group.projects[0]?.id} label={group.isStandalone ? t('goals.standalone') : group.label}>
          {group.projects.map(({ id, title }) => (
            <option key={id} value={id}>
              {title}
            </option>
          ))}
        </optgroup>
      ))}
    </SelectField>
  )
}

function NewProject({ onCallOff }: { onCallOff(): void }) {
  const { t } = useTranslation()
  const { setNewTask } = useAppContext()
  const { goals, isVisibleForUser } = useFeatureContext()
  // The defaults cover a draft in which the new project has no title or goal yet.
  const { title = '', goalId } = useNewTask().newProject ?? {}
  // A goal that the user can't see stays on offer while it is the chosen one. Archived goals are
  // left out.
  const openGoals = goals.filter(goal => goal.status !== 'archived' && (isVisibleForUser(goal) || goal.id === goalId))
  // Typing changes the title alone, whereas a goal goes through draftNewProjectTask with the list
  // of goals. The spread keeps the typed title, and the empty choice becomes null. With no goal to
  // offer, the select is left out.
  return (
    <div className="grid gap-3 rounded-lg bg-well p-3">
      <div className="flex items-end gap-1">
        <TextField
          label={t('task.newProjectName')}
          placeholder={t('goals.projectTitlePlaceholder')}
          autoFocus
          required
          value={title}
          onChange={({ target }) =>
            setNewTask(task => ({ ...task, newProject: { ...task.newProject, title: target.value } }))
          }
          className="grow"
        />
        <IconButton label={t('task.chooseExistingProject')} onClick={onCallOff}>
          <X size={20} />
        </IconButton>
      </div>
      {openGoals.length > 0 && (
        <SelectField
          label={t('goals.goalOptional')}
          value={goalId ?? ''}
          choices={[
            { value: '', label: t('goals.noGoalStandalone') },
            ...openGoals.map(goal => ({ value: goal.id, label: goal.title })),
          ]}
          onChange={({ target }) =>
            setNewTask(task => draftNewProjectTask(task, { ...task.newProject, goalId: target.value || null }, goals))
          }
        />
      )}
      <p className="text-sm text-soft">{t('task.newProjectHint')}</p>
    </div>
  )
}
