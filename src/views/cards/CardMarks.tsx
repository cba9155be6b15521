/*
 * Puts a row of small marks before a card's title, each shown only if its own field of the task
 * calls for it. The repeat mark is a button that opens the recurrence editor through the app
 * context; the others only inform, by icon and label. Assignees appear only while the multi-user
 * feature is on.
 */
import { BookMarked, FileText, Repeat, Repeat2 } from 'lucide-react'
import type { ReactNode } from 'react'
import { useAppContext, useFeatureContext } from '../../core'
import { LastZelvoIcon } from '../../editing'
import { AssigneeChips } from '../../household'
import { lastZelvoId } from '../../intents'
import type { Task } from '../../tasks'
import { useTranslation } from '../../ui/useTranslation'
import { CardButton } from './CardButton'
import { CardIcon } from './CardIcon'

interface CardMarksProps {
  task: Task
  showsSource?: boolean
  showsNote?: boolean
}

/**
 * Anything but a string becomes empty, so the path can be cut and the recurrence tested without a
 * check for missing values.
 */
const textOf = (value: unknown) => (typeof value === 'string' ? value : '')

/** Where a task comes from and whose it is. */
export function CardMarks({ task, showsSource, showsNote }: CardMarksProps) {
  const { t } = useTranslation()
  const { setEditingRecurrenceTaskId } = useAppContext()
  const { multiUserEnabled, users } = useFeatureContext()
  // Only an ending is removed: 'Plans/Trip.md' becomes 'Plans/Trip', and 'a.md.txt' stays. An
  // empty result hides the note mark.
  const notePath = textOf(task.obsidianNotePath).replace(/\.md$/, '')
  return (
    <>
      {task.isRecurring === true && (
        <CardButton
          label={t('modal.editRecurrenceTitle')}
          onClick={() => setEditingRecurrenceTaskId(task.id)}
          className="size-3.5!"
        >
          <CardIcon Icon={Repeat} className="size-3" />
        </CardButton>
      )}
      {showsSource && task.importSource === 'obsidian' && (
        <Mark label={t('task.fromObsidian')}>
          <BookMarked size={12} />
        </Mark>
      )}
      {textOf(task.obsidianRecurrence) && (
        <Mark label={t('task.obsidianRecurrenceManaged')}>
          <Repeat2 size={12} />
        </Mark>
      )}
      {task.source_app === lastZelvoId && <LastZelvoIcon title={t('task.addedByLastZelvo')} />}
      {showsNote && notePath && (
        <Mark label={t('task.obsidianNoteSource', { note: notePath })}>
          <FileText size={12} />
        </Mark>
      )}
      {multiUserEnabled && <AssigneeChips users={users} assignedUserSyncIds={task.assignedUserSyncIds} />}
    </>
  )
}

/**
 * The role and label give the icon a name for screen readers, and the title shows the same words
 * under the pointer.
 */
const Mark = ({ label, children }: { label: string; children: ReactNode }) => (
  <span role="img" aria-label={label} title={label} className="shrink-0">
    {children}
  </span>
)
