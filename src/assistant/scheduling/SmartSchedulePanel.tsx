/*
 * Shows where a scheduling feature stands: AI switched off, no enabled frame, nothing to schedule,
 * a proposal to choose from, or the button that asks for one. PanelState tests these in that order
 * and returns at the first that fits. The question with its answer, error and progress comes from
 * the feature context, so it isn't state of the panel itself. The wording is looked up by the same
 * feature key as the question.
 */
import { CalendarCheck2, type LucideIcon, Settings, Sparkles } from 'lucide-react'
import type { ReactNode } from 'react'
import { useAppContext, useFeatureContext } from '../../core'
import { Button } from '../../ui/Button'
import { useKeptFocus } from '../../ui/useKeptFocus'
import { useTranslation } from '../../ui/useTranslation'
import { counted } from '../prompts/lines'
import { mayAskAi } from '../useAiConfig'
import { ProposedTimes } from './ProposedTimes'
import { type SchedulingFeature, tasksToSchedule } from './schedulableTasks'

/**
 * The keys have to match SchedulingFeature, since PanelState looks up texts[feature]. "as const"
 * makes each "nothing" a pair, which lets nothing[0] serve as title and nothing[1] as text without
 * a check for undefined.
 */
const texts = {
  smartScheduling: {
    off: 'Enable AI features and Smart Scheduling in Settings to use this feature.',
    noFrame: 'Create and enable at least one GTD Frame before running Smart Schedule.',
    nothing: ['Inbox Empty', 'Add tasks to your inbox first, then Smart Schedule will place them in your frames.'],
    title: 'Smart Schedule',
    offer: (count: number) =>
      `AI will place your ${counted(count, 'inbox task')} into available frame slots for the next 3 days.`,
    run: 'Run Smart Schedule',
    running: 'Scheduling...',
  },
  aiReschedule: {
    off: 'Enable AI features and rescheduling in Settings to use this feature.',
    noFrame: 'Create and enable at least one GTD Frame before rescheduling.',
    nothing: ['All Caught Up!', 'No incomplete tasks from today — nothing to reschedule.'],
    title: 'Reschedule Tasks',
    offer: (count: number) => `AI will find slots for your ${counted(count, 'incomplete task')} in the next 3 days.`,
    run: 'Reschedule Tasks',
    running: 'Rescheduling...',
  },
} as const

interface SmartSchedulePanelProps {
  feature: SchedulingFeature
  /** Once the proposal is taken. */
  onApplied(): void
  /**
   * May be left out where there is nothing to close; the panel's own cancel runs in either case.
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
  const { aiConfig, isVisibleForUser, goalsProjectsEnabled, schedules } = useFeatureContext()
  // Each feature has its own entry, so an answer about inbox tasks doesn't turn up in the panel
  // for rescheduling.
  const { question, run, cancel } = schedules[feature]
  const { off, noFrame, nothing, title, offer, run: runLabel, running } = texts[feature]

  if (!mayAskAi(aiConfig, feature)) return <State Icon={Settings} title={t('app.aiScheduling')} text={off} />
  if (!hasEnabledFrame) return <State Icon={Sparkles} title={t('frames.noActiveFrames')} text={noFrame} />
  // Worked out at each render from the current tasks, so the number in the offer follows them:
  // with three candidates, offer(3) speaks of three tasks.
  const candidates = tasksToSchedule(feature, {
    tasks,
    unscheduledTasks,
    today,
    isVisibleForUser,
    goalsProjectsEnabled,
  })
  if (candidates.length === 0) return <State Icon={CalendarCheck2} title={nothing[0]} text={nothing[1]} />
  // Tested after the candidates: an answer that is already there isn't shown once no task is left
  // to place.
  if (question.answer) {
    return (
      <ProposedTimes
        feature={feature}
        proposal={question.answer}
        onApplied={onApplied}
        onCancel={() => {
          // The question is cancelled first, then the owner is told, who may take the panel away.
          cancel()
          onCancel?.()
        }}
      />
    )
  }
  // Stands for three moments: before asking, while asking, and after a failure. The error appears
  // above the same button, which then serves to ask again.
  return (
    <State Icon={Sparkles} title={title} text={offer(candidates.length)}>
      {question.error && (
        <p role="alert" className="rounded-md bg-red/10 px-3 py-2 text-sm text-red wrap-anywhere">
          {question.error}
        </p>
      )}
      {/* Not `disabled`: that would take the focus away from whoever waits. */}
      <Button
        look="primary"
        aria-disabled={question.isAsking}
        className="aria-disabled:bg-well aria-disabled:text-soft"
        onClick={run}
      >
        <Sparkles size={18} className={question.isAsking ? 'motion-safe:animate-pulse' : ''} />
        {question.isAsking ? running : runLabel}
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

const State = ({ Icon, title, text, children }: StateProps) => (
  <div className="grid justify-items-center gap-3 py-8 text-center">
    <Icon size={40} strokeWidth={1.5} className="text-soft" />
    <h3 className="text-lg font-semibold">{title}</h3>
    <p className="max-w-sm text-soft">{text}</p>
    {children}
  </div>
)
