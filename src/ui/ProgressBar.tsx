interface ProgressBarProps {
  /** Percent. */
  value: number
  /** Green at the end, and until then the accent, if left out. */
  color?: string
  className?: string
}

/** Shows how far something has come; the figure itself stands beside it. */
export const ProgressBar = ({ value, color, className = '' }: ProgressBarProps) => (
  <span aria-hidden className={`block h-1.5 overflow-hidden rounded-full bg-well ${className}`}>
    <span
      className={`block h-full rounded-full transition-[width] duration-calm ${value === 100 ? 'bg-green' : 'bg-accent'}`}
      style={{ width: `${Math.min(100, value)}%`, backgroundColor: color }}
    />
  </span>
)
