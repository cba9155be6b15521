interface ProgressBarProps {
  /** Whole percent. */
  value: number
  className?: string
}

/** Shows how far something has come; the figure itself stands beside it. */
export const ProgressBar = ({ value, className = '' }: ProgressBarProps) => (
  <span aria-hidden className={`block h-1.5 overflow-hidden rounded-full bg-well ${className}`}>
    <span
      className={`block h-full rounded-full transition-[width] duration-calm ${value === 100 ? 'bg-green' : 'bg-accent'}`}
      style={{ width: `${value}%` }}
    />
  </span>
)
