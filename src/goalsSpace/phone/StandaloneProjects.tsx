import { Search } from 'lucide-react'
import { useState } from 'react'
import type { Project } from '../../goals'
import { Button } from '../../ui/Button'
import { afterPress } from '../../ui/heldPress'
import { useTranslation } from '../../ui/useTranslation'
import { ProjectCards } from '../cards/ProjectCards'
import { NoProjects } from '../NoProjects'
import { ProjectFilterInput, ProjectsStatusToggle } from '../sidebar/controls'
import type { ProjectDrag } from '../useMoveProjectDrag'
import type { SpaceScreen } from '../useSpaceScreen'

interface StandaloneProjectsProps {
  screen: SpaceScreen
  drag: ProjectDrag
  areControlsCollapsed: boolean
  onEditProject(project: Project): void
  onMoveToClick(project: Project): void
  onNew(): void
}

/** The projects that belong to no goal. */
export function StandaloneProjects({ screen, areControlsCollapsed, onNew, ...cards }: StandaloneProjectsProps) {
  // What is left in cards is the drag and the two project callbacks; they pass through to
  // ProjectCards untouched.
  const { lists, focusedProjectId } = screen
  return (
    <>
      {!areControlsCollapsed && <Controls screen={screen} />}
      <div className="min-h-[100px] grow short:min-h-60 overflow-y-auto overscroll-contain p-3 pb-24">
        {lists.listedProjects.length > 0 ? (
          <ProjectCards projects={lists.listedProjects} goalId={null} focusedProjectId={focusedProjectId} {...cards} />
        ) : (
          <NoProjects {...screen} onAdd={onNew} />
        )}
      </div>
    </>
  )
}

function Controls({ screen }: { screen: SpaceScreen }) {
  const { t } = useTranslation()
  const { lists, query, setQuery, projectsFilter, setProjectsFilter } = screen
  // True from the press on the filter button until the field is left. A query keeps the field open
  // without it, so a filter at work stays in sight.
  const [isFiltering, setFiltering] = useState(false)
  return (
    <div className="flex shrink-0 flex-wrap items-center gap-2 border-b bg-surface px-3 py-2">
      <ProjectsStatusToggle
        value={projectsFilter}
        onChange={setProjectsFilter}
        openCount={lists.openCount}
        completedCount={lists.completedCount}
      />
      {isFiltering || query ? (
        // biome-ignore lint/a11y/noStaticElementInteractions: it only hears that its field was left
        <div
          // The press has asked for the field.
          ref={frame => {
            // A field that is there only because of an earlier query does not take the focus.
            // React also calls the ref with null when it detaches, hence the optional call.
            if (isFiltering && !query) frame?.querySelector('input')?.focus()
          }}
          onBlur={({ currentTarget, relatedTarget }) => {
            // Focus moving within the frame does not count as leaving. With nothing focused next,
            // relatedTarget is null, contains gives false, and the field closes unless it holds a
            // query.
            if (!currentTarget.contains(relatedTarget)) afterPress(() => setFiltering(false))
          }}
          className="flex min-w-48 grow"
        >
          <ProjectFilterInput value={query} onChange={setQuery} />
        </div>
      ) : (
        <Button
          look="text"
          aria-label={t('goals.filterProjects')}
          className="ml-auto"
          onClick={() => setFiltering(true)}
        >
          <Search size={16} />
          {t('goals.filterButton')}
        </Button>
      )}
    </div>
  )
}
