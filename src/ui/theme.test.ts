/*
 * Reads the colour pairs out of theme.css and checks, for the light and the dark palette, that
 * text stands out from its grounds. A colour that the pattern doesn't find fails the test by name.
 */
import { readFileSync } from 'node:fs'
import { expect, it } from 'vitest'
import { contrast } from '../lib/contrast'

const css = readFileSync(new URL('theme.css', import.meta.url), 'utf8')

it.each(['light', 'dark'])('can be read on every ground, %s', palette => {
  const colours = new Map(
    [...css.matchAll(/--color-([\w-]+): light-dark\((#\w+), (#\w+)\)/g)].map(([, name, light, dark]) => [
      name,
      palette === 'light' ? light : dark,
    ]),
  )
  const colour = (name: string) => colours.get(name) ?? expect.fail(`no colour "${name}"`)
  // Pairs each text colour with each ground, 28 in all, and keeps those below 4.5, so that a
  // failure lists them together with their ratios.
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
