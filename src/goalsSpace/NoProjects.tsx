/*
 * Fills the place of a list that has nothing to show. `EmptySpace` is the bare layout, used by the
 * dashboard as well; `NoProjects` picks its title by the reason why the list is empty, and offers
 * a button only when no filter is to blame.
 */
import { Goal as GoalIcon } from 'lucide-react'
import type { ReactNode } from 'react'
import { Button } from '../ui/Button'
import { useTranslation } from '../ui/useTranslation'
import type { ProjectsFilter } from './spaceLists'

interface EmptySpaceProps {
  title: string
  hint?: string
  children?: ReactNode
}

/** In place of what isn't there yet, with a way to make it. */
export const EmptySpace = ({ title, hint, children }: EmptySpaceProps) => (
  <div className="grid animate-appear justify-items-center gap-3 px-4 py-16 text-center">
    <span className="grid size-16 place-items-center rounded-full bg-accent-well text-accent">
      <GoalIcon size={30} />
    </span>
    <p className="text-lg font-semibold">{title}</p>
    {hint && <p className="max-w-md text-balance text-soft">{hint}</p>}
    {children}
  </div>
)

interface NoProjectsProps {
  query: string
  projectsFilter: ProjectsFilter
  onAdd(): void
}

/** In place of the projects that stand alone, when the filters leave none. */
export function NoProjects({ query, projectsFilter, onAdd }: NoProjectsProps) {
  const { t } = useTranslation()
  // The search is checked before the status: with a query and the filter on "completed", the
  // message is about the query. Spaces alone don't count as a query, so "  " falls through to the
  // next check.
  if (query.trim()) return <EmptySpace title={t('goals.noProjectsMatch')} />
  if (projectsFilter === 'completed') return <EmptySpace title={t('goals.noCompletedProjects')} />
  return (
    <EmptySpace title={t('goals.noStandaloneProjects')}>
      <Button look="primary" onClick={onAdd}>
        {t('goals.addStandaloneProject')}
      </Button>
    </EmptySpace>
  )
}
