/*
 * Lists archived inbox tasks under a button that folds them away, each with a way to restore it.
 * Tasks come from the app context and projects from the feature context, both limited to what the
 * user may see. With nothing archived, the whole section is absent.
 */
import { Archive, ChevronUp } from 'lucide-react'
import { useAppContext, useFeatureContext } from '../../core'
import { isMainInboxTask } from '../../tasks'
import { Button } from '../../ui/Button'
import { TitleText } from '../../ui/TitleText'
import { useTranslation } from '../../ui/useTranslation'

/** Done tasks that have left the inbox, at its foot. */
export function ArchivedInboxList() {
  const { t } = useTranslation()
  const { unscheduledTasks, restoreArchivedInboxTask } = useAppContext()
  // Whether it is open lives in the app context, so it outlasts this component, which the side
  // panel unmounts when the day is shown.
  const { inboxArchivedExpanded: isOpen, setInboxArchivedExpanded: setOpen } = useAppContext()
  const { goalsProjectsEnabled, projects, isVisibleForUser } = useFeatureContext()
  // Four conditions must hold together: a main inbox task, archived, not imported, and visible for
  // this user. The count on the button is that of this list.
  const archived = unscheduledTasks.filter(
    task => isMainInboxTask(task) && task.archived && !task.imported && isVisibleForUser(task),
  )
  // With goals and projects turned off, the list is empty, so no task below finds a project to
  // name.
  const seenProjects = goalsProjectsEnabled ? projects.filter(isVisibleForUser) : []
  if (archived.length === 0) return null
  return (
    <section className="shrink-0 border-t bg-surface text-sm/5">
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
        <ul className="max-h-[30dvh] overflow-y-auto pr-2 pb-2 pl-4">
          {archived.map(task => {
            // A task without a project, or with one that the user may not see, finds nothing here
            // and is drawn without the project's label.
            const project = seenProjects.find(({ id }) => id === task.projectId)
            return (
              <li key={task.id} data-task-id={task.id} className="flex items-center gap-2 py-0.5">
                <div className="min-w-0 grow">
                  <p className="line-clamp-2 text-soft wrap-anywhere line-through">
                    <TitleText title={task.title} />
                  </p>
                  {project && (
                    <p className="w-fit max-w-full truncate rounded-full bg-well px-2 text-xs/5">{project.title}</p>
                  )}
                </div>
                <Button
                  look="text"
                  title={t('inbox.restoreToInbox')}
                  className="px-2.5!"
                  onClick={() => restoreArchivedInboxTask(task.id)}
                >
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
