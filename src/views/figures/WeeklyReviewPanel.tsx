/*
 * Opens the weekly review as a sheet with two pages and lets the user turn between them. The panel
 * first renders nothing and brings in the sheet with a deferred render, so opening it doesn't wait
 * for the figures. The sheet holds the page index; phones and tablets get a bottom sheet with
 * dots, wider screens a corner sheet with arrows. Closing goes through the feature context, which
 * decides whether the panel is shown.
 */
import { CalendarCheck, ChevronLeft, ChevronRight } from 'lucide-react'
import { useDeferredValue, useState } from 'react'
import { useAppContext, useFeatureContext } from '../../core'
import { BottomSheet } from '../../ui/BottomSheet'
import { CornerSheet } from '../../ui/CornerSheet'
import { useEscape } from '../../ui/escapeStack'
import { IconButton } from '../../ui/IconButton'
import { useTranslation } from '../../ui/useTranslation'
import { WeekAheadPage } from './WeekAheadPage'
import { WeekReviewPage } from './WeekReviewPage'

/**
 * The order here is the order of turning, and the first entry is the page that opens. The names
 * are translation keys, kept as literal types by the const assertion.
 */
const pages = [
  { name: 'weeklyReview.past7Days', Page: WeekReviewPage },
  { name: 'weeklyReview.next7Days', Page: WeekAheadPage },
] as const

/** The last seven days, and on a second page the next ones. It is counted and drawn between frames. */
export function WeeklyReviewPanel() {
  const { setShowWeeklyReview } = useFeatureContext()
  // The first render gets false, then React renders again in the background with true.
  const isDrawn = useDeferredValue(true, false)
  // Until the sheet is there to handle closing, Escape is taken care of here, so an opening that
  // takes long can still be called off.
  useEscape(!isDrawn, () => setShowWeeklyReview(false))
  return isDrawn && <ReviewSheet />
}

function ReviewSheet() {
  const { t } = useTranslation()
  const { isMobile, isTablet } = useAppContext()
  const { setShowWeeklyReview, forgetWeekInsights } = useFeatureContext()
  const [index, setIndex] = useState(0)
  // Holds the index within the pages: on the last one, index 1, a further step gives min(1, 2) =
  // 1. Swipes and arrow keys can therefore call it at either end without a check.
  const turn = (step: number) => setIndex(index => Math.min(pages.length - 1, Math.max(0, index + step)))
  // The cast drops the undefined of an indexed lookup; it holds because the index starts at 0,
  // turn keeps it in range and the dots set only indexes of existing pages.
  const { name, Page } = pages[index] as (typeof pages)[number]
  // Title and closing are the same for both kinds of sheet, so they are spread into whichever is
  // drawn.
  const sheet = {
    title: t('weeklyReview.title'),
    closeLabel: t('weeklyReview.close'),
    onClose: () => setShowWeeklyReview(false),
    // After Escape or Back, what AI has said is still there.
    onPutAway: forgetWeekInsights,
  }
  const page = <Page key={index} />

  if (isMobile || isTablet) {
    return (
      <BottomSheet historyKey="weeklyReview" isCard onPage={turn} {...sheet}>
        {page}
        <div className="mt-2 flex justify-center">
          {pages.map(({ name }, other) => (
            <button
              key={name}
              type="button"
              aria-label={t(name)}
              aria-current={other === index}
              onClick={() => setIndex(other)}
              className="group grid size-touch place-items-center"
            >
              <span className="size-2 rounded-full bg-edge group-aria-current:bg-accent" />
            </button>
          ))}
        </div>
      </BottomSheet>
    )
  }
  return (
    <CornerSheet
      icon={<CalendarCheck size={18} />}
      action={
        <span className="-mr-2 flex">
          <IconButton
            label={t('weeklyReview.previousPage')}
            className="w-8"
            disabled={index === 0}
            onClick={() => turn(-1)}
          >
            <ChevronLeft size={20} />
          </IconButton>
          <IconButton
            label={t('weeklyReview.nextPage')}
            className="w-8"
            disabled={index === pages.length - 1}
            onClick={() => turn(1)}
          >
            <ChevronRight size={20} />
          </IconButton>
        </span>
      }
      onKeyDown={({ key }) => {
        if (key === 'ArrowLeft') turn(-1)
        if (key === 'ArrowRight') turn(1)
      }}
      {...sheet}
    >
      <div className="grow overflow-y-auto px-4">{page}</div>
      <p className="border-t px-4 py-2 text-center text-sm text-soft">
        {t(name)} · {index + 1}/{pages.length}
      </p>
    </CornerSheet>
  )
}
