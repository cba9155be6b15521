/*
 * Lays out one day as a round SVG dial, with texts in its centre and a footer beneath. The
 * measured sizes of the whole face and of the dial's own area decide orientation, dial size and
 * text scale. Tasks, frames and routines become blocks, rings and bars, and these are gathered
 * into one list of selectable items that pointer and keyboard share. Both act on the same
 * selection state; the chosen id is looked up among the current items at each render, and an
 * opened item is shown in a popup.
 */
import { type MouseEvent, type PointerEvent, type ReactNode, useMemo } from 'react'
import { dayAtNoon } from '../../../lib/civilDate'
import type { DayWindow } from '../../../lib/dayWindow'
import { formatDateForLocale } from '../../../lib/localeText'
import type { MinuteSpan } from '../../../lib/packLanes'
import type { DayRoutine, RoutineCompletions } from '../../../lib/routineItems'
import type { Task } from '../../../tasks'
import { useElementSize } from '../../../ui/useElementSize'
import { useLanguage } from '../../../ui/useLanguage'
import { useTranslation } from '../../../ui/useTranslation'
import type { DialAlarmWindow } from '../alarm'
import { buildDialBlocks, buildFrameRings, buildRoutineRing, type FrameWithSlots } from '../dialBlocks'
import { itemAt, spotOf } from '../dialHit'
import { defaultItem, frameItems, isRoutine, selectableItems } from '../dialItems'
import type { DialWords } from '../dialTexts'
import { AlarmMark } from './AlarmMark'
import { CentreTexts } from './CentreTexts'
import { FocusBand, FrameOutline, lookOf, RoutineArc, RoutinePill, SleepLayer, TaskArc } from './DayLayers'
import { DialClock, hourLabel } from './DialClock'
import { DialFooter } from './DialFooter'
import { DialListbox } from './DialListbox'
import { DialTaskPopup } from './DialTaskPopup'
import { NowHand } from './NowHand'
import { type DialSky, SkyLayer } from './SkyLayer'
import { type DialActions, useDialSelection } from './useDialSelection'
import { type HourlyWeather, WeatherLayer } from './WeatherLayer'

interface DialFaceProps {
  /** "YYYY-MM-DD" */
  date: string
  dayTasks: Task[]
  prevDayTasks: Task[]
  dayWindow: DayWindow | null
  /** Layers that are off are null or empty. */
  frames: FrameWithSlots[]
  routines: DayRoutine[]
  routineCompletions: RoutineCompletions
  sky: DialSky | null
  hourlyWeather: HourlyWeather | null
  focusSpans: MinuteSpan[]
  alarm: DialAlarmWindow | null
  /** The present time in words. */
  now: string
  words: DialWords
  dayIsPast: boolean
  use24HourClock: boolean
  chromeVisible: boolean
  /** Looked at from afar only. */
  isResting: boolean
  onStepDay(step: 1 | -1): void
  onGoToday(): void
  actions: DialActions
  /** The corners, which need to know how large the dial is. */
  corners(dialPx: number): ReactNode
}

/**
 * Width of the landscape viewBox in units: the 1000 of the dial and 60 more on either side. It has
 * to agree with the viewBox string below, or dialPx no longer matches what is drawn.
 */
const wideBox = 1120
/** In pixels: too low for a dial and something beneath it. */
const lowScreen = 480
/** In pixels. Up to here, what stands beneath the dial has its usual size. */
const usualScreen = 850

/** One day on a round face. */
export function DialFace(props: DialFaceProps) {
  const { date, dayTasks, prevDayTasks, dayWindow, frames, routines, routineCompletions, sky, hourlyWeather } = props
  const { focusSpans, alarm, now, words, dayIsPast, use24HourClock, chromeVisible, actions } = props
  const { t } = useTranslation()
  const language = useLanguage()
  // The face includes the footer, the area holds the dial alone. Orientation and text size follow
  // the face, the dial's size follows the area.
  const [face, faceSize] = useElementSize<HTMLDivElement>()
  const [area, areaSize] = useElementSize<HTMLDivElement>()
  // Null when the day shown has no present minute; the hand and the running routine are then left
  // out.
  const { nowMin } = words
  // A width of zero counts as landscape.
  const isPortrait = faceSize.width > 0 && faceSize.width < faceSize.height
  // Side of the square that 1000 units cover on screen. A landscape area of 1120 by 700 pixels
  // gives min(700, 1000) = 700; one of 560 by 700 gives min(700, 500) = 500, since the side
  // margins need room too.
  const dialPx = Math.min(areaSize.height, areaSize.width / (isPortrait ? 1 : wideBox / 1000))
  // A height of zero does not count as a low screen, and portrait never puts the footer beside the
  // dial.
  const isBeside = !isPortrait && faceSize.height > 0 && faceSize.height < lowScreen
  // Follows the shorter side and never falls below 1: a face of 1920 by 1080 gives 1080 / 850,
  // about 1.27.
  const textScale = Math.max(1, Math.min(faceSize.width, faceSize.height) / usualScreen)
  const viewBox = isPortrait ? '0 0 1000 1000' : '-60 0 1120 1000'
  // In the middle of the screen where there is room, so that it keeps its place from day to day.
  const lowerBy = Math.min(faceSize.height - areaSize.height, areaSize.height - dialPx) / 2

  // The memos build on each other: new blocks lead to new rings, outlines and items. None of them
  // depends on the minute, so the passing of time alone does not rebuild the day.
  const day = useMemo(() => buildDialBlocks(dayTasks, dayWindow, prevDayTasks), [dayTasks, dayWindow, prevDayTasks])
  const rings = useMemo(() => buildFrameRings(frames, day.blocks), [frames, day])
  const bars = useMemo(() => buildRoutineRing(routines, routineCompletions), [routines, routineCompletions])
  const outlines = useMemo(() => frameItems(rings.frames), [rings])
  // The one list that hit testing, the listbox and the lookup of the selected item work on. What
  // is missing here cannot be selected.
  const items = useMemo(() => selectableItems(day.blocks, bars, outlines), [day, bars, outlines])

  // Blocks and routine bars come first; frames are considered only if those yield no default.
  const defaultOf = () => defaultItem(selectableItems(day.blocks, bars), nowMin) ?? defaultItem(items, nowMin)
  const selection = useDialSelection(date, props.isResting, defaultOf)
  // Looked up by id, so that the current version of the item is shown after its data changes. If
  // the item is gone, nothing counts as selected.
  const selected = items.find(({ id }) => id === selection.selected?.id) ?? null
  // The isAllDay mark is what the popup checks to tell these items from those with a place on the
  // dial.
  const allDay = useMemo(() => day.allDay.map(item => ({ ...item, isAllDay: true as const })), [day])
  // As it is now: it may have been ticked elsewhere.
  const popup =
    selection.popup &&
    ([...day.blocks, ...bars, ...allDay].find(({ id }) => id === selection.popup?.id) ?? selection.popup)

  // Finds the item beneath the pointer. The viewBox is centred on 500, 500 and the svg keeps its
  // proportions, so the middle of the element is the middle of the dial. Distances from there are
  // turned from pixels into units: with a dialPx of 500 a pixel is 2 units, and a point 100 pixels
  // to the right lies 200 units out.
  function itemUnder({ currentTarget, clientX, clientY }: MouseEvent) {
    // Read anew for each event, as scrolling and the lowering of the dial move the element.
    const { left, top, width, height } = currentTarget.getBoundingClientRect()
    const units = 1000 / dialPx
    const spot = spotOf((clientX - left - width / 2) * units, (clientY - top - height / 2) * units)
    return itemAt(items, spot, dialPx)
  }

  function hover(event: PointerEvent<SVGSVGElement>) {
    // A finger does not hover: its pointer events are left out here, and its tap arrives as a
    // click.
    if (event.pointerType === 'touch') return
    const item = itemUnder(event)
    // Null is passed on as well, so that leaving an item for an empty spot is noticed.
    selection.hover(item)
    event.currentTarget.style.cursor = item ? 'pointer' : ''
  }

  // Up to which minute the day is over: the present minute today, 1440 for a past day, 0 for one
  // still to come. At midnight nowMin is 0, which ?? keeps.
  const endedAt = nowMin ?? (dayIsPast ? 1440 : 0)
  const isSelected = (item: { id: unknown }) => item.id === selected?.id
  // The end is exclusive: of two bars that meet at 600, only the later one is running at minute
  // 600. Completed bars are passed over.
  const runningBar =
    nowMin === null ? undefined : bars.find(bar => bar.startMin <= nowMin && nowMin < bar.endMin && !bar.completed)
  // A selected routine takes the pill; with a task, a frame or nothing selected, it goes to the
  // running one.
  const namedBar = selected && isRoutine(selected) ? selected : runningBar
  // Minutes at which an hour label would be in the way. Missing ones are filtered out by type, so
  // a mark at minute 0 stays. They are joined into a string because DialClock is memoised: equal
  // strings compare as equal, while a new array would redraw it each time.
  const marks = [sky?.sun.sunriseMin, sky?.sun.sunsetMin, alarm?.mode === 'today' ? alarm.min : null]
  const dayName = formatDateForLocale(dayAtNoon(date), { weekday: 'long', month: 'long', day: 'numeric' }, language)
  return (
    // An enlarged window is too small for all of it: there the dial is as wide as that, and the rest is scrolled to.
    <div ref={face} className="relative flex h-full min-h-0 flex-col gap-3 short:max-sm:h-auto short:max-sm:pt-12">
      <div
        ref={area}
        className="relative min-h-0 grow short:max-sm:aspect-square"
        style={{ translate: `0 ${lowerBy}px` }}
      >
        {/* biome-ignore lint/a11y/useKeyWithClickEvents: by keys, the listbox does the same */}
        <svg
          role="img"
          aria-label={t('dial.aria', { date: dayName })}
          viewBox={viewBox}
          className="absolute inset-0 size-full"
          onPointerEnter={hover}
          onPointerMove={hover}
          onPointerLeave={() => selection.hover(null)}
          onClick={event => {
            // A click on an empty spot calls nothing, so the selection stays as it is.
            const item = itemUnder(event)
            if (item) selection.tap(item)
          }}
        >
          <defs>
            <filter id="dial-glow" x="-40%" y="-40%" width="180%" height="180%">
              <feGaussianBlur stdDeviation={6} />
            </filter>
          </defs>
          <DialClock
            use24HourClock={use24HourClock}
            isPortrait={isPortrait}
            marks={marks.filter(mark => typeof mark === 'number').join(' ')}
          />
          <SleepLayer spans={day.sleep} endedAt={endedAt} />
          {sky && <SkyLayer sky={sky} />}
          {alarm && (
            <AlarmMark alarm={alarm} time={words.formatTime(alarm.hhmm)} midnightLabel={hourLabel(0, use24HourClock)} />
          )}
          {hourlyWeather && <WeatherLayer hours={hourlyWeather} hasTemperatures={dialPx >= 520} />}
          {day.blocks
            .toSorted((a, b) => a.lane - b.lane)
            .map(block => (
              <TaskArc
                key={`${block.id} ${block.startMin}`}
                block={block}
                look={lookOf(block, endedAt, nowMin !== null)}
                isSelected={isSelected(block)}
              />
            ))}
          <FocusBand spans={focusSpans} date={date} />
          {outlines.map(frame => (
            <FrameOutline key={frame.id} frame={frame} dialPx={dialPx} isSelected={isSelected(frame)} />
          ))}
          {bars.map(bar => (
            <RoutineArc key={bar.id} bar={bar} isSelected={isSelected(bar)} />
          ))}
          {namedBar && dialPx > 0 && <RoutinePill bar={namedBar} room={(areaSize.width / dialPx) * 500} />}
        </svg>
        {nowMin !== null && <NowHand minute={nowMin} viewBox={viewBox} />}
        <div className="pointer-events-none absolute inset-0 m-auto" style={{ width: dialPx, height: dialPx }}>
          <CentreTexts
            date={date}
            dialPx={dialPx}
            now={now}
            words={words}
            selected={selected}
            blocks={day.blocks}
            frames={rings.frames}
            onStepDay={props.onStepDay}
            onGoToday={props.onGoToday}
            chromeVisible={chromeVisible}
          />
          {props.corners(dialPx)}
          <DialListbox
            ref={selection.listbox}
            items={items}
            selected={selected}
            words={words}
            select={selection.select}
            selectDefault={selection.selectDefault}
            open={selection.open}
            hasPopup={popup !== null}
          />
        </div>
      </div>
      <DialFooter
        allDay={allDay}
        onOpen={selection.open}
        width={faceSize.width}
        textScale={textScale}
        isPortrait={isPortrait}
        isBeside={isBeside}
        totals={day}
        focusMinutes={focusSpans.reduce((sum, span) => sum + span.endMin - span.startMin, 0)}
        routinesDone={bars.filter(bar => bar.completed).length}
        routineCount={bars.length}
        framesPercent={rings.percent}
      />
      {popup && <DialTaskPopup item={popup} words={words} actions={actions} onClose={selection.close} />}
    </div>
  )
}
