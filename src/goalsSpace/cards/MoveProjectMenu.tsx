/*
 * Lists the places a project can go to, the given goals in their order and then standing alone,
 * and reports the pick through onMove. It moves nothing and closes nothing itself; both are up to
 * the caller.
 */
import { useTranslation } from 'react-i18next'
import type { Goal, Project } from '../../goals'
import { goalIdOf } from '../../goals'
import { defaultTaskColor } from '../../lib/taskColors'

interface MoveProjectMenuProps {
  project: Project
  goals: Goal[]
  /** Null makes it a project of its own. */
  onMove(goalId: string | null): void
}

/** Where a project can go. */
export function MoveProjectMenu({ project, goals, onMove }: MoveProjectMenuProps) {
  const { t } = useTranslation()
  // Compared strictly with the ids below, so the standalone entry is marked as current only when
  // this is null.
  const present = goalIdOf(project, goals)
  // The null colour is tested before the fallback: it gives a hollow ring, whereas an empty colour
  // of a goal gives the default dot.
  const places = [
    ...goals.map(({ id, title, color }) => ({ id, title, color })),
    { id: null, title: t('goals.standalone'), color: null },
  ]
  return (
    <ul className="max-h-[60dvh] overflow-y-auto">
      {places.map(({ id, title, color }) => (
        <li key={id}>
          <button
            type="button"
            disabled={id === present}
            onClick={() => onMove(id)}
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
  )
}
