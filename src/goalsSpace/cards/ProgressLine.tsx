/**
 * Draws a bar hidden from screen readers, its fill as wide as the progress times 100, so 0.25
 * fills 25%.
 */
interface ProgressLineProps {
  /** From 0 to 1. */
  progress: number
  color: string
}

/** The figure itself stands beside it. */
export const ProgressLine = ({ progress, color }: ProgressLineProps) => (
  <span aria-hidden className="block h-1.5 overflow-hidden rounded-full bg-well">
    <span
      className="block h-full rounded-full transition-[width] duration-calm"
      style={{ width: `${progress * 100}%`, backgroundColor: color }}
    />
  </span>
)
