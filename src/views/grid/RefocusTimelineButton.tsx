import { LocateFixed } from 'lucide-react'
import { useTranslation } from '../../ui/useTranslation'

/** Brings a timeline back to now. */
export function RefocusTimelineButton({ onRefocus, isMobile }: { onRefocus(): void; isMobile: boolean }) {
  const { t } = useTranslation()
  // On phones above the tab bar, and with large text also above the round button; elsewhere in the middle of the calendar,
  // clear of the day's figures at its foot, and of a notice of two lines.
  const place = isMobile
    ? 'left-1/2 bottom-[calc(5rem+env(safe-area-inset-bottom))] max-zoomed-phone:bottom-[calc(8.5rem+env(safe-area-inset-bottom))]'
    : 'left-[calc(50%+170px)] bottom-30'
  return (
    <button
      type="button"
      onClick={onRefocus}
      className={`fixed z-floating inline-flex min-h-touch -translate-x-1/2 animate-appear items-center gap-2 rounded-full bg-accent px-4 font-medium whitespace-nowrap text-on-accent shadow-float transition-colors hover:bg-accent-strong ${place}`}
    >
      <LocateFixed size={18} />
      {t('app.refocusTimeline')}
    </button>
  )
}
