/** From 0 to 255. */
const channelsOf = (hex: string) => [1, 3, 5].map(at => Number.parseInt(hex.slice(at, at + 2), 16))

/** The relative luminance of WCAG 2. */
function luminance(hex: string): number {
  const [red = 0, green = 0, blue = 0] = channelsOf(hex).map(channel => {
    const share = channel / 255
    return share <= 0.04045 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4
  })
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue
}

/** Of two colours as "#rrggbb"; text needs 4.5 to be read by everybody. */
export function contrast(one: string, other: string): number {
  const [dark = 0, light = 0] = [luminance(one), luminance(other)].sort((a, b) => a - b)
  return (light + 0.05) / (dark + 0.05)
}

const toHex = (channels: number[]) =>
  `#${channels.map(channel => Math.floor(channel).toString(16).padStart(2, '0')).join('')}`

const darkened = (hex: string, percent: number) =>
  toHex(channelsOf(hex).map(channel => (channel * (100 - percent)) / 100))

/** With this share of another colour in it, from 0 to 1. Both are "#rrggbb". */
export function blended(hex: string, other: string, share: number): string {
  const others = channelsOf(other)
  return toHex(channelsOf(hex).map((channel, at) => channel + ((others[at] ?? 0) - channel) * share))
}

const grounds = new Map<string, string>()

/** The colour, darkened no further than white text on it needs for a contrast. What isn't "#rrggbb" stays as it is. */
export function groundOfWhiteText(color: string, ratio: number): string {
  const key = `${color} ${ratio}`
  const known = grounds.get(key)
  if (known) return known
  let percent = 0
  while (contrast('#ffffff', darkened(color, percent)) < ratio) percent++
  const ground = percent > 0 ? darkened(color, percent) : color
  grounds.set(key, ground)
  return ground
}
