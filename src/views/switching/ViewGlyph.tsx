/*
 * Draws a small picture for each view from a table of rectangles, which the component turns into
 * SVG.
 */
import type { DesktopView, PhoneView } from '../../core'

/** Left, top, width, height and strength, on a field of 20 by 20. */
type Bar = [number, number, number, number, number]

/**
 * The strengths go top left, top right, bottom left, bottom right: index 1 gives x 11 and y 2,
 * index 2 gives x 2 and y 11.
 */
const square = (strengths: [number, number, number, number]): Bar[] =>
  strengths.map((strength, index) => [index % 2 ? 11 : 2, index < 2 ? 2 : 11, 7, 7, strength])

/**
 * Within one picture no two bars may share a left and top, as these form the React key. In the
 * week the seventh bar starts at 1 + 6 × 2.7 = 17.2 and ends at 19, inside the field.
 */
const glyphs: Record<DesktopView | PhoneView, Bar[]> = {
  multi: [[3, 3, 14, 14, 1]],
  day: [
    [2, 2, 4, 16, 1],
    [8, 2, 4, 16, 0.6],
    [14, 2, 4, 16, 0.3],
  ],
  week: [0.5, 1, 1, 1, 1, 1, 0.5].map((strength, day) => [1 + day * 2.7, 3, 1.8, 14, strength]),
  month: square([1, 1, 1, 1]),
  sched: [
    [2, 2, 9, 3, 1],
    [2, 6.5, 16, 3, 0.5],
    [2, 11, 9, 3, 1],
    [2, 15.5, 16, 3, 0.5],
  ],
  ruza: [
    [2, 2, 10, 7, 1],
    [2, 11, 10, 7, 0.7],
    [14, 2, 4, 4, 0.55],
    [14, 8, 4, 10, 0.55],
  ],
  grid: square([1, 0.75, 0.5, 0.3]),
  list: [
    [2, 2, 2, 16, 1],
    [7, 3, 11, 3.5, 1],
    [7, 8.5, 8, 3.5, 0.7],
    [7, 14, 5, 3.5, 0.45],
  ],
}

export function ViewGlyph({ view, size }: { view: DesktopView | PhoneView; size: number }) {
  return (
    <svg width={size} height={size} viewBox="0 0 20 20" fill="#fe8b00" aria-hidden="true">
      {glyphs[view].map(([x, y, width, height, opacity]) => (
        <rect key={`${x} ${y}`} x={x} y={y} width={width} height={height} rx={0.8} opacity={opacity} />
      ))}
    </svg>
  )
}
