import { TaskNotesPane } from '../../editing'
import type { Task } from '../../tasks'
import { useTranslation } from '../../ui/useTranslation'

interface NotesSidebarProps {
  task: Task | undefined
  /** Counted up to bring the focus into the notes. */
  focusRequest: number
  onNoteSaved(): void
}

/** The notes of the chosen task, beside the lists. */
export function NotesSidebar({ task, focusRequest, onNoteSaved }: NotesSidebarProps) {
  const { t } = useTranslation()
  return (
    <aside aria-label={t('task.notes')} className="w-88 shrink-0 overflow-y-auto border-l p-4">
      {task ? (
        <TaskNotesPane
          key={task.id}
          task={task}
          autoFocus={false}
          focusNoteRequest={focusRequest}
          onNoteSaved={onNoteSaved}
        />
      ) : (
        <p>{t('duzaruz.selectForNotes')}</p>
      )}
      <p className="mt-4 text-sm text-soft">{t('duzaruz.notesKeysHint')}</p>
    </aside>
  )
}
