import { LocateFixed } from 'lucide-react'
import { useTranslation } from 'react-i18next'

/** Brings a timeline back to now. */
export function RefocusTimelineButton({ onRefocus, isMobile }: { onRefocus(): void; isMobile: boolean }) {
  const { t } = useTranslation()
  // On phones above the tab bar; on narrow screens clear of the side panel and of the day's figures.
  const place = isMobile
    ? 'bottom-[calc(5rem+env(safe-area-inset-bottom))]'
    : 'bottom-6 max-xl:bottom-24 max-xl:ml-42.5'
  return (
    <button
      type="button"
      onClick={onRefocus}
      className={`fixed left-1/2 z-floating inline-flex min-h-touch -translate-x-1/2 animate-appear items-center gap-2 rounded-full bg-accent px-4 font-medium text-on-accent shadow-float transition-colors hover:bg-accent-strong ${place}`}
    >
      <LocateFixed size={18} />
      {t('app.refocusTimeline')}
    </button>
  )
}
