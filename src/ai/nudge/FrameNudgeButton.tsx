/*
 * Offers a button that asks for a suggestion, and renders nothing unless asking is allowed, the
 * frame has room and at least one candidate fits into it.
 */
import { Sparkles } from 'lucide-react'
import { useAppContext, useFeatureContext } from '../../core'
import { useTranslation } from '../../ui/useTranslation'
import { mayAskAi } from '../useAiConfig'
import { fitsWindow, nudgeCandidates, nudgeWindow } from './nudgeRules'

/** Asks what to do with the free time ahead, also for a frame whose suggestion was dismissed. */
export function FrameNudgeButton() {
  const { t } = useTranslation()
  const app = useAppContext()
  const { aiConfig, isVisibleForUser, generateFrameNudge } = useFeatureContext()
  const { unscheduledTasks, getTasksForDate, today, thisMinute, setFrameNudgeDismissedKey } = app
  // Being forbidden to ask counts as having no room, so one check below covers both.
  const window = mayAskAi(aiConfig, 'frameNudge') ? nudgeWindow(app) : 0
  const lists = { unscheduledTasks, isVisibleForUser, getTasksForDate, today, thisMinute }
  if (!window || !nudgeCandidates(lists).some(({ task }) => fitsWindow(task, window))) return null
  return (
    <button
      type="button"
      onClick={() => {
        // Replaces the dismissed key, since the suggestion card hides itself while that key equals
        // the key of the running frame.
        setFrameNudgeDismissedKey('')
        generateFrameNudge()
      }}
      className="ml-2 inline-flex min-h-6 items-center gap-1 rounded-full bg-accent-well px-2 align-middle text-accent not-italic hover:text-accent-strong pointer-coarse:min-h-touch pointer-coarse:px-4"
    >
      <Sparkles size={12} />
      {t('common.ai')}
    </button>
  )
}
