/*
 * Checks the wording of a comparison against the real English texts, so a changed translation can
 * fail here too. The local describe runs Dos through the comparison and returns chips, timing rows
 * and measured rows as plain text.
 */
import i18next from 'i18next'
import { expect, it } from 'vitest'
import english from '../../public/locales/en/translation.json'
import { compareRuzaAttempts, ruzaComparisonFlags } from './comparison'
import { aDo } from './dos.fixture'
import type { RuzaRecord } from './records'
import { describeMeasuredRows, describeSummaryChips, describeTimingRows, formatOffsetAmount } from './summary'

// Has to finish before the cases run, or the keys would have no texts.
await i18next.init({ lng: 'en', resources: { en: { translation: english } } })
const { t } = i18next

/** What is said of Dos beside a plan from 09:00 to 10:00. */
function describe(...dos: RuzaRecord[]) {
  const meta = compareRuzaAttempts({ date: '2024-05-01', startTime: '09:00', duration: 60 }, dos)
  const { comparison } = meta
  return {
    chips: describeSummaryChips(comparison ? ruzaComparisonFlags(comparison) : [], comparison, t).map(
      ({ text }) => text,
    ),
    timing: describeTimingRows(comparison, t).map(({ text }) => text),
    measured: describeMeasuredRows(comparison, meta, t).map(({ key, text }) => `${key} ${text}`),
  }
}

// 1530 minutes are a day and 90 minutes; the hours are cut to 1 and the last 30 minutes dropped.
it.each([
  [0, '0 min'],
  [-45, '45 min'],
  [60, '1h'],
  [1439, '23h 59m'],
  [1440, '1d'],
  [1530, '1d 1h'],
])('writes an offset of %i minutes as "%s"', (minutes, text) => {
  expect(formatOffsetAmount(minutes, t)).toBe(text)
})

// Being 45 minutes early at both ends still gives the chip "On plan", whereas 10 minutes late at
// the start is already named.
it.each([
  ['08:15–09:15', ['On plan'], ['Started 45 min early', 'Finished 45 min early', 'On estimate']],
  ['09:10–10:00', ['Started late'], ['Started 10 min late', 'Finished on time', '10 min shorter']],
  ['09:00–11:30', ['Finished late', 'Ran long'], ['Started on time', 'Finished 1h 30m late', '1h 30m over plan']],
])('tells how %s was beside the plan', (times, chips, timing) => {
  expect(describe(aDo('a', times))).toMatchObject({ chips, timing })
})

it('compares nothing while a time is missing, but tells what was measured', () => {
  // The 20 minutes come from the first Do alone.
  expect(describe(aDo('a', '09:00–09:20'), aDo('b', null))).toEqual({
    chips: ['Time to add', 'Several sessions'],
    timing: ['Actual start/end not fully recorded.'],
    measured: ['recordedMinutes 20 min', 'elapsedMinutes 20 min', 'gapMinutes 0 min', 'overlapMinutes 0 min'],
  })
})

it('leaves estimated times out, and what would depend on them', () => {
  // Gap and overlap are left out, not shown as 0, as they would depend on the estimated hour.
  const estimated = aDo('b', '10:00–11:00', { timingBasis: 'planDuration' })
  expect(describe(aDo('a', '09:00–09:20'), estimated)).toEqual({
    chips: [],
    timing: [],
    measured: ['recordedMinutes 20 min', 'elapsedMinutes 20 min'],
  })
  expect(describe(estimated).measured).toEqual([])
})
