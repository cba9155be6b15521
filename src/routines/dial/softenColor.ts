/** The calm form of a colour, as the day dial draws tasks and frames. What is no "#rrggbb" becomes the colour of effort. */
export function softenColorHex(color: string, maxSaturation: number, lightness: number): string {
  if (!/^#[0-9a-f]{6}$/i.test(color)) return '#93c5fd'
  const [red = 0, green = 0, blue = 0] = [1, 3, 5].map(at => Number.parseInt(color.slice(at, at + 2), 16) / 255)
  const [high, low] = [Math.max(red, green, blue), Math.min(red, green, blue)]
  const range = high - low
  const saturation = range && range / (1 - Math.abs(high + low - 1))
  const sixths =
    range === 0
      ? 0
      : high === red
        ? (green - blue) / range
        : high === green
          ? 2 + (blue - red) / range
          : 4 + (red - green) / range

  const reach = Math.min(saturation, maxSaturation) * Math.min(lightness, 1 - lightness)
  const channel = (offset: number) => {
    const place = (offset + sixths * 2 + 12) % 12
    const value = lightness - reach * Math.max(-1, Math.min(place - 3, 9 - place, 1))
    return Math.round(value * 255)
      .toString(16)
      .padStart(2, '0')
  }
  return `#${channel(0)}${channel(8)}${channel(4)}`
}
