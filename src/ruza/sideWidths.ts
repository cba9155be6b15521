/** In pixels. */
export const seamWidth = 2
const barsWidth = 44

interface SidesInput {
  /** The width of the whole view. */
  width: number
  /** The width of the column with the hours, which belongs to the plan. */
  gutter: number
  isBalanced: boolean
  isPlanWide: boolean
}

/** How wide the two sides of a phone's view are. The narrow one has room for bars alone. */
export function sideWidths({ width, gutter, isBalanced, isPlanWide }: SidesInput): { plan: number; deed: number } {
  const free = Math.max(0, width - gutter - seamWidth)
  const planned = isBalanced ? Math.floor(free / 2) : isPlanWide ? Math.max(0, free - barsWidth) : barsWidth
  const deed = isBalanced ? free - planned : isPlanWide ? barsWidth : Math.max(0, free - barsWidth)
  return { plan: gutter + planned, deed }
}
