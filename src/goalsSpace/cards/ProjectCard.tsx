/*
 * Draws a project as a card in one of two forms, chosen by its status: an open one with tasks,
 * recurring templates and ways to add more, or a completed one that folds its tasks away. Both
 * take their goal, colour, rows and counts from useCardProject and share the grip and the action
 * buttons. Edits to the project go through the feature context, deletion through useDeletions
 * after a question, and moving or editing in a dialog through the caller's callbacks. The
 * data-project-id on both forms lets other code find the card in the page.
 */
import {
  ChevronDown,
  ChevronUp,
  Circle,
  CircleCheck,
  Eye,
  EyeOff,
  GripVertical,
  MoveRight,
  Pencil,
  Trash2,
} from 'lucide-react'
import { type CSSProperties, memo, type ReactNode, useState } from 'react'
import { useAppContext, useAppPart, useFeatureContext } from '../../core'
import { type Project, projectColor, projectProgress } from '../../goals'
import { taskColorHex } from '../../lib/taskColors'
import { projectCardRows } from '../../tasks'
import { ConfirmDialog } from '../../ui/ConfirmDialog'
import { IconButton } from '../../ui/IconButton'
import { ProgressBar } from '../../ui/ProgressBar'
import { TitleText } from '../../ui/TitleText'
import { useTranslation } from '../../ui/useTranslation'
import { AddFromInboxPicker } from '../editors/AddFromInboxPicker'
import { isProjectStalledInGoal } from '../goalOrder'
import { useDeletions } from '../useDeletions'
import type { ProjectDrag } from '../useMoveProjectDrag'
import { useProjectTasks } from '../useProjectTasks'
import { useProjectTemplates } from '../useProjectTemplates'
import { NoteBadge } from './NoteBadge'
import { ProjectQuickAdd } from './ProjectQuickAdd'
import { ProjectRecurringTemplateRow } from './ProjectRecurringTemplateRow'
import { ProjectTaskList } from './ProjectTaskList'
import { SessionButton } from './SessionButton'

interface ProjectCardProps {
  project: Project
  onEditClick(project: Project): void
  /**
   * Gives the props that make an element the drag handle of the project with that id.
   */
  handleOf: ProjectDrag['handleOf']
  /**
   * When absent, the card has no move button.
   */
  onMoveToClick?(project: Project): void
  /** How many tasks it shows before the others are asked for. */
  visibleCount?: number
}

/** A project with its next steps. A completed one is a line or two. */
export const ProjectCard = memo(function ProjectCard(props: ProjectCardProps) {
  // Two components rather than one with branches, because they call different hooks. A change of
  // status therefore mounts the other one afresh, and local state such as the unfolded list is
  // lost. The memo compares props shallowly, so it spares a render only if the callbacks keep
  // their identity.
  return props.project.status === 'completed' ? <CompletedProjectCard {...props} /> : <OpenProjectCard {...props} />
})

const Chip = ({ className, children }: { className: string; children: ReactNode }) => (
  <span className={`shrink-0 rounded-full px-2 text-xs/5 font-medium ${className}`}>{children}</span>
)

/**
 * What both forms of the card need. The goal is undefined when the project has none or its id
 * matches no known goal, and the colour is then chosen without one. Rows are what the card lists,
 * while the done count is taken over all the project's tasks, so the two need not have the same
 * length.
 */
function useCardProject(project: Project) {
  const { goals } = useFeatureContext()
  const { scheduled, inbox, tasks } = useProjectTasks(project)
  const goal = goals.find(({ id }) => id === project.goalId)
  return {
    goal,
    hex: taskColorHex(projectColor(project, goal)),
    inbox,
    tasks,
    rows: projectCardRows(scheduled, inbox),
    doneCount: tasks.filter(task => task.completed).length,
  }
}

/**
 * The only part of the card that gets the drag props, which leaves the text and buttons free for
 * clicks. Its touch-none class stops the browser from scrolling when a finger drags from here.
 */
function Grip({ project, handleOf }: Pick<ProjectCardProps, 'project' | 'handleOf'>) {
  const { t } = useTranslation()
  return (
    <span
      role="img"
      aria-label={t('sched.dragToReorder')}
      title={t('sched.dragToReorder')}
      className="-ml-2 grid h-touch w-6 shrink-0 cursor-grab touch-none place-items-center text-soft"
      {...handleOf(project.id)}
    >
      <GripVertical size={16} />
    </span>
  )
}

/** What can be done with the project as a whole. */
function CardActions({ project, onEditClick, onMoveToClick }: ProjectCardProps) {
  const { t } = useTranslation()
  const { deleteProject } = useDeletions()
  // The delete button only opens the question; deleteProject runs on confirmation. The dialog is
  // mounted only while this is true.
  const [isAsking, setAsking] = useState(false)
  return (
    <>
      {onMoveToClick && (
        <IconButton label={t('goals.dropToReassign')} onClick={() => onMoveToClick(project)}>
          <MoveRight size={16} />
        </IconButton>
      )}
      <IconButton label={t('common.edit')} onClick={() => onEditClick(project)}>
        <Pencil size={16} />
      </IconButton>
      <IconButton label={t('common.delete')} onClick={() => setAsking(true)}>
        <Trash2 size={16} />
      </IconButton>
      {isAsking && (
        <ConfirmDialog
          title={t('goals.deleteProjectTitle', { title: project.title })}
          question={t('goals.deleteProjectConfirm')}
          confirmLabel={t('common.delete')}
          cancelLabel={t('common.cancel')}
          onConfirm={() => deleteProject(project.id)}
          onClose={() => setAsking(false)}
        />
      )}
    </>
  )
}

/**
 * The full card. It passes the goal on as null where there is none, since the add controls take
 * null and not undefined.
 */
function OpenProjectCard(props: ProjectCardProps) {
  const { project, handleOf, visibleCount = 3 } = props
  const { t } = useTranslation()
  const { recurringTasks } = useAppContext()
  const { updateProject, setDuzaruzProjectId } = useFeatureContext()
  const { goal, hex, inbox, tasks, rows, doneCount } = useCardProject(project)
  // The plain look hides the count, the bar and completed tasks. It applies only to a project
  // without a goal: inside one, a stored detailsHidden has no effect and the button to switch it
  // is gone. An unset value counts as showing details, and the button then stores true.
  const isPlain = !goal && project.detailsHidden === true
  // Null means there is no progress to show, and the bar is left out; 0 still draws an empty one.
  const progress = projectProgress(project.id, tasks)
  // Worked out in the selector because it changes with the minute, not only with the tasks.
  const isStalled = useAppPart(app => isProjectStalledInGoal(project, goal, { tasks, recurringTasks }, app.thisMinute))
  // These also decide on the count: a project with templates but no tasks shows none, while one
  // with neither shows 0 of 0.
  const templates = useProjectTemplates(project)
  return (
    <article
      data-project-id={project.id}
      className="grid grid-cols-1 gap-2 rounded-lg border-t-6 bg-surface px-4 pt-1 pb-3 shadow-card"
      style={{ borderTopColor: hex }}
    >
      <header className="flex flex-wrap items-center gap-x-1 max-zoomed-phone:pb-2">
        <Grip project={project} handleOf={handleOf} />
        <h3 title={project.title} className="line-clamp-2 min-w-16 grow basis-0 py-1.5 font-semibold wrap-anywhere">
          {project.title}
        </h3>
        <NoteBadge kind="project" plan={project} />
        <SessionButton project={project} />
        {isStalled && <Chip className="bg-gold/15 text-gold">{t('goals.stalled')}</Chip>}
      </header>
      {/* Beside large text, the buttons stand below. */}
      <div className="-mt-2 -mr-3 flex flex-wrap items-center text-sm text-soft touch-unscaled">
        <span className="min-w-min grow basis-0">
          {!isPlain &&
            (tasks.length > 0 || templates.length === 0) &&
            t('common.taskProgress', { done: doneCount, total: tasks.length })}
        </span>
        <div className="ml-auto flex">
          <AddFromInboxPicker project={project} parentGoal={goal ?? null} />
          {!goal && (
            <IconButton
              label={t(isPlain ? 'goals.showProjectDetails' : 'goals.hideProjectDetails')}
              title={t(isPlain ? 'goals.showDetails' : 'goals.hideDetails')}
              onClick={() => updateProject(project.id, { detailsHidden: !isPlain })}
            >
              {isPlain ? <Eye size={16} /> : <EyeOff size={16} />}
            </IconButton>
          )}
          <CardActions {...props} />
        </div>
      </div>
      {!isPlain && progress !== null && <ProgressBar value={Math.round(progress * 100)} className="mb-1" />}
      <ProjectTaskList
        rows={isPlain ? rows.filter(task => !task.completed) : rows}
        inbox={inbox}
        hex={hex}
        visibleCount={visibleCount}
      />
      {templates.map(template => (
        <ProjectRecurringTemplateRow key={template.id} template={template} projectHex={hex} />
      ))}
      <ProjectQuickAdd project={project} parentGoal={goal ?? null} inbox={inbox} />
      <button
        type="button"
        onClick={() => setDuzaruzProjectId(project.id)}
        className="min-h-9 rounded-md bg-(--project)/15 text-sm font-medium transition-colors hover:bg-(--project)/25 pointer-coarse:min-h-touch"
        style={{ '--project': hex } as CSSProperties}
      >
        Duzaruz
      </button>
    </article>
  )
}

/**
 * The short form, without the session button, templates and ways to add tasks. It can still be
 * dragged, edited and deleted.
 */
function CompletedProjectCard(props: ProjectCardProps) {
  const { project, handleOf } = props
  const { t } = useTranslation()
  const { hex, tasks, rows, doneCount } = useCardProject(project)
  // Starts folded. The button that unfolds it appears only if there are tasks; the list then shows
  // all rows, with no limit from visibleCount, and they cannot be ticked here.
  const [isOpen, setOpen] = useState(false)
  return (
    <article
      data-project-id={project.id}
      className="rounded-lg border-l-3 bg-surface px-4 py-1 shadow-card"
      style={{ borderLeftColor: hex }}
    >
      <header className="-mr-3 flex items-center touch-unscaled">
        <Grip project={project} handleOf={handleOf} />
        <h3 title={project.title} className="grow truncate font-medium text-soft">
          {project.title}
        </h3>
        <NoteBadge kind="project" plan={project} />
        <CardActions {...props} />
      </header>
      <div className="-mt-1 flex min-h-9 items-center gap-2 text-sm text-soft">
        <Chip className="bg-green/15 text-green">{t('common.done')}</Chip>
        {tasks.length > 0 && (
          <>
            <span className="grow">{t('common.taskProgress', { done: doneCount, total: tasks.length })}</span>
            <IconButton
              label={t(isOpen ? 'sched.hide' : 'sched.show')}
              aria-expanded={isOpen}
              className="-mr-3"
              onClick={() => setOpen(!isOpen)}
            >
              {isOpen ? <ChevronUp size={16} /> : <ChevronDown size={16} />}
            </IconButton>
          </>
        )}
      </div>
      {isOpen && (
        <ul className="grid gap-1 pb-2 text-sm text-soft">
          {rows.map(({ id, title, completed }) => (
            <li key={id} className="flex gap-2">
              {completed ? (
                <CircleCheck size={15} className="mt-0.5 shrink-0 text-green" />
              ) : (
                <Circle size={15} className="mt-0.5 shrink-0" />
              )}
              <span className={`wrap-anywhere ${completed ? 'line-through' : ''}`}>
                <TitleText title={title} />
              </span>
            </li>
          ))}
        </ul>
      )}
    </article>
  )
}
