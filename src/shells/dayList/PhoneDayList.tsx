/*
 * Shows one day as rows along a spine, with the all-day strip above and the inbox as a drawer. The
 * day's items are first placed in time, which sets aside the past ones and finds the current and
 * the next; the rows are then built from what stays visible. The drag hook reports what is carried
 * and where it would land, and both feed back into the strip, the rows and the card under the
 * finger. Whether the shown day is today follows from `now`, which is null on other days.
 */
import { ChevronDown, ChevronUp, Inbox } from 'lucide-react'
import { useLayoutEffect, useMemo, useRef, useState } from 'react'
import { createPortal } from 'react-dom'
import { useTranslation } from 'react-i18next'
import { useAppContext, useFeatureContext } from '../../core'
import { AllDayStrip } from './AllDayStrip'
import { BackToPresent } from './BackToPresent'
import { InboxDrawer } from './InboxDrawer'
import { accentOf, nameOf, tinted } from './itemLooks'
import { ListRowView } from './ListRowView'
import { type ListItem, placeInTime } from './listItems'
import { buildListRows, type ListRow, spineGradient } from './listRows'
import { NowRow } from './NowRow'
import { type ListTarget, useListDrag } from './useListDrag'
import { useListItems } from './useListItems'

/** One day as a list along the clock. A held finger moves things to another time, and others come out of the inbox. */
export function PhoneDayList({ hideInboxHandle = false }: { hideInboxHandle?: boolean }) {
  const { t } = useTranslation()
  const { calendarRef } = useAppContext()
  const { routineCompletions } = useFeatureContext()
  const { items, allDayItems, date, now, isDayOver, endOfDay, endOfDayMinute } = useListItems()
  const [showsEarlier, setShowsEarlier] = useState(false)
  // Null means closed. A number both opens the drawer and gives its upper edge, measured from the
  // strip at the press, so 0 is a valid open position and the checks compare with null.
  const [drawerTop, setDrawerTop] = useState<number | null>(null)
  const strip = useRef<HTMLDivElement>(null)
  // Memoised so that the drag hook gets the same array until the items change.
  const routines = useMemo(() => items.filter(item => item._kind === 'routine'), [items])
  const { carried, target, cardRef, liftItem, pullTask } = useListDrag({ date, routines, top: strip })
  // Only an item taken from the list itself counts as lifted. A task pulled out of the inbox
  // leaves this undefined, so no card is drawn for it here and the all-day strip does not open on
  // its account.
  const lifted = carried && !carried.inboxTask ? carried.item : undefined
  const liftedId = lifted?.id

  const { visible, pastCount, current, next } = useMemo(
    () => placeInTime(items, { now, showsEarlier, routineCompletions, liftedId }),
    [items, now, showsEarlier, routineCompletions, liftedId],
  )
  // Built from the visible items, not from all of them, so folding the earlier ones away also
  // changes the gaps and the spine.
  const rows = useMemo(
    () => buildListRows(visible, { now, showsEarlier, endOfDay }),
    [visible, now, showsEarlier, endOfDay],
  )
  // The row of now stands in only while no item is running. On another day `now` is null and there
  // is no such row.
  const hasNowRow = now !== null && !current

  // Each day begins at its top, today at now.
  const isToday = now !== null
  // The dependency is `isToday` and not `now`: a passing minute must not throw the reader back to
  // the top, while a change of date, or midnight turning the shown day into another day than
  // today, does. As a layout effect it runs before the browser paints, so the old scroll position
  // is not seen on the new day.
  useLayoutEffect(() => {
    calendarRef.current?.scrollTo({ top: 0, behavior: 'instant' })
  }, [date, isToday, calendarRef])

  const EarlierIcon = showsEarlier ? ChevronUp : ChevronDown
  return (
    <div className="select-none">
      <div
        ref={strip}
        className="sticky z-10 flex items-start border-b bg-surface empty:hidden"
        style={{ top: useHeaderHeight() }}
      >
        {(allDayItems.length > 0 || lifted) && (
          <AllDayStrip items={allDayItems} liftedId={liftedId} isTarget={target === 'all-day'} onTouch={liftItem} />
        )}
        {!hideInboxHandle && (
          <button
            type="button"
            title={t('mobileList.openInbox')}
            aria-expanded={drawerTop !== null}
            onClick={() => setDrawerTop(strip.current?.getBoundingClientRect().top ?? 0)}
            className="ml-auto flex min-h-touch shrink-0 items-center gap-1.5 px-3 text-xs font-semibold text-soft uppercase"
          >
            <Inbox size={16} />
            {t('settings.inbox')}
          </button>
        )}
      </div>

      {pastCount > 0 && (
        <button
          type="button"
          aria-expanded={showsEarlier}
          onClick={() => setShowsEarlier(!showsEarlier)}
          className="flex min-h-touch w-full items-center justify-center gap-1.5 text-sm text-soft"
        >
          <EarlierIcon size={16} />
          {showsEarlier ? t('mobileList.hideEarlierItems') : t('mobileList.showEarlierItems', { count: pastCount })}
        </button>
      )}

      <div className="relative pb-40">
        {(visible.length > 0 || hasNowRow) && (
          <span
            className="absolute top-0 bottom-40 left-[71px] w-0.5"
            style={{ background: spineGradient(rows, now) }}
          />
        )}
        {hasNowRow && (
          <div data-present className={`pt-4 ${visible.length > 0 ? 'pb-3' : ''}`}>
            <NowRow now={now} next={next} />
          </div>
        )}
        {visible.length === 0 && <NothingThere isToday={isToday} hasPast={pastCount > 0} />}
        {rows.map(row => (
          <ListRowView
            key={row.id}
            row={row}
            now={now}
            isCurrent={current !== undefined && row.id === String(current.id)}
            isDayOver={isDayOver}
            liftedId={liftedId}
            target={target !== 'all-day' && isOn(row, target) ? target : null}
            endOfDay={endOfDayMinute}
            onTouch={liftItem}
          />
        ))}
      </div>

      {isToday && <BackToPresent />}
      {lifted && createPortal(<CarriedCard ref={cardRef} item={lifted} />, document.body)}
      {drawerTop !== null && (
        <InboxDrawer
          top={drawerTop}
          pulledId={carried?.inboxTask?.id}
          onPull={pullTask}
          onClose={() => setDrawerTop(null)}
        />
      )}
    </div>
  )
}

/**
 * A target inside a gap names that gap by its start, and one on an item carries a null `gapFrom`
 * and the item's start. With `gapFrom` 600 and `minute` 630, the gap that begins at 600 lights up,
 * but an item starting at 630 does not. Overlap rows never take a target.
 */
function isOn(row: ListRow, target: ListTarget | null): boolean {
  if (!target || row.type === 'overlap') return false
  return row.type === 'gap' ? row.fromMin === target.gapFrom : target.gapFrom === null && row.startMin === target.minute
}

/** The dates above the list stay in sight while it scrolls; so does what lies below them. */
function useHeaderHeight(): number {
  // The strip sticks at this offset, directly under the header. The first measurement happens
  // before the paint, so the initial 0 is not seen, and the observer follows later changes, such
  // as a header that wraps or turns to another view.
  const { stickyHeaderRef } = useAppContext()
  const [height, setHeight] = useState(0)
  useLayoutEffect(() => {
    const header = stickyHeaderRef.current
    if (!header) return
    const measure = () => setHeight(header.offsetHeight)
    measure()
    const observer = new ResizeObserver(measure)
    observer.observe(header)
    return () => observer.disconnect()
  }, [stickyHeaderRef])
  return height
}

/**
 * An empty list on today has two meanings: everything is behind, or nothing was planned. Past
 * items tell them apart. Other days get the plain text without a hint.
 */
function NothingThere({ isToday, hasPast }: { isToday: boolean; hasPast: boolean }) {
  const { t } = useTranslation()
  const isDone = isToday && hasPast
  return (
    <div className="relative bg-ground py-8 text-center">
      <p className="font-semibold">{t(isDone ? 'app.nothingLeftToday' : 'app.noItemsScheduled')}</p>
      {isToday && <p className="text-soft">{t(isDone ? 'mobileList.allDoneHint' : 'mobileList.addTaskHint')}</p>}
    </div>
  )
}

/**
 * The ref is a callback from the drag hook, which thereby gets hold of the element. The card
 * itself is fixed to the corner of the window and ignores the pointer, so what lies beneath it can
 * still be hit.
 */
interface CarriedCardProps {
  item: ListItem
  ref(element: HTMLDivElement | null): void
}

/** Under the finger. */
const CarriedCard = ({ item, ref }: CarriedCardProps) => (
  <div
    ref={ref}
    data-carried-card
    className={`pointer-events-none fixed top-0 left-0 z-popover flex w-45 scale-103 items-center overflow-hidden rounded-sm border pr-3 font-medium opacity-90 shadow-float ${item._kind === 'routine' ? 'min-h-9.5' : 'min-h-18'}`}
    style={tinted(accentOf(item))}
  >
    <span className="mr-2 w-1 shrink-0 self-stretch" style={{ backgroundColor: accentOf(item) }} />
    <span className="truncate">{nameOf(item)}</span>
  </div>
)
