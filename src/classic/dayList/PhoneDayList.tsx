/*
 * Lays out one day as rows along a time line and keeps the parts around it in step: the sticky
 * strip, the switch for earlier items, the card under the finger and the inbox drawer. The items
 * go through placeInTime, which sets the past apart and finds the current and next ones, and then
 * through buildListRows, which turns the visible ones into rows. What is being carried is shared
 * state: it feeds back into the placing, shows the strip and the card, and suspends the guard
 * against stray presses.
 */
import { ChevronDown, ChevronUp } from 'lucide-react'
import { useLayoutEffect, useMemo, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { useAppContext, useFeatureContext } from '../../core'
import { useMissedTask } from '../../editing'
import { useTranslation } from '../../ui/useTranslation'
import { isAllDone } from '../agenda/agendaSections'
import { useDueSessions } from '../agenda/useDueSessions'
import { AllDayStrip } from './AllDayStrip'
import { BackToPresent } from './BackToPresent'
import { CarriedCard } from './CarriedCard'
import { InboxDrawer, InboxHandle } from './InboxDrawer'
import { ListRowView } from './ListRowView'
import { type ListItem, placeInTime } from './listItems'
import { buildListRows, type ListRow, spineGradient } from './listRows'
import { NowRow } from './NowRow'
import { useListDrag } from './useListDrag'
import { useListItems } from './useListItems'

/** One day as a list along the clock. A held finger moves things to another time, and others come out of the inbox. */
export function PhoneDayList({ hideInboxHandle = false }: { hideInboxHandle?: boolean }) {
  const { t } = useTranslation()
  const { calendarRef } = useAppContext()
  const { routineCompletions } = useFeatureContext()
  const { items, allDayItems, hidden, date, now, isDayOver, endOfDay, endOfDayMinute } = useListItems()
  const [showsEarlier, setShowsEarlier] = useState(false)
  // Null while the drawer is closed. Otherwise it is the top edge of the strip in the viewport,
  // measured at the moment of opening, with 0 if the strip isn't mounted.
  const [drawerTop, setDrawerTop] = useState<number | null>(null)
  const headerHeight = useHeaderHeight()
  const strip = useRef<HTMLDivElement>(null)
  const routines = useMemo(() => items.filter(item => item._kind === 'routine'), [items])
  const { carried, cardRef, liftItem, pullTask } = useListDrag({ date, routines, top: strip })
  // A task pulled from the inbox is carried too, but it has no row here, so it counts as nothing
  // lifted; the drawer gets its id instead.
  const lifted = carried && !carried.inboxTask ? carried.item : undefined
  const liftedId = lifted?.id

  // The lifted id goes in so that an item that is already over stays among the visible ones while
  // it is held, even with the earlier items hidden.
  const { visible, pastCount, current, next } = useMemo(
    () => placeInTime(items, { now, showsEarlier, routineCompletions, liftedId }),
    [items, now, showsEarlier, routineCompletions, liftedId],
  )
  const rows = useMemo(
    () => buildListRows(visible, { now, showsEarlier, endOfDay }),
    [visible, now, showsEarlier, endOfDay],
  )
  // On any day but today now is null. It is compared with null because midnight is 0, which is a
  // valid time.
  const hasNowRow = now !== null && !current
  // Also true for a day without any items, as every() holds for an empty list.
  const isFree = allDayItems.length + hidden.length === 0 && items.every(item => item._kind === 'frame')
  // What is over doesn't matter any more.
  const isFiltered = hidden.some(({ endMin }) => endMin > (now ?? 0))
  // Filtered and free exclude each other, since a free day has nothing hidden. The last text is
  // left for a day that holds something, but nothing that a filter hides from now on.
  const nothingNext = isFiltered ? 'sched.noMatchingTasks' : isFree ? 'duzaruz.nothingScheduledYet' : 'dial.clear'

  // Each day begins at its top, today at now.
  const isToday = now !== null
  // It depends on isToday and not on now: otherwise each tick of the clock would throw the reader
  // back to the top. A date that becomes today, or stops being it, does scroll.
  useLayoutEffect(() => {
    calendarRef.current?.scrollTo({ top: 0, behavior: 'instant' })
  }, [date, isToday, calendarRef])

  // As the clock moves the rows, a finger on its way to one would press the next. What is carried has to find its place.
  const list = useRef<HTMLDivElement>(null)
  // The values of the last run of the effect below, kept in a ref so that storing them causes no
  // render.
  const before = useRef({ date, now, pastCount, hasNowRow })
  const takesPresses = !carried && drawerTop === null
  // Say the clock goes from 599 to 600 and pastCount from 2 to 3: with earlier items hidden, a row
  // leaves and those below it jump up. With them shown the row stays, so a higher count alone
  // moves nothing; a now row that comes or goes moves the list either way.
  useLayoutEffect(() => {
    const last = before.current
    // Stored ahead of the early return, so that the next run compares with this one even when
    // nothing was done.
    before.current = { date, now, pastCount, hasNowRow }
    const hasMoved = hasNowRow !== last.hasNowRow || (pastCount > last.pastCount && !showsEarlier)
    // Another date, or a change within the same minute, is not the clock's doing and must not
    // block the finger.
    if (date !== last.date || now === last.now || !hasMoved || !takesPresses) return
    // Both keyframes are the same, so presses are off for the whole 500 ms. The animation then
    // ends and the normal style returns, with no timer to clean up.
    list.current?.animate({ pointerEvents: ['none', 'none'] }, 500)
  }, [date, now, pastCount, hasNowRow, showsEarlier, takesPresses])

  // Whoever is led to a task that is over has to find it.
  useMissedTask(id => {
    // flushSync puts the earlier rows into the DOM before this callback returns, so that the task
    // can be looked up there right away. Ids that this day doesn't hold change nothing.
    if (items.some(item => item.id === id)) flushSync(() => setShowsEarlier(true))
  })

  const EarlierIcon = showsEarlier ? ChevronUp : ChevronDown
  return (
    <div ref={list} className="select-none">
      <div ref={strip} className="sticky z-20" style={{ top: headerHeight }}>
        {!hideInboxHandle && (
          <InboxHandle
            isOpen={drawerTop !== null}
            onOpen={() => setDrawerTop(strip.current?.getBoundingClientRect().top ?? 0)}
          />
        )}
        {(allDayItems.length > 0 || lifted) && (
          <AllDayStrip items={allDayItems} liftedId={liftedId} headerHeight={headerHeight} onTouch={liftItem} />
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

      <div className={`relative pb-24 min-[721px]:pb-36 ${pastCount > 0 ? '' : 'pt-1'}`}>
        {(visible.length > 0 || hasNowRow) && (
          <span
            className="absolute top-0 bottom-24 min-[721px]:bottom-36 left-[calc(4.5rem-1px)] w-0.5"
            style={{ background: spineGradient(rows, now) }}
          />
        )}
        {hasNowRow && (
          <div data-present className={`pt-4 ${visible.length > 0 ? 'pb-3' : ''}`}>
            <NowRow now={now} next={next} otherwise={t(nothingNext)} />
          </div>
        )}
        {visible.length === 0 && (
          <NothingThere isToday={isToday} hasPast={pastCount > 0} isFree={isFree} isFiltered={isFiltered} />
        )}
        {rows.map(row => (
          <ListRowView
            key={row.id}
            row={row}
            now={now}
            isCurrent={current !== undefined && holds(row, current)}
            isDayOver={isDayOver}
            liftedId={liftedId}
            endOfDay={endOfDayMinute}
            onTouch={liftItem}
          />
        ))}
      </div>

      {isToday && <BackToPresent top={strip} />}
      {lifted && <CarriedCard ref={cardRef} item={lifted} />}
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
 * Compares by identity, so the rows have to carry the very objects that placeInTime returned. Gaps
 * and overlaps hold no item.
 */
const holds = (row: ListRow, item: ListItem) =>
  row.type === 'item' ? row.item === item : row.type === 'multi-routine' && row.items.includes(item)

/** The dates above the list stay in sight while it scrolls; so does what lies below them. */
function useHeaderHeight(): number {
  const { stickyHeaderRef } = useAppContext()
  const [height, setHeight] = useState(0)
  // Measured before the first paint, so that the strip doesn't start at 0 and jump; the observer
  // follows later changes of height. Without a header it stays 0.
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

interface NothingThereProps {
  isToday: boolean
  hasPast: boolean
  /** The day holds nothing but time frames. */
  isFree: boolean
  /** A filter hides what there is. */
  isFiltered: boolean
}

function NothingThere({ isToday, hasPast, isFree, isFiltered }: NothingThereProps) {
  const { t } = useTranslation()
  const { todayAgenda, getOverdueTasks } = useAppContext()
  const dueSessions = useDueSessions()
  // Hidden items that are still to come keep the day from counting as over.
  const isOver = isToday && hasPast && !isFiltered
  // A day that is over earns the praise only if the agenda, the overdue tasks and the due sessions
  // are all done as well.
  const isDone = isOver && !isFree && isAllDone(todayAgenda, [...getOverdueTasks(), ...dueSessions])
  const nothingElse = isFiltered ? 'sched.noMatchingTasks' : 'dial.clear'
  // A future day with nothing but all-day items is neither over nor free, so it falls through to
  // the last text.
  const heading = isOver ? 'app.nothingLeftToday' : isFree ? 'app.noItemsScheduled' : nothingElse
  return (
    <div className="py-8 pr-2 pl-25">
      {/* Today, the row above says so of what is for all day or hidden. */}
      {(isOver || isFree || !isToday) && <p className="font-semibold">{t(heading)}</p>}
      {isToday && <p className="text-soft">{t(isDone ? 'mobileList.allDoneHint' : 'mobileList.addTaskHint')}</p>}
    </div>
  )
}
