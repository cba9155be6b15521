/*
 * Shows a task's title and its full notes panel in a dialog over a darkened page. Its parent
 * mounts it to open it and has to unmount it in onClose; the layer, the close button and the
 * phone's back hook all get that same callback.
 */
import { X } from 'lucide-react'
import { useId } from 'react'
import type { Task } from '../../tasks'
import { IconButton } from '../../ui/IconButton'
import { Layer } from '../../ui/Layer'
import { TitleText } from '../../ui/TitleText'
import { useTranslation } from '../../ui/useTranslation'
import { TaskNotesPanel } from '../notes/TaskNotesPanel'
import { useBackOnPhone } from '../useBackOnPhone'

/** The notes of a task whose row has no room for them. */
export function RowNotesDialog({ task, onClose }: { task: Task; onClose(): void }) {
  const { t } = useTranslation()
  // Ties the heading to aria-labelledby, so the dialog is announced by the task's title. A
  // generated id can't clash with that of another dialog.
  const titleId = useId()
  useBackOnPhone('tlRowNotes', onClose)
  return (
    <Layer
      level={90}
      onClose={onClose}
      aria-labelledby={titleId}
      backdrop={{ className: 'flex items-center justify-center bg-black/40' }}
      className="max-h-[90%] w-[min(45rem,92vw)] animate-appear overflow-y-auto rounded-xl bg-surface px-6 pt-3 pb-6 shadow-float"
    >
      <div className="-mr-3 flex items-start gap-2 pb-2">
        <h2 id={titleId} className="grow py-1.5 text-lg font-semibold wrap-anywhere">
          <TitleText title={task.title} />
        </h2>
        <IconButton label={t('common.close')} onClick={onClose}>
          <X size={20} />
        </IconButton>
      </div>
      <TaskNotesPanel task={task} compact={false} />
    </Layer>
  )
}
