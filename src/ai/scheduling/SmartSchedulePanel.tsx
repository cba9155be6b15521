/*
 * Leads the user from asking a model for times to judging its answer. PanelState tests in a fixed
 * order and shows the first view that applies: AI is off, no time frame is enabled, nothing is to
 * be scheduled, an answer is there, or else the offer with its button. The question belongs to the
 * feature's shared schedule and not to this panel, so closing the panel doesn't lose it. Once
 * there is an answer, ProposedTimes takes over.
 */
import { CalendarCheck2, type LucideIcon, Settings, Sparkles } from 'lucide-react'
import type { ReactNode } from 'react'
import { useAppContext, useFeatureContext, useWatched } from '../../core'
import { Button } from '../../ui/Button'
import { useKeptFocus } from '../../ui/useKeptFocus'
import { useTranslation } from '../../ui/useTranslation'
import { mayAskAi } from '../useAiConfig'
import { ProposedTimes } from './ProposedTimes'
import { inboxToSchedule, type SchedulingFeature, tasksToSchedule } from './schedulableTasks'

interface SmartSchedulePanelProps {
  feature: SchedulingFeature
  /** Once the proposal is taken. */
  onApplied(): void
  /**
   * Called after the proposal has been forgotten. Where it is left out, cancelling just leads back
   * to the offer.
   */
  onCancel?(): void
}

/** Times that a model finds for tasks, of which the user takes what suits. */
export const SmartSchedulePanel = (props: SmartSchedulePanelProps) => (
  // The button that asks goes when the answer is there.
  <div {...useKeptFocus<HTMLDivElement>('input, button')}>
    <PanelState {...props} />
  </div>
)

function PanelState({ feature, onApplied, onCancel }: SmartSchedulePanelProps) {
  const { t } = useTranslation()
  const { tasks, unscheduledTasks, today, hasEnabledFrame } = useAppContext()
  const { aiConfig, isVisibleForUser, goalsProjectsEnabled, projects, schedules } = useFeatureContext()
  const { run, cancel, question: asked } = schedules[feature]
  // The schedule carries something to watch and not the present state itself. Watching it here
  // draws the panel again as asking, error and answer change.
  const question = useWatched(asked)
  // For aiReschedule, `${texts}.off` becomes "ai.aiReschedule.off". `as const` keeps the type
  // narrow enough for `t` to check such keys.
  const texts = `ai.${feature}` as const

  if (!mayAskAi(aiConfig, feature))
    return <State Icon={Settings} title={t('app.aiScheduling')} text={t(`${texts}.off`)} />
  if (!hasEnabledFrame) return <State Icon={Sparkles} title={t('frames.noActiveFrames')} text={t(`${texts}.noFrame`)} />
  const planner = { tasks, unscheduledTasks, today, isVisibleForUser, goalsProjectsEnabled, projects }
  const candidates = tasksToSchedule(feature, planner)
  // Comes before the test for an answer: when the last candidate is done or deleted, even a
  // waiting proposal gives way to this text.
  if (candidates.length === 0)
    return <State Icon={CalendarCheck2} title={t(`${texts}.nothingTitle`)} text={t(`${texts}.nothing`)} />
  if (question.answer) {
    return (
      <ProposedTimes
        feature={feature}
        proposal={question.answer}
        onApplied={onApplied}
        onCancel={() => {
          cancel()
          onCancel?.()
        }}
      />
    )
  }
  // The inbox is cut to its 100 most urgent tasks, so with 340 open ones the note below names 100
  // of 340. For aiReschedule both numbers are the same and the note stays away.
  const total = feature === 'smartScheduling' ? inboxToSchedule(planner).length : candidates.length
  return (
    <State Icon={Sparkles} title={t(`${texts}.title`)} text={t(`${texts}.offer`, { count: candidates.length })}>
      {total > candidates.length && (
        <p className="text-soft">{t('ai.smartScheduling.mostUrgent', { chosen: candidates.length, total })}</p>
      )}
      {question.error && (
        <p role="alert" className="rounded-md bg-red/10 px-3 py-2 text-sm text-red wrap-anywhere">
          {question.error}
        </p>
      )}
      {/* Not `disabled`: that would take the focus away from whoever waits. */}
      <Button look="primary" aria-disabled={question.isAsking} onClick={run}>
        <Sparkles size={18} className={question.isAsking ? 'motion-safe:animate-pulse' : ''} />
        {t(question.isAsking ? `${texts}.running` : `${texts}.run`)}
      </Button>
    </State>
  )
}

interface StateProps {
  Icon: LucideIcon
  title: string
  text: string
  children?: ReactNode
}

/**
 * Draws every view except the proposal, so that they look alike. Only the offer passes children:
 * its notes and its button.
 */
const State = ({ Icon, title, text, children }: StateProps) => (
  <div className="grid justify-items-center gap-3 py-8 text-center">
    <Icon size={40} strokeWidth={1.5} className="text-soft" />
    <h3 className="text-lg font-semibold">{title}</h3>
    <p className="max-w-sm text-soft">{text}</p>
    {children}
  </div>
)
