/*
 * Leads through one project's session on a full-screen page, with hzSession.page deciding which
 * part is shown: settings, timer, the question about leaving, or the result. The parts take clock,
 * tasks and figures from the feature context and call its actions, which move the session on. The
 * outer component sets two CSS colour variables that the parts and their headings draw with, so
 * they have to be rendered inside it.
 */
import { Trophy } from 'lucide-react'
import type { CSSProperties } from 'react'
import { useFeatureContext, useWatchedPart } from '../../core'
import type { Project } from '../../goals'
import { formatPercent } from '../../lib/localeText'
import { Button } from '../../ui/Button'
import { FigureList, FigureRow } from '../../ui/FigureList'
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'
import { FullScreenPage } from '../focus/FullScreenPage'
import { PhaseClockFace } from '../focus/PhaseClockFace'
import { sessionItem } from './dueSessions'
import { elapsedText } from './elapsedText'
import { HyperZelvoTaskRow } from './HyperZelvoTaskRow'
import { SessionHeading, sessionButton } from './SessionHeading'
import { SessionSettings } from './SessionSettings'

/** A project's session, in the project's colour, from its settings to what came of it. */
export function HyperZelvoSessionScreen() {
  const { projects, hzSession, askToLeave, exitHyperZelvoMode } = useFeatureContext()
  const project = projects.find(({ id }) => id === hzSession?.projectId)
  if (!project || !hzSession) return null
  const { page, date } = hzSession
  // Closing ends the session view at once before the start and after the end, but a running timer
  // first leads to the question. The leaving page has no entry here: closing it answers the
  // question with no.
  const close = { settings: exitHyperZelvoMode, completed: exitHyperZelvoMode, timer: () => askToLeave(true) }
  // Only the colour is used, so that a project without one gets the same default as elsewhere; the
  // two flags merely complete the argument and do not affect it.
  const { colorHex } = sessionItem({ project, date, isCompleted: false, isOverdue: false })
  return (
    <FullScreenPage
      label={project.title}
      page={page}
      ignoresEscape={page === 'timer'}
      onClose={page === 'leaving' ? () => askToLeave(false) : close[page]}
    >
      {/* Dark colours are drawn towards white: the page is dark, too. */}
      <div
        style={{ '--session': colorHex, '--phase': `color-mix(in srgb, ${colorHex}, white 40%)` } as CSSProperties}
        className="grid grid-cols-1 gap-8"
      >
        {page === 'settings' && <SessionSettings project={project} date={date} />}
        {page === 'timer' && <RunningSession project={project} />}
        {page === 'leaving' && <LeaveQuestion />}
        {page === 'completed' && <CompletedSession project={project} />}
      </div>
    </FullScreenPage>
  )
}

const tone = { text: 'text-(--phase)', fill: 'bg-(--phase)!' }
/**
 * The keys have to match the phases of the timer; "as const" keeps the translation keys as literal
 * types instead of plain strings.
 */
const phaseLabels = { work: 'focus.work', shortBreak: 'focus.breakLabel', longBreak: 'focus.longBreak' } as const

function RunningSession({ project }: { project: Project }) {
  const { t } = useTranslation()
  const { hzClock, hzTasks, skipHyperZelvoPhase, askToLeave } = useFeatureContext()
  const { timer } = hzClock
  // The timer can be absent, and everything below reads from it. The cycle count starts at 0, so
  // the label adds 1 and the first round reads as cycle 1.
  if (!timer) return null
  return (
    <>
      <SessionHeading project={project}>
        <p className="rounded-full bg-well px-3 py-0.5 text-sm text-(--phase)">
          {t(phaseLabels[timer.phase])} · {t('focus.cycleNumber', { n: timer.cycleCount + 1 })}
        </p>
      </SessionHeading>
      <PhaseClockFace clock={hzClock} timer={timer} tone={tone} onSkip={skipHyperZelvoPhase} />
      <section>
        <h3 className="mb-2 flex justify-between text-sm text-soft">
          {t('focus.tasksRemaining', { count: hzTasks.filter(task => !task.completed).length })}
          <Elapsed />
        </h3>
        {hzTasks.length === 0 && <p className="py-4 text-center text-soft">{t('focus.noProjectTasks')}</p>}
        <ul className="grid grid-cols-1 gap-2">
          {hzTasks.map(task => (
            <HyperZelvoTaskRow key={task.id} task={task} />
          ))}
        </ul>
      </section>
      <Button onClick={() => askToLeave(true)}>{t('focus.endSession')}</Button>
    </>
  )
}

/** Pauses count as well. */
function Elapsed() {
  const { t } = useTranslation()
  const { hzClock, hzSession } = useFeatureContext()
  const startedAt = hzSession?.startedAt ?? 0
  // Whole seconds since the start, never below 0 even if the clock was last seen before startedAt.
  // A moment 90,500 ms after the start gives 90, which is shown as one minute.
  const seconds = useWatchedPart(hzClock.seenAt, moment => Math.max(0, Math.floor((moment - startedAt) / 1000)))
  return seconds > 0 && <span>{t('focus.elapsedDuration', { duration: elapsedText(seconds, t) })}</span>
}

/**
 * Three ways out of the question: leave the session, complete it and see its figures, or go back
 * to the timer. The way back has the focus, so pressing Enter at once keeps the session going.
 */
function LeaveQuestion() {
  const { t } = useTranslation()
  const { askToLeave, exitHyperZelvoMode, completeHyperZelvoSession } = useFeatureContext()
  return (
    <>
      <div className="text-center">
        <h2 className="text-xl font-semibold">{t('focus.leaveHyperZelvo')}</h2>
        <p className="mt-2 text-soft">{t('focus.progressSaved')}</p>
      </div>
      <div className="grid gap-3">
        <Button onClick={exitHyperZelvoMode}>{t('focus.exitAndReturn')}</Button>
        <Button className={sessionButton} onClick={completeHyperZelvoSession}>
          {t('focus.endSession')}
        </Button>
        <Button autoFocus look="text" className="text-ink!" onClick={() => askToLeave(false)}>
          {t('focus.cancelKeepGoing')}
        </Button>
      </div>
    </>
  )
}

function CompletedSession({ project }: { project: Project }) {
  const { t } = useTranslation()
  const language = useLanguage()
  const { hzSession, exitHyperZelvoMode } = useFeatureContext()
  // The figures are null until the session has been completed, and there is nothing to show
  // without them.
  if (!hzSession?.figures) return null
  const { tasksCompleted, tasksTotal, elapsedSeconds, cycleCount } = hzSession.figures
  // Time, cycles and rate are passed on as false instead of 0 when there is nothing to tell. The
  // rate also needs at least one task, because 0 / 0 would be NaN; 3 of 4 tasks give 75.
  return (
    <>
      <SessionHeading project={project}>
        <p className="flex items-center gap-2 text-(--phase)">
          <Trophy size={18} />
          hyperZELVO · {t('focus.sessionComplete')}
        </p>
      </SessionHeading>
      <div className="rounded-lg bg-surface p-5">
        <FigureList>
          <FigureRow label={t('focus.tasksCompleted')}>
            {tasksCompleted} / {tasksTotal}
          </FigureRow>
          <FigureRow label={t('focus.sessionTime')}>{elapsedSeconds > 0 && elapsedText(elapsedSeconds, t)}</FigureRow>
          <FigureRow label={t('focus.pomodoroCycles')}>{cycleCount > 0 && cycleCount}</FigureRow>
          <FigureRow label={t('app.completionRate')}>
            {elapsedSeconds > 0 && tasksTotal > 0 && formatPercent((tasksCompleted / tasksTotal) * 100, language)}
          </FigureRow>
        </FigureList>
      </div>
      <Button autoFocus className={sessionButton} onClick={exitHyperZelvoMode}>
        {t('common.done')}
      </Button>
    </>
  )
}
