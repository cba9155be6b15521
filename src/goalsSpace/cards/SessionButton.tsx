/*
 * Wraps the mark of the project's next session in a button that starts that session, and draws
 * nothing if there is none.
 */
import { useAppPart, useFeatureContext } from '../../core'
import type { Project } from '../../goals'
import { nextHyperZelvoSession } from '../../routines'
import { useTranslation } from '../../ui/useTranslation'
import { SessionMark } from './SessionMark'

/** Begins the project's next focus session, whenever that would be. */
export function SessionButton({ project }: { project: Project }) {
  const { t } = useTranslation()
  const { enterHyperZelvoMode, isVisibleForUser } = useFeatureContext()
  // A project that is over skips the search and gets no button.
  const isOver = project.status === 'completed' || project.archived
  // Picks the date string and not the session object, so that an unchanged result compares as
  // equal from one minute to the next.
  const date = useAppPart(({ thisMinute }) =>
    isOver ? null : nextHyperZelvoSession(project, thisMinute, isVisibleForUser)?.date,
  )
  // The session is entered under the date that was found, which may be a later day than today.
  return (
    date && (
      <button
        type="button"
        title={t('focus.startSession')}
        onClick={() => enterHyperZelvoMode(project.id, date)}
        className="relative grid rounded-full after:absolute after:-inset-1 hover:opacity-80 pointer-coarse:after:-inset-3"
      >
        <SessionMark project={project} />
      </button>
    )
  )
}
