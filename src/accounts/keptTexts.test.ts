/*
 * Plays one round of a shared device on a map that stands in for the store: Ann leaves, Bob comes
 * and goes, somebody writes while signed out, and Ann returns. Each row gives a key, Ann's text,
 * the guest's text and what she must find at the end, so that both the putting away and the
 * joining of handOver are covered.
 */
import { expect, it } from 'vitest'
import { handOver } from './keptTexts'

const at = (hour: number) => `2025-03-04T0${hour}:00:00.000Z`
const headings = { b1: 'Anytime', b2: 'Someday' }

it.each<[string, string, string | object, string | object, string | object]>([
  [
    'notes on other appointments, and on the same one',
    'dar-adarave-event-notes',
    { swim: { text: 'Towel' }, lunch: { text: 'Ann pays' } },
    { swim: { text: 'Goggles' }, walk: { text: 'Boots' } },
    { swim: { text: 'Goggles\n\nTowel' }, walk: { text: 'Boots' }, lunch: { text: 'Ann pays' } },
  ],
  [
    'a heading that was changed later, and notes of both',
    'dar-adarave-bucket-config',
    { headings: { ...headings, b1: 'Ideas' }, notes: 'Sail', updatedAt: at(7) },
    { headings: { ...headings, b1: 'Dreams' }, notes: 'Fly', updatedAt: at(8) },
    { headings: { ...headings, b1: 'Dreams' }, notes: 'Sail\n\nFly', updatedAt: at(8) },
  ],
  [
    'nothing of a planner in which nobody has written',
    'dar-adarave-daily-note-template',
    '## Mood',
    '## Quick Notes\n## Thoughts\n## Accomplished\n## Tasks\n',
    '## Mood',
  ],
  ['one of two places', 'dar-adarave-weather-zip', '10115', '80331', '10115'],
])('gives back to an account its own with %s', (_, key, own, guest, joined) => {
  const written = (value: string | object) => (typeof value === 'string' ? value : JSON.stringify(value))
  const texts = new Map([[key, written(own)]])
  function change(from: string | null, to: string | null) {
    // The answer is complete before the first change is applied, so the order of its entries does
    // not matter; null means that the name goes.
    for (const [name, text] of Object.entries(handOver(name => texts.get(name) ?? null, [key], from, to))) {
      if (text === null) texts.delete(name)
      else texts.set(name, text)
    }
  }
  change('ann', null)
  // Nobody who comes next may see Ann's text under its usual name.
  expect(texts.has(key)).toBe(false)
  change(null, 'bob')
  change('bob', null)
  texts.set(key, written(guest))
  change(null, 'ann')
  const { [key]: present, ...others } = Object.fromEntries(texts)
  expect(typeof joined === 'string' ? present : JSON.parse(present ?? '')).toEqual(joined)
  // No name under hush-kept: may be left over, neither Ann's nor Bob's.
  expect(others).toEqual({})
})
