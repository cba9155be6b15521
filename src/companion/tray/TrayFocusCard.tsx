/*
 * Draws the focus timer in the tray window and sends its stop and skip buttons back as background
 * actions. The card keeps no clock of its own: the hook holds the last state pushed by the main
 * window, and the seconds shown move only when a new one arrives.
 */
import { useEffect, useState } from 'react'
import { desktopBridge, type TrayFocus } from '../../platform/bridges'
import { Button } from '../../ui/Button'
import { useTranslation } from '../../ui/useTranslation'
import { sendBackgroundAction } from './sendActions'

/** The focus session that runs in the main window; null without one. */
export function useTrayFocus(): TrayFocus | null {
  const [focus, setFocus] = useState<TrayFocus | null>(null)
  // An inactive state is stored as null, so callers need just one test for whether to show the
  // card.
  useEffect(() => desktopBridge()?.onFocusState?.(state => setFocus(state.active ? state : null)), [])
  return focus
}

const phases: Partial<Record<string, { label: 'focus.work' | 'focus.shortBreak' | 'focus.longBreak'; look: string }>> =
  {
    work: { label: 'focus.work', look: 'text-accent' },
    shortBreak: { label: 'focus.shortBreak', look: 'text-green' },
    longBreak: { label: 'focus.longBreak', look: 'text-green' },
  }

/** "4:59" */
function timeLeft(seconds: number): string {
  // A negative rest is held at zero, so -3 reads "0:00". The seconds are padded: 65 reads "1:05".
  const left = Math.max(0, seconds)
  return `${Math.floor(left / 60)}:${String(left % 60).padStart(2, '0')}`
}

/** While it runs, nothing else matters. */
export function TrayFocusCard({ focus: { phase, secondsRemaining, cycleCount } }: { focus: TrayFocus }) {
  const { t } = useTranslation()
  // A phase the table does not know has no label; its raw name is then shown, in the accent
  // colour.
  const { label, look } = phases[phase] ?? { look: 'text-accent' }
  return (
    <section
      aria-label={t('focus.title')}
      className="grid grow grid-cols-1 content-center justify-items-center gap-3 p-4"
    >
      <p className={`rounded-full bg-well px-3 font-medium ${look}`}>{label ? t(label) : phase}</p>
      <p role="timer" className="text-4xl font-light tabular-nums">
        {timeLeft(secondsRemaining)}
      </p>
      {cycleCount > 0 && <p className="text-sm text-soft">{t('focus.cyclesCompleted', { count: cycleCount })}</p>}
      <div className="mt-2 flex gap-3">
        <Button onClick={() => sendBackgroundAction({ action: 'focus-stop' })}>{t('focus.stop')}</Button>
        <Button onClick={() => sendBackgroundAction({ action: 'focus-skip' })}>{t('common.skip')}</Button>
      </div>
    </section>
  )
}
