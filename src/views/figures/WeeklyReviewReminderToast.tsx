/*
 * Shows a small card with two ways to answer: open the weekly review or dismiss the reminder. Both
 * actions come from the feature context, and the card keeps no state of its own. It doesn't hide
 * itself after a press, so whoever renders it has to take it away.
 */
import { CalendarCheck, X } from 'lucide-react'
import { useFeatureContext } from '../../core'
import { Button } from '../../ui/Button'
import { IconButton } from '../../ui/IconButton'
import { useTranslation } from '../../ui/useTranslation'

/** Offers the review of the week, until somebody answers or the day is over. */
export function WeeklyReviewReminderToast() {
  const { t } = useTranslation()
  const { openWeeklyReview, dismissWeeklyReview } = useFeatureContext()
  // The section takes its accessible name from the heading through the id, so the two have to
  // change together.
  return (
    <section
      aria-labelledby="weekly-review-card"
      className="w-64 animate-appear rounded-lg border bg-surface p-1 shadow-float"
    >
      <div className="flex items-center gap-2 pl-3">
        <CalendarCheck size={18} className="shrink-0 text-accent" />
        <h2 id="weekly-review-card" className="grow font-semibold">
          {t('weeklyReview.title')}
        </h2>
        <IconButton label={t('common.dismiss')} onClick={dismissWeeklyReview}>
          <X size={18} />
        </IconButton>
      </div>
      <p className="px-3 text-sm text-soft">{t('reminders.weeklyReview')}</p>
      <Button look="primary" className="m-3 w-[calc(100%-1.5rem)]" onClick={openWeeklyReview}>
        {t('weeklyReview.openReview')}
      </Button>
    </section>
  )
}
