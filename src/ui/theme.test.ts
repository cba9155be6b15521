import { readFileSync } from 'node:fs'
import { expect, it } from 'vitest'

const css = readFileSync(new URL('theme.css', import.meta.url), 'utf8')

/** The relative luminance of WCAG 2. */
function luminance(hex: string): number {
  const [red = 0, green = 0, blue = 0] = [1, 3, 5].map(at => {
    const channel = Number.parseInt(hex.slice(at, at + 2), 16) / 255
    return channel <= 0.04045 ? channel / 12.92 : ((channel + 0.055) / 1.055) ** 2.4
  })
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue
}

function contrast(one: string, other: string): number {
  const [dark = 0, light = 0] = [luminance(one), luminance(other)].sort((a, b) => a - b)
  return (light + 0.05) / (dark + 0.05)
}

it.each(['light', 'dark'])('can be read on every ground, %s', palette => {
  const colours = new Map(
    [...css.matchAll(/--color-([\w-]+): light-dark\((#\w+), (#\w+)\)/g)].map(([, name, light, dark]) => [
      name,
      palette === 'light' ? light : dark,
    ]),
  )
  const colour = (name: string) => colours.get(name) ?? expect.fail(`no colour "${name}"`)
  const tooFaint = ['ink', 'soft', 'accent', 'gold', 'green', 'red', 'purple'].flatMap(text =>
    ['ground', 'surface', 'well', 'accent-well']
      .map(ground => ({ text, ground, ratio: contrast(colour(text), colour(ground)) }))
      .filter(({ ratio }) => ratio < 4.5),
  )
  expect(tooFaint).toEqual([])
  expect(contrast(colour('on-accent'), colour('accent'))).toBeGreaterThan(4.5)
  expect(contrast(colour('on-accent'), colour('accent-strong'))).toBeGreaterThan(4.5)
  expect(contrast(colour('edge'), colour('surface'))).toBeGreaterThan(3)
})
