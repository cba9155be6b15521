interface DialIconProps {
  x: number
  y: number
  /** Drawn on 24 by 24 units. */
  path: string
  scale?: number
  strokeWidth?: number
}

/** A sign in the colour of what it stands for. */
export const DialIcon = ({ x, y, path, scale = 0.9, strokeWidth = 2 }: DialIconProps) => (
  <path d={path} transform={`translate(${x} ${y}) scale(${scale}) translate(-12 -12)`} strokeWidth={strokeWidth} />
)
