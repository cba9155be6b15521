import { BookOpen, Link, ListChecks, type LucideIcon, NotebookPen, Phone } from 'lucide-react'
import { useAppContext } from '../../core'
import { titleWikiLinks } from '../../lib/titleText'
import {
  hasNotesContent,
  notesAreLink,
  notesArePhone,
  notesLinkTarget,
  onlySubtasks,
  openNotesLink,
  type Task,
  titleOnlyWikiLink,
} from '../../tasks'
import { useLongPress } from '../../ui/useLongPress'
import { useTranslation } from '../../ui/useTranslation'

export interface CardAction {
  Icon: LucideIcon
  /** In a menu. */
  label: string
  /** Under the pointer. */
  hint: string
  /** Whether there is nothing behind it yet; left out where it only does something. */
  isPale?: boolean
  onSelect(): void
  /** For a button that does something else when it is held. */
  holding?: ReturnType<typeof useLongPress>
}

export function notesIcon(task: Task) {
  if (notesArePhone(task)) return Phone
  if (notesAreLink(task)) return Link
  if (onlySubtasks(task)) return ListChecks
  return titleOnlyWikiLink(task) ? BookOpen : NotebookPen
}

/** Opens a task's notes, and closes them again. */
export function useNotesToggle({ id }: Task) {
  const { setExpandedNotesTaskId } = useAppContext()
  return () => setExpandedNotesTaskId(open => (open === id ? null : id))
}

/** Opens the notes of a task. When they are nothing but a link it leads there, and the notes open when it is held. */
export function useNotesAction(task: Task): CardAction {
  const { t } = useTranslation()
  const toggle = useNotesToggle(task)
  const follow = () => openNotesLink(task)
  const holding = useLongPress(follow, toggle)
  const Icon = notesIcon(task)
  if (notesAreLink(task)) {
    const hint = `${notesLinkTarget(task)} ${t('task.holdToEditHint')}`
    return { Icon, label: t('task.openLink'), hint, isPale: false, onSelect: follow, holding }
  }
  const isPale = !hasNotesContent(task) && !titleWikiLinks(task.title).length
  return { Icon, label: t('task.notes'), hint: t('sched.notesSubtasks'), isPale, onSelect: toggle }
}
