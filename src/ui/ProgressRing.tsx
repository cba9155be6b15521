interface ProgressRingProps {
  /** The side of the square around the ring, in which the other measures count. */
  size: number
  radius: number
  strokeWidth: number
  /** From 0 to 1. */
  progress: number
  color: string
  className?: string
}

/** A ring that fills clockwise from the top. */
export function ProgressRing({ size, radius, strokeWidth, progress, color, className = '' }: ProgressRingProps) {
  const circle = { cx: size / 2, cy: size / 2, r: radius, fill: 'none', strokeWidth }
  return (
    <svg
      width={size}
      height={size}
      viewBox={`0 0 ${size} ${size}`}
      aria-hidden="true"
      className={`-rotate-90 ${className}`}
    >
      <circle {...circle} className="stroke-line" />
      {progress > 0 && (
        <circle {...circle} stroke={color} pathLength={1} strokeDasharray={`${progress} 1`} strokeLinecap="round" />
      )}
    </svg>
  )
}
