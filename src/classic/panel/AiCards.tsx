/*
 * Supplies the AI parts of the day panel: a morning and an evening briefing, a suggestion for a
 * frame, and a button to reschedule what was left undone. Both briefings pass through one gate
 * that asks the AI settings and whether the user has dismissed them. What a press does comes from
 * the classic form's places and actions. The evening begins at 19:00 by the app's own minute, so
 * the parts that depend on it change while the panel is open.
 */
import { Sparkles } from 'lucide-react'
import type { ReactNode } from 'react'
import {
  BriefingCard,
  type BriefingFeature,
  FrameSuggestionCard,
  mayAskAi,
  useIsScheduleOffered,
  useTasksToReschedule,
} from '../../ai'
import { useAppContext, useAppPart, useFeatureContext } from '../../core'
import { Button } from '../../ui/Button'
import { useTranslation } from '../../ui/useTranslation'
import { useClassic } from '../classicForm'

// What AI has to say and to offer in the day panel. Without AI there is nothing of it.

const useIsEvening = () => useAppPart(({ thisMinute }) => thisMinute.getHours() >= 19)

/**
 * The children are the next step offered within the card; they vanish with it when AI may not be
 * asked or the briefing is dismissed. Dismissal is kept per feature, so closing the morning's
 * leaves the evening's.
 */
function Briefing({ feature, children }: { feature: BriefingFeature; children: ReactNode }) {
  const { aiConfig, briefings } = useFeatureContext()
  const { generateBriefing, dismissBriefing } = useClassic().actions
  if (!mayAskAi(aiConfig, feature) || briefings[feature].isDismissed) return null
  return (
    <BriefingCard
      feature={feature}
      onGenerate={() => generateBriefing(feature)}
      onDismiss={() => dismissBriefing(feature)}
    >
      {children}
    </BriefingCard>
  )
}

const FollowingStep = ({ onPress, children }: { onPress(): void; children: ReactNode }) => (
  <Button look="text" className="-mb-1.5 -ml-3 min-h-8! px-3! text-sm pointer-coarse:min-h-touch!" onClick={onPress}>
    {children}
  </Button>
)

export function MorningBriefing() {
  const { t } = useTranslation()
  const { places } = useClassic()
  const isScheduleOffered = useIsScheduleOffered()
  return (
    <Briefing feature="morningSummary">
      {isScheduleOffered && <FollowingStep onPress={places.openSmartSchedule}>{t('ai.scheduleInbox')}</FollowingStep>}
    </Briefing>
  )
}

/**
 * Evening is a component of its own, so its hooks run only from 19:00 on; before that, false
 * renders nothing.
 */
export const EveningReflection = () => useIsEvening() && <Evening />

function Evening() {
  const { t } = useTranslation()
  const { today } = useAppContext()
  const { places } = useClassic()
  // Leaves out earlier days, so the number on the button is today's alone, though the place it
  // opens is the same as for the reschedule button.
  const ofToday = useTasksToReschedule().filter(task => task.date === today)
  return (
    <Briefing feature="eveningReflection">
      {ofToday.length > 0 && (
        <FollowingStep onPress={places.openReschedule}>
          {t('shortcuts.rescheduleTasks')} ({ofToday.length}) →
        </FollowingStep>
      )}
    </Briefing>
  )
}

export const FrameSuggestion = () => <FrameSuggestionCard onStartTask={useClassic().actions.scheduleTaskAtNextSlot} />

/** For what earlier days have left undone; in the evening, for today's, too. */
export function RescheduleButton() {
  const { t } = useTranslation()
  const { today } = useAppContext()
  const { places } = useClassic()
  const isEvening = useIsEvening()
  // At 10:00 a task of yesterday brings the button up and one of today doesn't; from 19:00 either
  // does. The hooks, this one included, run before the return, which keeps their order the same on
  // each render.
  if (!useTasksToReschedule().some(task => isEvening || task.date !== today)) return null
  return (
    <Button onClick={places.openReschedule}>
      <Sparkles size={16} className="text-accent" />
      {t('shortcuts.rescheduleTasks')}
    </Button>
  )
}
