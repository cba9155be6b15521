/*
 * Shows the model's suggestion for the running frame, together with its waiting and error states.
 * The answer holds just an id and a reason; the task itself is looked up anew among the present
 * candidates on each render. The card disappears when the frame has no more room, when it was
 * dismissed, or when there is neither a task, a request nor an error to show.
 */
import { CalendarClock } from 'lucide-react'
import { useAppContext, useFeatureContext, useWatched } from '../../core'
import { plainTitle } from '../../lib/titleText'
import { hasId, type TaskId } from '../../tasks'
import { useTranslation } from '../../ui/useTranslation'
import { AiCard, AwaitedText } from '../AiCard'
import { mayAskAi } from '../useAiConfig'
import { nudgeCandidates, nudgeWindow } from './nudgeRules'

/** The one task that a model would do now, in what is left of the running time frame. A press plans it. */
export function FrameSuggestionCard({ onStartTask }: { onStartTask(id: TaskId): void }) {
  const { t } = useTranslation()
  const app = useAppContext()
  const { aiConfig, frameNudge, generateFrameNudge, isVisibleForUser } = useFeatureContext()
  const { activeFrameForNudge: frame, activeFrameNudgeKey, frameNudgeDismissedKey, setFrameNudgeDismissedKey } = app
  const { isAsking, error, answer } = useWatched(frameNudge)
  if (!frame || !mayAskAi(aiConfig, 'frameNudge') || !nudgeWindow(app)) return null
  // The dismissal holds for one frame: the next frame has another key, and its card can appear.
  if (frameNudgeDismissedKey === activeFrameNudgeKey) return null
  // What is done, moved or deleted meanwhile is no candidate any more.
  const { unscheduledTasks, getTasksForDate, today, thisMinute } = app
  // These must be the lists that the request was made from, or a task that was offered to the
  // model might not be found here.
  const lists = { unscheduledTasks, isVisibleForUser, getTasksForDate, today, thisMinute }
  // An answer is kept with the key of its frame. If the next frame has begun meanwhile, the keys
  // differ and the old suggestion is not shown.
  const suggested =
    answer?.key === activeFrameNudgeKey
      ? nudgeCandidates(lists).find(({ task }) => hasId(answer.taskId)(task))?.task
      : undefined
  // While a request runs or after it failed the card stays without a task, so that the waiting
  // text or the error can be read.
  if (!suggested && !isAsking && !error) return null
  return (
    <section aria-label={frame.label}>
      <AiCard
        title={frame.label}
        detail={t('dial.timeLeft', { left: t('voice.minutesShort', { count: frame.minutesRemaining }) })}
        isAsking={isAsking}
        refreshLabel={t('common.refresh')}
        onRefresh={generateFrameNudge}
        dismissLabel={t('common.dismiss')}
        onDismiss={() => setFrameNudgeDismissedKey(activeFrameNudgeKey)}
      >
        {error && <p className="text-red">{error}</p>}
        <AwaitedText isAsking={isAsking} waitingLabel={t('frames.findingBestTask')} usualLength={3}>
          {suggested && (
            <button
              type="button"
              title={t('bucket.scheduleNextSlot')}
              onClick={() => onStartTask(suggested.id)}
              className="flex min-h-touch w-full items-center gap-3 rounded-md border bg-surface px-3 py-2 text-left hover:bg-well"
            >
              <span className="min-w-0 grow wrap-anywhere">
                <span className="block font-medium">{plainTitle(suggested.title)}</span>
                {answer?.reason && <span className="block text-xs/5 text-soft">{answer.reason}</span>}
              </span>
              <CalendarClock size={18} className="shrink-0 text-accent" />
            </button>
          )}
        </AwaitedText>
      </AiCard>
    </section>
  )
}
