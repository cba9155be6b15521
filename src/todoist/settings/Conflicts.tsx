import type { ParseKeys } from 'i18next'
import { useFeatureContext } from '../../core'
import { displayTitle } from '../../lib/titleText'
import { priorityAt, type Task } from '../../tasks'
import { Button } from '../../ui/Button'
import { useTranslation } from '../../ui/useTranslation'
import type { TodoistTaskFields } from '../todoistTypes'
import { useTodoist } from './useTodoist'

/**
 * The order here is the order on the page.
 */
const fields: [keyof TodoistTaskFields, ParseKeys][] = [
  ['title', 'task.title'],
  ['notes', 'task.notes'],
  ['priority', 'task.priority'],
  ['deadline', 'task.deadline'],
  ['completed', 'common.completed'],
]

function Conflict({ task }: { task: Task }) {
  const { t } = useTranslation()
  const { status, resolveConflict } = useTodoist()
  const asked: Partial<TodoistTaskFields> = task.todoist?.conflicts ?? {}
  // The type picks the wording: a number can only be the priority, a boolean only the completion.
  // False has to be caught before the last line, which would make it '-' like null or an empty
  // text.
  const shown = (value: unknown) => {
    if (typeof value === 'number') return t(priorityAt(value).label)
    if (typeof value === 'boolean') return t(value ? 'intentLog.eventCompleted' : 'todoist.notDone')
    return value ? String(value) : '-'
  }
  // Goes to the buttons as aria-disabled, since a truly disabled button would lose the focus when
  // a run begins.
  const isSyncing = status === 'syncing'
  return (
    <li className="grid grid-cols-1 gap-2">
      <p className="font-medium wrap-anywhere">{displayTitle(task.title)}</p>
      {fields
        .filter(([name]) => name in asked)
        .map(([name, label]) => (
          <p key={name} className="text-sm whitespace-pre-line wrap-anywhere">
            {t(label)}
            {t('common.colon')}
            {shown(task[name])} → {shown(asked[name])}
          </p>
        ))}
      <div className="flex flex-wrap gap-2">
        <Button aria-disabled={isSyncing} onClick={() => resolveConflict(task.id, true)}>
          {t('todoist.remote')}
        </Button>
        <Button aria-disabled={isSyncing} onClick={() => resolveConflict(task.id, false)}>
          {t('todoist.local')}
        </Button>
      </div>
    </li>
  )
}

/** Tasks that were changed differently here and in Todoist. */
export function Conflicts() {
  const { t } = useTranslation()
  const { isVisibleForUser } = useFeatureContext()
  const conflicts = useTodoist().conflicts.filter(isVisibleForUser)
  // Without a visible conflict even the heading is left out.
  if (conflicts.length === 0) return null
  return (
    <div className="grid grid-cols-1 gap-3 rounded-md bg-well p-4">
      <p>{t('todoist.conflicts')}</p>
      <ul className="grid grid-cols-1 gap-4">
        {conflicts.map(task => (
          <Conflict key={task.id} task={task} />
        ))}
      </ul>
    </div>
  )
}
