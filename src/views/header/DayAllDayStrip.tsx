/*
 * Lays out a day's tasks and deadlines as cards, and puts what doesn't fit into a popover. An
 * invisible copy of the rows, made of empty boxes, is measured after layout and again when its
 * size changes. The positions of those boxes give the number of cards to show. Cards and popover
 * take their parts from one list, so tasks come before deadlines.
 */
import { useLayoutEffect, useRef, useState } from 'react'
import { cardKey } from '../../tasks'
import { unlessPressedAgain } from '../../ui/plainPress'
import { useTranslation } from '../../ui/useTranslation'
import { AllDayTaskChip } from '../cards/AllDayTaskChip'
import { DeadlineTaskCard } from '../cards/DeadlineTaskCard'
import { CountPopover } from './CountPopover'
import { gap, rowHeight, visibleCount } from './stripLayout'
import type { AllDayItems } from './useAllDayItems'

const popoverWidth = 400
/**
 * The boxes and the real cards share these styles: if they wrapped differently, the measured
 * number would not fit the cards.
 */
const rowStyle = 'flex flex-wrap items-start'
const itemStyle = 'max-w-100 min-w-0 shrink-0 grow basis-64'

/** Up to two rows of what a day holds without a time. The rest stands behind a button. */
export function DayAllDayStrip({ date, tasks, deadlineTasks }: AllDayItems & { date: string }) {
  const { t } = useTranslation()
  const count = tasks.length + deadlineTasks.length
  const places = useRef<HTMLDivElement>(null)
  // Begins with all cards; the layout effect corrects this before the browser paints.
  const [shown, setShown] = useState(count)
  // Runs again with a new count, as one more box in a row need not resize the container, and the
  // observer would stay silent.
  useLayoutEffect(() => {
    const element = places.current
    if (!element) return
    // With ten boxes, three to a row, the seventh is the first outside: five cards are shown and
    // the button counts the other five.
    const measure = () => setShown(visibleCount([...element.children].map(place => place.getBoundingClientRect())))
    const observer = new ResizeObserver(measure)
    measure()
    observer.observe(element)
    return () => observer.disconnect()
  }, [count])

  const items = [
    ...tasks.map(task => <AllDayTaskChip key={cardKey(task)} task={task} date={date} fillWidth={false} />),
    ...deadlineTasks.map(task => <DeadlineTaskCard key={cardKey(task)} task={task} dateStr={date} />),
  ]
  return (
    <div className="relative">
      <div
        ref={places}
        aria-hidden
        className={`pointer-events-none invisible absolute inset-x-0 ${rowStyle}`}
        style={{ gap }}
      >
        {items.map(item => (
          <div key={item.key} className={itemStyle} style={{ height: rowHeight }} />
        ))}
      </div>
      <div className={rowStyle} style={{ gap }}>
        {items.slice(0, shown).map(item => (
          <div key={item.key} className={itemStyle}>
            {item}
          </div>
        ))}
        {shown < count && (
          <CountPopover
            label={t('sched.moreItems', { count: count - shown })}
            width={popoverWidth}
            className="mt-1.5 bg-well text-ink"
          >
            {close =>
              items.slice(shown).map(item => (
                // biome-ignore lint/a11y/noStaticElementInteractions: by keys, Escape closes
                // biome-ignore lint/a11y/useKeyWithClickEvents: the same
                <div key={item.key} onClick={({ detail }) => detail < 2 && unlessPressedAgain(close)}>
                  {item}
                </div>
              ))
            }
          </CountPopover>
        )}
      </div>
    </div>
  )
}
