/*
 * Shows one of three pages over the whole screen, chosen by focusPage from the feature context:
 * settings, the running timer, or the figures at the end. The pages take their data and actions
 * from that same context, so nothing is handed down to them here. On the timer page Escape and
 * back are ignored, which leaves the close button as the way out there. The clock's moment is read
 * in small parts, so that a tick need not redraw the page.
 */
import { Trophy } from 'lucide-react'
import { useFeatureContext, useWatchedPart } from '../../core'
import { Button } from '../../ui/Button'
import { FigureList, FigureRow } from '../../ui/FigureList'
import { useTranslation } from '../../ui/useTranslation'
import { FocusSettings } from './FocusSettings'
import { FocusTaskCard } from './FocusTaskCard'
import { FullScreenPage } from './FullScreenPage'
import { PhaseClockFace } from './PhaseClockFace'
import { cycleInRound } from './phaseTimer'

/** Focus mode from its settings to what came of it. */
export function FocusModeOverlay() {
  const { t } = useTranslation()
  const { focusPage, exitFocusMode } = useFeatureContext()
  // No page means that focus mode is off. Closing calls exitFocusMode with true from the settings
  // and the timer, and with false from the figures.
  if (!focusPage) return null
  return (
    <FullScreenPage
      label={t('focus.title')}
      page={focusPage}
      ignoresEscape={focusPage === 'timer'}
      ignoresBack={focusPage === 'timer'}
      onClose={() => exitFocusMode(focusPage !== 'stats')}
    >
      {focusPage === 'settings' && <FocusSettings />}
      {focusPage === 'timer' && <RunningSession />}
      {focusPage === 'stats' && <SessionStats />}
    </FullScreenPage>
  )
}

/**
 * The keys are the values of timer.phase. Class names are written out whole because Tailwind finds
 * them by reading the source, and the "!" lets a fill win over a button's own background. As const
 * keeps the labels literal for t().
 */
const phaseLooks = {
  work: { label: 'focus.work', text: 'text-accent', fill: 'bg-accent!' },
  shortBreak: { label: 'focus.shortBreak', text: 'text-green', fill: 'bg-green!' },
  longBreak: { label: 'focus.longBreak', text: 'text-purple', fill: 'bg-purple!' },
} as const

function RunningSession() {
  const { t } = useTranslation()
  const { focusClock, focusBlockTasks, skipFocusPhase, focusStartedAt } = useFeatureContext()
  const { timer } = focusClock
  // The page can be "timer" while the clock has none; then nothing is drawn inside the frame.
  if (!timer) return null
  // What remains after the label is the tone, text and fill, that the clock face expects.
  const { label, ...tone } = phaseLooks[timer.phase]
  return (
    <>
      <p className="flex items-center justify-center gap-3">
        <span className={`rounded-full bg-surface px-3 py-0.5 font-medium ${tone.text}`}>{t(label)}</span>
        <span className="text-sm text-soft">{t('focus.cycleOf', { n: cycleInRound(timer) })}</span>
      </p>
      <PhaseClockFace clock={focusClock} timer={timer} tone={tone} onSkip={skipFocusPhase} />
      {focusBlockTasks.length > 0 && (
        <ul className="grid grid-cols-1 gap-3">
          {focusBlockTasks.map(task => (
            <FocusTaskCard key={task.id} task={task} />
          ))}
        </ul>
      )}
      {focusStartedAt !== null && <Elapsed startedAt={focusStartedAt} />}
    </>
  )
}

function Elapsed({ startedAt }: { startedAt: number }) {
  const { t } = useTranslation()
  const { seenAt } = useFeatureContext().focusClock
  // Watches whole minutes, not the moment itself: 150 seconds after the start gives 2, and so does
  // each moment up to 180. A moment from before the start counts as 0 instead of going negative.
  const minutes = useWatchedPart(seenAt, moment => Math.max(0, Math.floor((moment - startedAt) / 60_000)))
  return <p className="text-center text-sm text-soft">{t('focus.sessionElapsed', { minutes })}</p>
}

function SessionStats() {
  const { t } = useTranslation()
  // These figures come ready from the context. The button ends the page through dismissFocusStats,
  // not through the exitFocusMode that the frame's close button calls.
  const { focusStats, dismissFocusStats } = useFeatureContext()
  return (
    <>
      <h2 className="grid justify-items-center gap-3 text-2xl font-semibold">
        <Trophy size={44} strokeWidth={1.5} className="text-gold" />
        {t('focus.sessionComplete')}
      </h2>
      <div className="rounded-lg bg-surface p-5">
        <FigureList>
          <FigureRow label={t('focus.totalTime')}>{t('voice.minutesShort', { count: focusStats.minutes })}</FigureRow>
          <FigureRow label={t('focus.tasksCompleted')}>{focusStats.taskCount}</FigureRow>
          <FigureRow label={t('focus.pomodoroCycles')}>{focusStats.cycleCount}</FigureRow>
        </FigureList>
      </div>
      <Button look="primary" autoFocus onClick={dismissFocusStats}>
        {t('common.done')}
      </Button>
    </>
  )
}
