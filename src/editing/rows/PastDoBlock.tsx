/*
 * Draws a recorded piece of work as a striped button on the timeline, with a popover that tells
 * more. One hook turns the record into a range and a progress text, for the block and its details
 * alike. Pressing the block opens the popover, which closes on the next scroll or when OpenInRuza
 * is followed.
 */
import { Clock } from 'lucide-react'
import { type CSSProperties, type RefObject, useEffect } from 'react'
import { timeToMinutes } from '../../lib/civilDate'
import { displayTitle } from '../../lib/titleText'
import { useTranslation } from '../../ui/useTranslation'
import { OpenInRuza } from './OpenInRuza'
import { doGround, type PastDo } from './pastDo'
import { RowPopover, useRowPopover } from './RowPopover'
import { useDoTexts } from './useDoTexts'

/**
 * The record holds a start and a length, while rangeOf wants two minutes of the day: a start at
 * minute 570 that lasts 45 gives 570 to 615. The sum isn't wrapped, so work past midnight hands on
 * an end above 1440.
 */
function usePastDoSummary({ startTime, duration, ruzaProgress }: PastDo) {
  const { rangeOf, progressOf } = useDoTexts()
  const start = timeToMinutes(startTime)
  return { range: rangeOf(start, start + duration), progress: progressOf(ruzaProgress) }
}

/**
 * The style is spread after the colours of doGround, so a property that both set is taken from the
 * style.
 */
interface PastDoBlockProps {
  item: PastDo
  /** The block's place on the timeline. */
  style: CSSProperties
  /**
   * Without it the line with the clock goes, but range and progress remain in the button's title.
   */
  showTime?: boolean
  /**
   * Applies to the text inside; the button keeps the size that its style gives it.
   */
  zoom?: number
}

/** What was really done, where it was done. It is only read: there is nothing to drag or to complete. */
export function PastDoBlock({ item, style, showTime = true, zoom = 1 }: PastDoBlockProps) {
  const { t } = useTranslation()
  const { range, progress } = usePastDoSummary(item)
  const { isOpen, button, popover } = useRowPopover()
  const title = displayTitle(item.title)
  const hint = `${t('ruza.past.recorded', { range })} · ${progress}`
  return (
    <>
      <button
        {...button}
        data-ruza-past-do={item.ruzaRecordId}
        data-ruza-task={item.ruzaTaskId}
        title={hint}
        onContextMenu={event => {
          // Keeps the browser's own menu shut, and keeps the event from React handlers further up,
          // which would otherwise take it for a press on what lies around the block.
          event.preventDefault()
          event.stopPropagation()
        }}
        className="do-stripes pointer-events-auto absolute flex flex-col overflow-hidden rounded-sm text-left text-sm/5 text-white shadow-card hover:brightness-110"
        style={{ ...doGround(item.color), ...style }}
      >
        <span className="w-full px-2 py-1" style={{ zoom }}>
          <span className="block truncate font-semibold">{title}</span>
          {showTime && (
            <span className="flex items-center gap-1 text-xs">
              <Clock size={12} className="shrink-0" />
              <span className="truncate">
                {range} · {progress}
              </span>
            </span>
          )}
        </span>
      </button>
      {isOpen && <PastDoPopover item={item} {...popover} />}
    </>
  )
}

/**
 * Opener and onClose arrive by spreading the popover props of useRowPopover.
 */
interface PastDoPopoverProps {
  item: PastDo
  opener: RefObject<HTMLButtonElement | null>
  onClose(): void
}

function PastDoPopover({ item, opener, onClose }: PastDoPopoverProps) {
  // What it tells of moves away beneath it.
  useEffect(() => {
    // Scroll events of inner elements don't bubble, so the listener has to capture to hear a
    // timeline that scrolls by itself.
    document.addEventListener('scroll', onClose, { capture: true, once: true })
    // The effect has no dependency list: after each render the old listener goes and one with the
    // current onClose takes its place. The removal must name capture as well, or it would not
    // match.
    return () => document.removeEventListener('scroll', onClose, true)
  })
  return (
    <RowPopover
      label={displayTitle(item.title)}
      opener={opener}
      side="beside"
      onClose={onClose}
      className="do-stripes min-h-40 w-75 text-white"
      style={doGround(item.color)}
    >
      <PastDoDetails item={item} onClose={onClose} />
    </RowPopover>
  )
}

/**
 * Has no frame or state of its own, so it can stand in any container; onClose has to close that
 * container, as OpenInRuza calls it before it leads away.
 */
export function PastDoDetails({ item, onClose }: { item: PastDo; onClose(): void }) {
  const { t } = useTranslation()
  const { range, progress } = usePastDoSummary(item)
  return (
    <div className="grid gap-1 text-sm">
      <p className="text-base font-semibold wrap-anywhere">{displayTitle(item.title)}</p>
      <p className="flex items-center gap-1.5">
        <Clock size={14} className="shrink-0" />
        {t('ruza.past.recorded', { range })}
      </p>
      <p>{progress}</p>
      <OpenInRuza date={item.date} minute={timeToMinutes(item.startTime)} onClose={onClose} />
    </div>
  )
}
