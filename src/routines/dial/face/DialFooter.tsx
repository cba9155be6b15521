import { memo } from 'react'
import { useElementSize } from '../../../ui/useElementSize'
import { AllDayStrip } from './AllDayStrip'
import { Legend, type LegendProps } from './Legend'
import type { AllDayItem } from './useDialSelection'

interface DialFooterProps extends Omit<LegendProps, 'ref' | 'className'> {
  allDay: AllDayItem[]
  onOpen(item: AllDayItem): void
  /** Of the whole face, in pixels. */
  width: number
  /** On a wall, its texts are as much larger. */
  textScale: number
  isPortrait: boolean
  /** On a phone held sideways, it stands beside the dial. */
  isBeside: boolean
}

const gap = 32
/** For the heading, and for each item; in pixels, at the usual size. */
const [headWidth, itemWidth] = [80, 110]
const itemsBeside = 4

/** What the day is made of: beneath the dial, in as few lines as the screen allows. */
export const DialFooter = memo(function DialFooter({
  allDay,
  onOpen,
  width,
  textScale,
  isPortrait,
  isBeside,
  ...figures
}: DialFooterProps) {
  const [legend, { width: legendWidth }] = useElementSize<HTMLDListElement>()
  const half = (width - gap) / 2
  const fitsHalf = legendWidth + 64 <= half
  const track = Math.min(legendWidth + 64, fitsHalf ? half : (width - legendWidth) / 2 - gap)
  const isStacked = isPortrait || allDay.length === 0 || track < (headWidth + itemWidth) * textScale
  const roomIn = (pixels: number) => Math.max(1, Math.floor((pixels / textScale - headWidth) / itemWidth))

  const [look, stripLook, legendLook] = isBeside
    ? [
        'pointer-events-none absolute inset-x-0 bottom-0 flex flex-row-reverse items-end justify-between',
        'pointer-events-auto flex-col items-end',
        'mr-auto grid',
      ]
    : isStacked
      ? [
          // The dial keeps its place on a day that needs fewer lines.
          `grid grid-cols-1 justify-items-center gap-3 ${isPortrait ? 'min-h-[9em] content-end short:max-sm:min-h-0' : ''}`,
          'flex-wrap items-center justify-center',
          isPortrait ? 'grid grid-cols-[auto_auto]' : 'flex flex-wrap justify-center',
        ]
      : [
          `grid items-center gap-8 ${fitsHalf ? 'grid-cols-2' : 'grid-cols-[1fr_auto_1fr]'}`,
          '-my-2 items-center justify-end',
          'flex flex-wrap',
        ]
  const room = isBeside ? itemsBeside : isStacked ? roomIn(width) * (isPortrait ? 2 : 1) : roomIn(track)
  return (
    // Positioned, as the dial is lowered into it: its buttons stay on top.
    <footer className={`${isBeside ? '' : 'relative'} ${look}`} style={{ fontSize: `${0.875 * textScale}rem` }}>
      {allDay.length > 0 && <AllDayStrip items={allDay} room={room} onOpen={onOpen} className={stripLook} />}
      <Legend ref={legend} {...figures} className={legendLook} />
    </footer>
  )
})
