/*
 * Lists the archived inbox tasks in a section that folds open, each with its project and a button
 * to restore it. The tasks are filtered from the unscheduled ones on each render, so a restored
 * task leaves the list as soon as the context no longer marks it archived. The section vanishes
 * when none are left.
 */
import { Archive, ChevronUp } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { useAppContext, useFeatureContext } from '../../core'
import { isMainInboxTask } from '../../tasks'
import { Button } from '../../ui/Button'
import { TitleText } from '../../ui/TitleText'

/** Done tasks that have left the inbox, at its foot. */
export function ArchivedInboxList() {
  const { t } = useTranslation()
  const { unscheduledTasks, restoreArchivedInboxTask } = useAppContext()
  // The open state lives in the app context, so it outlasts this component, which may be unmounted
  // while the user is elsewhere.
  const { inboxArchivedExpanded: isOpen, setInboxArchivedExpanded: setOpen } = useAppContext()
  const { goalsProjectsEnabled, projects } = useFeatureContext()
  // Imported tasks are left out even when they are archived.
  const archived = unscheduledTasks.filter(task => isMainInboxTask(task) && task.archived && !task.imported)
  if (archived.length === 0) return null
  return (
    <section className="shrink-0 border-t bg-surface">
      <button
        type="button"
        aria-expanded={isOpen}
        onClick={() => setOpen(!isOpen)}
        className="flex min-h-touch w-full items-center gap-2 px-4 text-soft -outline-offset-2 hover:bg-well"
      >
        <Archive size={16} />
        {t('inbox.archivedCount', { count: archived.length })}
        <ChevronUp size={16} className={`ml-auto transition-transform ${isOpen ? 'rotate-180' : ''}`} />
      </button>
      {isOpen && (
        <ul className="max-h-[30dvh] overflow-y-auto px-4 pb-2">
          {archived.map(task => {
            // False with the feature off, undefined when the project is not found; either way the
            // label is skipped.
            const project = goalsProjectsEnabled && projects.find(({ id }) => id === task.projectId)
            // The `data-task-id` lets other code find the row in the document. It exists only
            // while the section is open.
            return (
              <li key={task.id} data-task-id={task.id} className="flex items-center gap-2">
                <span className="min-w-0 grow text-soft wrap-anywhere line-through">
                  <TitleText title={task.title} />
                </span>
                {project && (
                  <span className="max-w-24 shrink-0 truncate rounded-full bg-well px-2 text-xs/5">
                    {project.title}
                  </span>
                )}
                <Button look="text" title={t('inbox.restoreToInbox')} onClick={() => restoreArchivedInboxTask(task.id)}>
                  {t('common.restore')}
                </Button>
              </li>
            )
          })}
        </ul>
      )}
    </section>
  )
}
