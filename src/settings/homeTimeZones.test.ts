/*
 * Checks the labels of time zones and the order of the choices for the home zone, including zones
 * that the list lacks.
 */
import { expect, test } from 'vitest'
import { t } from '../../tests/english'
import { homeTimeZoneChoices, homeTimeZones, timeZoneLabel } from './homeTimeZones'

test('a zone is shown with its name and, where it has one, its label', () => {
  // Without a label the name stands alone, with its underscore turned into a space.
  expect(timeZoneLabel(t, 'Asia/Hong_Kong')).toBe('Asia/Hong Kong')
  expect(timeZoneLabel(t, 'America/Phoenix')).toBe('America/Phoenix — Arizona (no DST)')
})

test.each([
  ['both listed', 'Asia/Tokyo', 'Europe/Paris', []],
  ['both unlisted', 'Asia/Kathmandu', 'Europe/Oslo', ['Asia/Kathmandu', 'Europe/Oslo']],
  ['listed by another name', 'Asia/Calcutta', 'Asia/Kolkata', []],
  ['the same unlisted zone', 'Europe/Oslo', 'Europe/Oslo', ['Europe/Oslo']],
])('unlisted zones stand first: %s', (_, current, device, first) => {
  // The device's zone is passed in, so the outcome does not depend on the machine; in the fourth
  // row two equal zones give one entry.
  expect(homeTimeZoneChoices(current, device)).toEqual([...first, ...homeTimeZones])
})
