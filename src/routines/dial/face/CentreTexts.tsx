/*
 * Writes the centre of the dial: the clock or a way back to today, the weekday between two arrows,
 * the date, and details of one item. `words.nowMin` decides much of this, as null means another
 * day, without a clock or a current item. `CentreTexts` lays out the rows and lets `useFits`
 * choose between the long and the short date, while `Details` picks what to tell: first what is
 * selected, else what goes on, the frame around this minute, or what comes next.
 */
import { ChevronLeft, ChevronRight, Frame } from 'lucide-react'
import { type ReactNode, useLayoutEffect, useRef, useState } from 'react'
import { dayAtNoon } from '../../../lib/civilDate'
import { formatDuration } from '../../../lib/durationText'
import { formatDateForLocale } from '../../../lib/localeText'
import { plainTitle, writtenTags } from '../../../lib/titleText'
import { useLanguage } from '../../../ui/useLanguage'
import { useTranslation } from '../../../ui/useTranslation'
import type { FrameRing } from '../dialBlocks'
import {
  type BlockItem,
  type DialItem,
  frameAt,
  freeMinutesFrom,
  isFrame,
  isRoutine,
  itemNowOrNext,
} from '../dialItems'
import { clockTime, type DialWords, relativeStatus, timesOf } from '../dialTexts'
import { softenColorHex } from '../softenColor'
import { dialColors, taskTone } from './dialColors'

interface CentreTextsProps {
  date: string
  dialPx: number
  now: string
  words: DialWords
  /**
   * Null lets the details follow the time of day.
   */
  selected: DialItem | null
  /**
   * Completed ones too: they count towards the number shown on another day, but are passed over
   * when looking for what goes on or comes next.
   */
  blocks: BlockItem[]
  frames: FrameRing[]
  onStepDay(step: 1 | -1): void
  onGoToday(): void
  /** Off while nobody moves. */
  chromeVisible: boolean
}

/** Of the dial's width a date may take. */
const roomForDate = 0.44
/** In pixels. On a smaller dial, the ring of tasks is close to the arrows. */
const roomAroundArrows = 520

/** What the day is, and what goes on in it. Sizes follow the dial, which may hang on a wall. */
export function CentreTexts(props: CentreTextsProps) {
  const { date, dialPx, now, words, selected, blocks, frames, onStepDay, onGoToday, chromeVisible } = props
  const { t } = useTranslation()
  const language = useLanguage()
  const day = dayAtNoon(date)
  const longDate = formatDateForLocale(day, { month: 'long', day: 'numeric' }, language)
  // A dial of 850 pixels leaves 374 for the date, one of 366 about 161. What is measured is a
  // hidden copy of the long date, so the result does not change when the short one is shown
  // instead.
  const [measured, fits] = useFits(longDate, dialPx * roomForDate)
  // The pseudo-element enlarges the area that can be pressed above and below an arrow without
  // moving the layout.
  const reach = dialPx >= roomAroundArrows ? 'relative after:absolute after:inset-x-0 after:-inset-y-6' : ''
  // The container ignores the pointer, so that presses between the texts reach what lies beneath;
  // the buttons take it back for themselves. Once faded they must give it up again, and the
  // important mark makes that win over `pointer-events-auto`.
  const fading = `pointer-events-auto transition-opacity duration-300 ${chromeVisible ? '' : 'pointer-events-none! opacity-0'}`
  // Called as a plain function, not used as a component. A component defined in here would be a
  // new type on each render, and its buttons would be mounted anew and lose focus.
  const step = (by: 1 | -1, label: string, Icon: typeof ChevronLeft) => (
    <button
      type="button"
      aria-label={label}
      title={label}
      onClick={() => onStepDay(by)}
      className={`grid h-[max(56px,2.4em)] w-[max(44px,2.4em)] shrink-0 place-items-center rounded-full text-white/45 hover:text-white ${reach} ${fading}`}
    >
      <Icon className="size-[1.4em]" />
    </button>
  )
  // Lengths in em grow with the font size set here: 850 pixels give 17.85, while below 500 the
  // lower bound of 10.5 holds.
  return (
    // The date stays in the middle and the arrows under the pointer, whatever stands above and below.
    <div
      className="pointer-events-none absolute inset-[18%] grid grid-cols-[minmax(0,1fr)] grid-rows-[1fr_auto_auto_auto_1fr] items-end justify-items-center text-center leading-tight text-white"
      style={{ fontSize: Math.max(10.5, dialPx * 0.021), rowGap: dialPx * 0.013 }}
    >
      {words.nowMin === null ? (
        <button
          type="button"
          title={t('dial.backToToday')}
          onClick={onGoToday}
          className={`-my-4 min-h-touch px-4 text-[1.1em] font-medium text-[#fe8b00] ${fading}`}
        >
          {t('dial.today')}
        </button>
      ) : (
        <p className="font-wordmark text-[1.5em] tabular-nums">{now}</p>
      )}
      {/* The buttons reach beyond their line: they are hit even when the dial is smaller on the next day. */}
      <div className="flex h-[1.2em] items-center">
        {step(-1, t('dial.prevDay'), ChevronLeft)}
        <p className="min-w-[11em] text-[0.95em] font-medium tracking-[0.28em] text-white/70 uppercase">
          {formatDateForLocale(day, { weekday: 'long' }, language)}
        </p>
        {step(1, t('dial.nextDay'), ChevronRight)}
      </div>
      <p className="relative font-wordmark text-[2.6em] leading-none whitespace-nowrap">
        <span ref={measured} aria-hidden className="invisible absolute">
          {longDate}
        </span>
        {fits ? longDate : formatDateForLocale(day, { month: 'short', day: 'numeric' }, language)}
      </p>
      <span className="h-px w-[3em] bg-white/20" />
      <div className="grid justify-items-center gap-[0.2em] self-start" style={{ maxWidth: dialPx * 0.38 }}>
        <Details selected={selected} blocks={blocks} frames={frames} words={words} />
      </div>
    </div>
  )
}

/**
 * Tells whether a text fits into `room`, in pixels. The ref belongs on an element that holds the
 * whole text unwrapped and takes no space in the layout.
 */
function useFits(text: string, room: number) {
  const ref = useRef<HTMLSpanElement>(null)
  const [width, setWidth] = useState(0)
  // A layout effect runs before the browser paints, so a date that is too long is not seen first.
  // `room` is a dependency because the font size changes with the dial, and with it the width of
  // the same text.
  useLayoutEffect(() => setWidth(ref.current?.offsetWidth ?? 0), [text, room])
  // Zero means not measured yet, for the text or for the dial; until then the text counts as
  // fitting.
  return [ref, width === 0 || room === 0 || width <= room] as const
}

type DetailsProps = Pick<CentreTextsProps, 'selected' | 'blocks' | 'frames' | 'words'>

function Details({ selected, blocks, frames, words }: DetailsProps) {
  const { t } = useTranslation()
  const { nowMin } = words
  // A selected task or routine comes before anything the clock would suggest. A selected frame
  // falls through to the frame branch below.
  if (selected && !isFrame(selected)) {
    const times = timesOf(selected, words)
    const color = isRoutine(selected) ? dialColors.routines : taskTone(selected.colorHex)
    return (
      <>
        <Title title={selected.title} color={color} />
        <Line>
          {times.start}
          {times.isFromYesterday && <sup>−1</sup>} – {times.end}
          {times.isIntoTomorrow && <sup>+1</sup>} · {times.duration}
        </Line>
        <Line isQuiet>{selected.completed ? t('dial.completed') : relativeStatus(selected, words)}</Line>
      </>
    )
  }
  // A completed task gives way to the next open one, even while its time still lasts.
  const open = blocks.filter(({ completed }) => !completed)
  const current = nowMin === null ? null : itemNowOrNext(open, nowMin)
  // An open task that goes on now hides the frame around it, but a frame comes before a task that
  // is still ahead. At 10:00, within a frame from 09:00 to 12:00 and with the next task at 11:00,
  // the frame is shown.
  const frame = selected ?? (nowMin === null || current?.isNow ? undefined : frameAt(frames, nowMin))
  if (frame && 'slots' in frame) {
    // On another day there is no minute to count from, so no free time is named.
    const free = nowMin === null ? 0 : freeMinutesFrom(frame, nowMin)
    return (
      <>
        <p
          className="flex items-center gap-[0.5em] text-[1.15em] font-medium"
          style={{ color: softenColorHex(frame.colorHex, 0.5, 0.73) }}
        >
          <Frame className="size-[1em] shrink-0" />
          {frame.name}
        </p>
        <Line>
          {clockTime(frame.startMin, words)}–{clockTime(frame.endMin, words)}
        </Line>
        {free > 0 && (
          <p className="text-[0.9em] text-[#4ec9b0]/75">
            {t('dial.frameAvailable', { time: formatDuration(free, t) })}
          </p>
        )}
      </>
    )
  }
  // Without a current item, another day shows its number of blocks, and today says that nothing
  // open is left.
  if (!current) {
    return <Line isQuiet>{nowMin === null ? t('dial.blocksCount', { count: blocks.length }) : t('dial.clear')}</Line>
  }
  const { item, isNow } = current
  const { start, end, isIntoTomorrow } = timesOf(item, words)
  // What goes on is told by its end, with "+1" if that is midnight or later; what comes next is
  // told by its start.
  const time = isNow ? t('dial.until', { time: isIntoTomorrow ? `${end} +1` : end }) : t('dial.next', { time: start })
  return (
    <>
      <Title title={item.title} color={taskTone(item.colorHex)} />
      <Line isQuiet>
        {time} · {relativeStatus(item, words)}
      </Line>
    </>
  )
}

function Title({ title, color }: { title: string; color: string }) {
  // Tags get a line of their own beneath the title, and none at all if there are no tags.
  const tags = writtenTags(title)
  return (
    <>
      <p className="line-clamp-2 px-[0.3em] text-[1.15em] font-medium wrap-anywhere">
        <span
          className="mr-[0.5em] inline-block size-[0.55em] rounded-full align-[0.1em]"
          style={{ backgroundColor: color }}
        />
        {plainTitle(title)}
      </p>
      {tags.length > 0 && (
        <p className="max-w-full truncate text-[0.85em] text-white/50 italic">{tags.map(tag => `#${tag}`).join(' ')}</p>
      )}
    </>
  )
}

/**
 * `relativeStatus` is an empty string on another day; `empty:hidden` then removes the paragraph,
 * which would otherwise leave a gap in the grid.
 */
const Line = ({ isQuiet, children }: { isQuiet?: boolean; children: ReactNode }) => (
  <p className={`text-[0.9em] tabular-nums empty:hidden ${isQuiet ? 'text-white/50' : 'text-white/75'}`}>{children}</p>
)
