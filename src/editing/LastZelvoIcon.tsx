interface LastZelvoIconProps {
  size?: number
  className?: string
  /** Announced with the picture, where no text stands beside it. */
  title?: string
}

const places = [0, 1, 2, 3, 4]

/** The badge of what the sibling app lastZELVO has added. */
export const LastZelvoIcon = ({ size = 12, className, title }: LastZelvoIconProps) => (
  <svg
    viewBox="0 0 24 24"
    width={size}
    height={size}
    className={className}
    role={title && 'img'}
    aria-label={title}
    aria-hidden={!title}
  >
    {title && <title>{title}</title>}
    {places.map(row =>
      places.map(column => (
        <rect
          key={`${row} ${column}`}
          x={1.5 + 4.5 * column}
          y={1.5 + 4.5 * row}
          width={3}
          height={3}
          rx={0.9}
          fill={column === 1 ? '#3DDC84' : 'currentColor'}
          opacity={column === 1 ? 1 : 0.35}
        />
      )),
    )}
  </svg>
)
