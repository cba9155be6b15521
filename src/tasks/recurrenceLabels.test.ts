/*
 * Holds rule labels to exact texts twice: once without a translator, where the built-in English is
 * used, and once through i18next with the app's English locale file, so it shows where the two
 * wordings agree and where they differ. The picker's choices for one date are checked by label and
 * order, and one of them by its value.
 */
import i18next from 'i18next'
import { describe, expect, it } from 'vitest'
import english from '../../public/locales/en/translation.json'
import { formatRecurrenceLabel, recurrenceChoices } from './recurrenceLabels'
import type { Repetition } from './ruleChanges'

await i18next.init({
  lng: 'en',
  resources: { en: { translation: english } },
  interpolation: { escapeValue: false },
})
const { t } = i18next

describe('the label of a rule', () => {
  const startDate = '2025-06-05'
  // Each row has a rule, its built-in text and, only where it differs, the translated one.
  const rules: [Repetition | null, string, string?][] = [
    [null, 'None', 'No repeat'],
    [{ type: 'weekly', daysOfWeek: [3, 0] }, 'Weekly on Sun, Wed', 'Weekly on Sun & Wed'],
    [{ type: 'biweekly', startDate }, 'Every 2 weeks on Thu'],
    [{ type: 'weekly' }, 'Every week'],
    [{ type: 'monthly', monthDay: 22 }, 'Monthly on the 22nd'],
    [{ type: 'monthly', monthDay: 13 }, 'Monthly on the 13th'],
    [{ type: 'monthly', monthWeekday: { week: 2, day: 5 } }, 'Monthly on the 2nd Friday'],
    [{ type: 'yearly', startDate, maxOccurrences: 3 }, 'Yearly on June 5 (3 times)'],
    [{ type: 'daily', endDate: '2025-07-01', maxOccurrences: 3 }, 'Every day until Jul 1'],
  ]
  it.each(rules)('%o is "%s"', (rule, english, translated = english) => {
    expect(formatRecurrenceLabel(rule)).toBe(english)
    expect(formatRecurrenceLabel(rule, t, 'en')).toBe(translated)
  })

  // Only the language is German here; the sentence stays English. With Monday first, Wednesday is
  // 2 days into the week and Sunday 6.
  it('begins with the first day of the language’s week', () => {
    expect(formatRecurrenceLabel({ type: 'weekly', daysOfWeek: [0, 3] }, t, 'de')).toBe('Weekly on Mi und So')
  })
})

it('offers the repetitions that fit a date', () => {
  const choices = recurrenceChoices('2025-03-30')
  expect(choices.map(choice => choice.label)).toEqual([
    'None',
    'Every day',
    'Every weekend (Sat-Sun)',
    'Every week on Sunday',
    'Every 2 weeks on Sunday',
    'Monthly on the 30th',
    'Monthly on the 5th Sunday',
    'Yearly on March 30',
  ])
  // Sundays in March 2025 fall on 2, 9, 16, 23 and 30, hence week 5 and day 0.
  expect(choices[6]?.value).toEqual({ type: 'monthly', monthDay: null, monthWeekday: { week: 5, day: 0 } })
})
