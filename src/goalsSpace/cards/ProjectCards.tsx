import { type DragEvent, type ReactNode, useState } from 'react'
import { useAppContext, useCommands } from '../../core'
import type { Project } from '../../goals'
import { whenSeen } from '../../ui/whenSeen'
import type { ProjectDrag } from '../useMoveProjectDrag'
import { CardGrid, useCardColumns } from './CardGrid'
import { ProjectCard } from './ProjectCard'

interface ProjectCardsProps {
  projects: Project[]
  /** Where a dropped project goes; null for those that stand alone. */
  goalId: string | null
  drag: ProjectDrag
  onEditProject(project: Project): void
  onMoveToClick?(project: Project): void
  isCentred?: boolean
  focusedProjectId?: string | null
}

/** More are drawn when the last one comes into sight: each costs the browser time at every change of the page. */
const cardsAtOnce = 24

const isDone = (project: Project) => project.status === 'completed'

/** The cards of a goal, or of the projects without one: the open ones first. A card can be dropped before another. */
export function ProjectCards({ projects, goalId, drag, isCentred, focusedProjectId, ...actions }: ProjectCardsProps) {
  const { isMobile } = useAppContext()
  const { edit, move } = useCommands({
    edit: actions.onEditProject,
    move: (project: Project) => actions.onMoveToClick?.(project),
  })
  const { ref, columns, scale } = useCardColumns()
  const ordered = [...projects.filter(project => !isDone(project)), ...projects.filter(isDone)]
  const [reach, setReach] = useState(cardsAtOnce)
  const focusedPlace = ordered.findIndex(project => project.id === focusedProjectId)
  if (focusedPlace >= reach) setReach(focusedPlace + cardsAtOnce)
  const drawn = ordered.slice(0, reach)
  const zone = { 'data-move-goal': goalId ?? '' }

  const cardOf = (project: Project): ReactNode => {
    const isTarget = drag.projectId !== null && drag.beforeId === project.id
    return (
      // biome-ignore lint/a11y/noStaticElementInteractions: by keys, the card's move menu does it
      <div
        key={project.id}
        {...zone}
        data-move-before={project.id}
        data-row
        onDragOver={event => {
          if (!drag.projectId) return
          event.preventDefault()
          event.stopPropagation()
          drag.over(undefined, project.id)
        }}
        onDrop={event => {
          if (!drag.projectId) return
          event.preventDefault()
          event.stopPropagation()
          drag.land(goalId, project.id)
        }}
        className={`min-w-0 rounded-lg ${drag.projectId === project.id ? 'opacity-40' : ''} ${isTarget || focusedProjectId === project.id ? 'ring-2 ring-accent ring-offset-2 ring-offset-ground' : ''}`}
      >
        <ProjectCard
          project={project}
          visibleCount={isMobile ? 3 : 6}
          handleOf={drag.handleOf}
          onEditClick={edit}
          onMoveToClick={actions.onMoveToClick && move}
        />
      </div>
    )
  }
  const grid = { columns: isMobile ? 1 : columns, scale: isMobile ? 1 : scale, isCentred }
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the same
    <div
      ref={ref}
      {...zone}
      onDragOver={(event: DragEvent) => {
        if (!drag.projectId) return
        event.preventDefault()
        drag.over(goalId)
      }}
      onDrop={(event: DragEvent) => {
        event.preventDefault()
        drag.land(goalId)
      }}
      className="grid grid-cols-1 gap-4"
    >
      <CardGrid items={drawn.filter(project => !isDone(project))} {...grid}>
        {cardOf}
      </CardGrid>
      <CardGrid items={drawn.filter(isDone)} {...grid}>
        {cardOf}
      </CardGrid>
      {ordered.length > reach && <div ref={whenSeen(() => setReach(reach + cardsAtOnce))} className="h-px" />}
    </div>
  )
}
