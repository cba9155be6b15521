import { useClockOn, useFeatureContext } from '../../core'
import { minuteOfDay, toDateKey } from '../../lib/civilDate'
import { type HyperZelvoSession, sessionConfigOf, sessionItem, sessionSpan } from '../../routines'
import { useTranslation } from '../../ui/useTranslation'

interface SessionStartProps {
  session: HyperZelvoSession
  isShort?: boolean
  /** For one that was missed. */
  lateLabel?: string
}

/** Begins a session whose time has come. It calls for that on its day, and only offers it when it was missed. */
export function SessionStart({ session, isShort, lateLabel }: SessionStartProps) {
  const { t } = useTranslation()
  const { enterHyperZelvoMode } = useFeatureContext()
  const { project, date, isOverdue } = session
  const now = useClockOn(date)
  const config = sessionConfigOf(project)
  const isDue = config && date === toDateKey(now) && sessionSpan(config, date).start <= minuteOfDay(now)
  if (!isDue && !isOverdue) return isShort && <span className="text-soft">hZ</span>
  const label = (isOverdue && lateLabel) || (isShort || !isDue ? 'hZ' : 'hyperZELVO')
  return (
    <button
      type="button"
      title={t('focus.startSession')}
      aria-label={`${label}${t('common.colon')}${project.title}`}
      // Below it, a press moves or opens things.
      onPointerDown={event => event.stopPropagation()}
      onClick={event => {
        event.stopPropagation()
        enterHyperZelvoMode(project.id, date)
      }}
      className={`relative z-1 shrink-0 rounded-full px-2 text-xs/5 font-semibold text-white after:absolute after:-inset-1 pointer-coarse:after:-inset-2.5 ${isDue ? 'motion-safe:animate-pulse' : ''}`}
      style={{ backgroundColor: `color-mix(in srgb, ${sessionItem(session).colorHex}, black 25%)` }}
    >
      {label}
    </button>
  )
}
