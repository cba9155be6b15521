import { useTranslation } from 'react-i18next'
import { Button } from '../ui/Button'
import type { ProjectsFilter } from './spaceLists'

interface NoProjectsProps {
  query: string
  projectsFilter: ProjectsFilter
  onAdd(): void
}

/** In place of the projects that stand alone, when the filters leave none. */
export function NoProjects({ query, projectsFilter, onAdd }: NoProjectsProps) {
  const { t } = useTranslation()
  if (query.trim()) return <p className="py-16 text-center text-soft">{t('goals.noProjectsMatch')}</p>
  if (projectsFilter === 'completed') {
    return <p className="py-16 text-center text-soft">{t('goals.noCompletedProjects')}</p>
  }
  return (
    <div className="grid justify-items-center gap-3 py-16 text-center">
      <p className="text-lg font-semibold">{t('goals.noStandaloneProjects')}</p>
      <Button look="primary" onClick={onAdd}>
        {t('goals.addStandaloneProject')}
      </Button>
    </div>
  )
}
