/*
 * Shows a bar with the number of archived goals and projects, which unfolds into two lists with a
 * button to restore each record. The caller decides what counts as archived and passes it in;
 * restoring goes through the update commands of the feature context. The lists keep no copy of
 * their own, so a restored record disappears when the caller passes shorter lists.
 */
import { Archive, ChevronUp, FolderKanban, Goal as GoalIcon, type LucideIcon } from 'lucide-react'
import { useState } from 'react'
import { flushSync } from 'react-dom'
import { useAppContext, useFeatureContext } from '../core'
import type { Goal, Project } from '../goals'
import { Button } from '../ui/Button'
import { useTranslation } from '../ui/useTranslation'
import { restoredProject } from './cascades'

interface ArchivedSectionProps {
  archivedGoals: Goal[]
  archivedProjects: Project[]
}

/** At the foot of the space: what was archived, and the way back. */
export function ArchivedSection({ archivedGoals, archivedProjects }: ArchivedSectionProps) {
  const { t } = useTranslation()
  const { isMobile } = useAppContext()
  // A project's way back depends on the goals as well, so `restoredProject` gets the full list
  // from the context, not just the archived ones. A goal needs no more than its status set to
  // active.
  const { goals, updateGoal, updateProject } = useFeatureContext()
  const [isOpen, setOpen] = useState(false)
  // One number for both kinds: two goals and one project make 3.
  const count = archivedGoals.length + archivedProjects.length
  // This has to come after the hooks, which must run on each render. The open state outlives an
  // empty spell as long as the component stays mounted: if the last record is restored while the
  // lists are open, they are open again when something else is archived.
  if (count === 0) return null
  return (
    <section className="shrink-0 border-t bg-surface">
      {isOpen && (
        <div
          className={`grid max-h-[40dvh] gap-x-6 gap-y-4 overflow-y-auto border-b p-4 ${isMobile ? '' : 'grid-cols-2'}`}
        >
          <ArchivedList
            title={t('goals.goals')}
            none={t('goals.noArchivedGoals')}
            Icon={GoalIcon}
            records={archivedGoals}
            onRestore={goal => updateGoal(goal.id, { status: 'active' })}
          />
          <ArchivedList
            title={t('goals.projects')}
            none={t('goals.noArchivedProjects')}
            Icon={FolderKanban}
            records={archivedProjects}
            onRestore={project => updateProject(project.id, restoredProject(project, goals))}
          />
        </div>
      )}
      <button
        type="button"
        aria-expanded={isOpen}
        onClick={({ currentTarget }) => {
          // The lists open above this button and push it down, so they must be in the page before
          // the scroll below is worked out. With an ordinary state update, the scroll would go by
          // the old layout.
          flushSync(() => setOpen(!isOpen))
          // On a low phone, a second press would restore what has come in its place.
          currentTarget.scrollIntoView({ block: 'nearest' })
        }}
        className="flex min-h-touch w-full items-center gap-2 px-4 text-soft -outline-offset-2 hover:bg-well"
      >
        <Archive size={16} />
        {t('goals.archivedCount', { count })}
        <ChevronUp size={16} className={`ml-auto transition-transform ${isOpen ? 'rotate-180' : ''}`} />
      </button>
    </section>
  )
}

/**
 * The type parameter ties the records to `onRestore`, so the list of goals hands back a goal and
 * the list of projects a project, without a cast.
 */
interface ArchivedListProps<Plan> {
  title: string
  none: string
  Icon: LucideIcon
  records: Plan[]
  onRestore(record: Plan): void
}

function ArchivedList<Plan extends Goal | Project>({ title, none, Icon, records, onRestore }: ArchivedListProps<Plan>) {
  const { t } = useTranslation()
  return (
    <div className="min-w-0">
      <h2 className="text-sm font-semibold text-soft">{title}</h2>
      {records.length === 0 && <p className="py-2 text-sm text-soft">{none}</p>}
      <ul className="grid grid-cols-[repeat(auto-fit,minmax(min(100%,16rem),1fr))] gap-x-4">
        {records.map(record => (
          <li key={record.id} data-row className="flex min-w-0 items-center gap-2">
            <Icon size={16} className="shrink-0 text-soft" />
            <span title={record.title} className="grow truncate">
              {record.title}
            </span>
            <Button
              look="text"
              aria-label={`${t('common.restore')}${t('common.colon')}${record.title}`}
              onClick={() => onRestore(record)}
            >
              {t('common.restore')}
            </Button>
          </li>
        ))}
      </ul>
    </div>
  )
}
