/*
 * Shows whether a goal or project is linked with an Obsidian note, as a badge that opens it or as
 * a bare mark. Both components read the link with noteLinkOf and draw nothing when there is none.
 */
import { BookOpen, TriangleAlert } from 'lucide-react'
import { useSyncContext } from '../../core'
import type { Goal, Project } from '../../goals'
import { noteLinkOf } from '../../obsidian'
import { IconButton } from '../../ui/IconButton'
import { useTranslation } from '../../ui/useTranslation'

interface NoteBadgeProps {
  /**
   * Chooses only the wording of the label; the link is read from the plan in the same way for
   * both.
   */
  kind: 'goal' | 'project'
  plan: Goal | Project
  className?: string
}

/** Opens the note of a goal or project, or tells that it is gone. */
export function NoteBadge({ kind, plan, className }: NoteBadgeProps) {
  const { t } = useTranslation()
  const { openInObsidian } = useSyncContext()
  const link = noteLinkOf(plan)
  if (!link) return null
  const { name } = link
  // A missing note cannot be opened, so a warning sign stands here in place of the button.
  if (link.missing) {
    return (
      <span title={t('noteLink.noteMissingNamed', { name })} className={className}>
        <TriangleAlert size={16} aria-label={t('noteLink.noteMissing')} />
      </span>
    )
  }
  return (
    <IconButton
      label={t(kind === 'goal' ? 'noteLink.openGoalNote' : 'noteLink.openProjectNote')}
      title={t('noteLink.openNamed', { name })}
      className={className}
      onClick={() => openInObsidian(name)}
    >
      <BookOpen size={16} />
    </IconButton>
  )
}

/** In a row that is a button itself. */
export function NoteMark({ plan }: { plan: Goal | Project }) {
  const link = noteLinkOf(plan)
  if (!link) return null
  // Not clickable in either case, as a button must not be nested in another button.
  const Icon = link.missing ? TriangleAlert : BookOpen
  return (
    <span title={link.name} className={`shrink-0 ${link.missing ? 'text-gold' : 'text-soft'}`}>
      <Icon size={14} />
    </span>
  )
}
