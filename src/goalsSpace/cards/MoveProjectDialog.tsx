/*
 * Asks in a dialog where a project should go, with one button for each given goal and a last one
 * for standing alone. A click moves the project through the feature context and closes the dialog;
 * the place where the project is now is disabled.
 */
import { useFeatureContext } from '../../core'
import { SheetDialog } from '../../editing'
import { type Goal, goalIdOf, type Project } from '../../goals'
import { defaultTaskColor } from '../../lib/taskColors'
import { useTranslation } from '../../ui/useTranslation'

interface MoveProjectDialogProps {
  project: Project
  goals: Goal[]
  onClose(): void
}

/** Where a project can go: to another goal, or to none. */
export function MoveProjectDialog({ project, goals, onClose }: MoveProjectDialogProps) {
  const { t } = useTranslation()
  const { moveProject } = useFeatureContext()
  const present = goalIdOf(project, goals)
  // Null stands for no goal, both as id and as colour. A null colour draws a hollow ring, while a
  // goal whose colour is empty falls back to the default dot.
  const places = [
    ...goals.map(({ id, title, color }) => ({ id, title, color })),
    { id: null, title: t('goals.standalone'), color: null },
  ]
  return (
    <SheetDialog
      historyKey="moveProject"
      title={t('goals.moveProjectTo', { project: project.title })}
      closeLabel={t('common.close')}
      onClose={onClose}
    >
      <ul className="max-h-[60dvh] overflow-y-auto">
        {places.map(({ id, title, color }) => (
          <li key={id}>
            <button
              type="button"
              disabled={id === present}
              onClick={() => {
                // For the standalone entry the id is null, which takes the project out of its
                // goal.
                moveProject(project.id, id)
                onClose()
              }}
              className="flex min-h-touch w-full items-center gap-3 rounded-md px-3 text-left hover:bg-well disabled:text-soft"
            >
              <span
                className={`size-2.5 shrink-0 rounded-full ${color === null ? 'border border-edge' : color || defaultTaskColor}`}
              />
              <span className="grow wrap-anywhere">{title}</span>
              {id === present && <span className="text-sm">{t('goals.current')}</span>}
            </button>
          </li>
        ))}
      </ul>
    </SheetDialog>
  )
}
