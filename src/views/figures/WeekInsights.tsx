/*
 * Shows a button that asks for a summary of the reviewed week, and then the answer in its place.
 * The state of the request lives in the feature context and is watched here, so it isn't tied to
 * this component being mounted. An error leaves the button standing for another try.
 */
import { LoaderCircle, Sparkles } from 'lucide-react'
import { useFeatureContext, useWatched } from '../../core'
import { Button } from '../../ui/Button'
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'
import { useReviewLists } from './useReviewFigures'
import type { ReviewedWeek } from './weekReview'
import { weekStatistics } from './weekStatistics'

/** What a model makes of the week, once it is asked. */
export function WeekInsights({ week }: { week: ReviewedWeek }) {
  const { t } = useTranslation()
  const language = useLanguage()
  const lists = useReviewLists()
  const { weekInsights, generateWeeklyAISummary } = useFeatureContext()
  const { isAsking, answer, error } = useWatched(weekInsights)
  // The statistics are passed as a function, so drawing the section doesn't compute them, and the
  // time is read when they are built.
  const ask = () => generateWeeklyAISummary(() => weekStatistics(lists, week, new Date(), language))
  // The status region is there even while empty, so that screen readers announce text that arrives
  // later. The button gets aria-disabled instead of disabled, which lets it keep the keyboard
  // focus during a request.
  return (
    <section className="rounded-md bg-accent-well px-3 py-2" aria-busy={isAsking}>
      <h4 className="flex items-center gap-2 text-sm font-semibold text-accent">
        <Sparkles size={16} />
        {t('weeklyReview.aiInsights')}
      </h4>
      <div role="status" className="text-sm wrap-anywhere">
        {error && <p className="text-red">{error}</p>}
        {answer && <p className="whitespace-pre-line">{answer}</p>}
      </div>
      {!answer && (
        <Button
          look="text"
          aria-disabled={isAsking}
          className="-ml-2 min-h-9! px-2! text-sm pointer-coarse:min-h-touch!"
          onClick={ask}
        >
          {isAsking && <LoaderCircle size={16} className="motion-safe:animate-spin" />}
          {t(isAsking ? 'weeklyReview.analyzingWeek' : 'weeklyReview.clickForAiInsights')}
        </Button>
      )}
    </section>
  )
}
