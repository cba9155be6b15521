/*
 * Holds the list of pages and the one way to open them by name. The buttons and the label lookup
 * both read the list, so a page's name is the same wherever it is shown. A press on a button goes
 * through the opener, which sets the day and the inbox before it changes the page.
 */
import { CalendarDays, Compass, Mountain, NotebookPen, UserRound } from 'lucide-react'
import type { ReactNode } from 'react'
import type { CalmPage } from '../screen'
import { useCalm } from '../useCalm'
import { useCalmDay } from '../useCalmDay'
import { PenNibIcon } from './PenNibIcon'

interface Destination {
  page: CalmPage
  label: string
  icon: ReactNode
}

/**
 * The order here is the order of the buttons. A page that is missing gets no button, and its label
 * is undefined.
 */
const destinations: Destination[] = [
  { page: 'today', label: '今日', icon: <PenNibIcon /> },
  { page: 'month', label: '本月', icon: <Compass size={20} strokeWidth={1.7} aria-hidden /> },
  { page: 'year', label: '年度', icon: <Mountain size={20} strokeWidth={1.7} aria-hidden /> },
  { page: 'calendar', label: '日历', icon: <CalendarDays size={20} strokeWidth={1.7} aria-hidden /> },
  { page: 'journal', label: '日记', icon: <NotebookPen size={20} strokeWidth={1.7} aria-hidden /> },
  { page: 'me', label: '我的', icon: <UserRound size={20} strokeWidth={1.7} aria-hidden /> },
]

export const labelOf = (page: CalmPage) => destinations.find(other => other.page === page)?.label

/** Whoever leads to a page by its name: the first one then shows today, whichever day was looked at last. */
export function usePageOpener() {
  // The opener only writes to the shared calm state; what is drawn follows from there.
  const { setPage, setInboxOpen, today } = useCalm()
  const { selectDay } = useCalmDay()
  return (page: CalmPage) => {
    // Only today's page resets the day. Opening the calendar or the journal leaves the selected
    // day as it was.
    if (page === 'today') selectDay(today)
    // The inbox is closed for every page, even if the page asked for is the one already shown.
    setInboxOpen(false)
    setPage(page)
  }
}

/** The ways to the six pages; the frame says how each looks. */
export function PageButtons({ look, iconLook = '' }: { look: string; iconLook?: string }) {
  // The release check puts a red dot on the icon of the last page when its result reports
  // something newer; without a result there is no dot.
  const { page: shownPage, releaseCheck } = useCalm()
  const openPage = usePageOpener()
  return destinations.map(({ page, label, icon }) => (
    <button
      key={page}
      type="button"
      aria-current={page === shownPage ? 'page' : undefined}
      onClick={() => openPage(page)}
      className={`group min-h-touch rounded-md text-soft transition-colors aria-[current=page]:font-medium aria-[current=page]:text-accent ${look}`}
    >
      <span className={iconLook}>
        <span className="relative block">
          {icon}
          {page === 'me' && releaseCheck.result?.newer && (
            <span className="absolute -top-0.5 -right-1 size-2 rounded-full bg-red" />
          )}
        </span>
      </span>
      {label}
    </button>
  ))
}
