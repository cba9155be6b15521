import { ArrowRightToLine, EllipsisVertical, Inbox, NotebookPen, Pencil, Star, Trash2 } from 'lucide-react'
import type { ReactNode } from 'react'
import { useAppContext } from '../../core'
import { postponeText, useKeyTaskMark } from '../../editing'
import { dayAtNoon } from '../../lib/civilDate'
import { hasNotesContent, type Task } from '../../tasks'
import { Menu } from '../../ui/Menu'
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'
import { CardButton } from './CardButton'
import { CardIcon } from './CardIcon'
import { useFingers } from './useFingers'
import { type CardAction, useNotesAction, useNotesToggle } from './useNotesAction'

/** What can be done with an own task, right on its card. */
function useCardActions(task: Task): CardAction[] {
  const { t } = useTranslation()
  const isTouched = useFingers()
  const language = useLanguage()
  const { postponeTask, moveToInbox, openMobileEditTask, moveToRecycleBin, today } = useAppContext()
  const postpone = {
    Icon: ArrowRightToLine,
    label: t('common.postpone'),
    hint: postponeText(task.date, dayAtNoon(today), t, language),
    onSelect: () => postponeTask(task.id),
  }
  const toInbox = {
    Icon: Inbox,
    label: t('common.toInbox'),
    hint: t('task.moveToInbox'),
    onSelect: () => moveToInbox(task.id),
  }
  const edit = {
    Icon: Pencil,
    label: t('common.edit'),
    hint: t('common.edit'),
    onSelect: () => openMobileEditTask(task),
  }
  /** The question follows which days of the series are meant. */
  const remove = {
    Icon: Trash2,
    label: t('common.delete'),
    hint: t('common.delete'),
    onSelect: () => moveToRecycleBin(task.id),
  }
  return [
    useNotesAction(task),
    // A daily task is there tomorrow anyway.
    ...(task.recurrenceType === 'daily' ? [] : [postpone]),
    // A finger swipes for these.
    ...(isTouched ? [] : [edit, task.isRecurring ? remove : toInbox]),
  ]
}

export function CardActions({ task }: { task: Task }) {
  const actions = useCardActions(task)
  return (
    <CardButtons hasNotes={actions[0]?.isPale === false}>
      {actions.map(action => (
        <CardActionButton key={action.label} {...action} />
      ))}
    </CardButtons>
  )
}

interface CardButtonsProps {
  /** The first button is that of the notes, and leads to some. */
  hasNotes: boolean
  children: ReactNode
}

/**
 * The buttons of a card side by side, after its title. Under a finger they share all the room between them; those that a
 * mouse doesn't see yet leave theirs to the title.
 */
export const CardButtons = ({ hasNotes, children }: CardButtonsProps) => (
  <span
    data-has-notes={hasNotes || undefined}
    className="card-buttons flex shrink-0 peer-has-[input]/title:hidden pointer-coarse:[&_button]:after:-inset-x-3"
  >
    <span className="flex shrink-0 gap-1 pointer-coarse:gap-6">{children}</span>
  </span>
)

export const CardActionButton = ({ Icon, hint, isPale, onSelect, holding }: Omit<CardAction, 'label'>) => (
  <CardButton label={hint} {...(holding ?? { onClick: onSelect })}>
    <CardIcon Icon={Icon} isPale={isPale} isQuiet={isPale !== false} />
  </CardButton>
)

/** For what a calendar brings: its notes open even when they are nothing but a link. */
export function ViewNotesButton({ task, hint }: { task: Task; hint?: string }) {
  const { t } = useTranslation()
  const toggle = useNotesToggle(task)
  return (
    <CardActionButton
      Icon={NotebookPen}
      hint={hint ?? t('sched.viewNotesSubtasks')}
      isPale={!hasNotesContent(task)}
      onSelect={toggle}
    />
  )
}

/** The same for a card without room for buttons. */
export function CardMenu({ task }: { task: Task }) {
  const { t } = useTranslation()
  const isTouched = useFingers()
  const actions = useCardActions(task)
  const mark = useKeyTaskMark(task)
  // A finger finds no star on such a card until one is set, and this menu's button may lie over that.
  // All-day cards never have one.
  const hasStar = isTouched && !task.isAllDay && mark?.canChange
  const star = hasStar ? [{ Icon: Star, label: mark.label, onSelect: mark.toggle }] : []
  return (
    // On a card, the menu's button is smaller than elsewhere, and white as its text. Its list is not.
    <span className="shrink-0 leading-none [&_[role=menu]]:text-base [&_[role=menu]]:text-ink [&>div>button]:size-5 [&>div>button]:rounded-sm [&>div>button]:-outline-offset-2 [&>div>button]:outline-current [&>div>button]:text-current [&>div>button:hover]:bg-white/25 pointer-coarse:[&>div>button]:relative pointer-coarse:[&>div>button]:after:absolute pointer-coarse:[&>div>button]:after:-inset-3">
      <Menu
        label={t('common.showActions')}
        icon={<CardIcon Icon={EllipsisVertical} isQuiet />}
        items={[...actions, ...star].map(({ Icon, label, onSelect }) => ({
          label,
          icon: <Icon size={18} />,
          onSelect,
        }))}
      />
    </span>
  )
}
