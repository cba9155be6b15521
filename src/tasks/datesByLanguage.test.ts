/*
 * Compares the date, time and repetition labels of the app with hand-written texts, language by
 * language. The translations are read from the public locales folder and given to a fresh i18next
 * instance, so that a change of wording in a translation file shows up here too. The label
 * functions take that instance's `t` and the language, and their results are compared as one array
 * with the row.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { createInstance } from 'i18next'
import { expect, it } from 'vitest'
import { dayAtNoon } from '../lib/civilDate'
import { formatDateRangeLabel } from '../lib/dateLabels'
import { firstWeekday } from '../lib/firstWeekday'
import { formatTimeOfDay, relativeDayWord } from '../lib/localeText'
import { formatRecurrenceLabel } from './recurrenceLabels'

const folder = new URL('../../public/locales/', import.meta.url)
/**
 * The rules below take their day from this date: the 11th for the monthly label, March 11 for the
 * yearly one.
 */
const startDate = '2026-03-11'

/**
 * The columns stand in the order of the calls in the test below. The weekly rule is given as [0,
 * 1], Sunday and Monday, and its label follows the last column, the first weekday: "Sun & Mon"
 * with 0, "Mo und So" with 1.
 */
const rows: [language: string, ...(string | number)[]][] = [
  [
    'en',
    'Mar 9–15, 2026',
    'Dec 28, 2026 – Jan 3, 2027',
    'Weekly on Sun & Mon',
    'Monthly on the 11th',
    'Yearly on March 11 until May 2',
    'Tomorrow',
    '15:05',
    '3:05 PM',
    0,
  ],
  [
    'de',
    '9.–15. Mär 2026',
    '28. Dez 2026 – 3. Jan 2027',
    'Wöchentlich am Mo und So',
    'Monatlich am 11.',
    'Jährlich am 11. März bis 2. Mai',
    'Morgen',
    '15:05',
    '3:05 PM',
    1,
  ],
  [
    'es',
    '9–15 de mar de 2026',
    '28 de dic de 2026 – 3 de ene de 2027',
    'Cada semana: lun y dom',
    'Cada mes el día 11',
    'Cada año el 11 de marzo hasta 2 may',
    'Mañana',
    '15:05',
    '3:05 p. m.',
    1,
  ],
  [
    'fr',
    '9–15 mars 2026',
    '28 déc. 2026 – 3 janv. 2027',
    'Toutes les semaines le lun. et dim.',
    'Tous les mois le 11e',
    'Tous les ans le 11 mars jusqu’au 2 mai',
    'Demain',
    '15:05',
    '3:05 PM',
    1,
  ],
  [
    'it',
    '9–15 mar 2026',
    '28 dic 2026 – 3 gen 2027',
    'Ogni settimana: lun e dom',
    'Ogni mese il giorno 11',
    'Ogni anno il giorno 11 marzo fino al 2 mag',
    'Domani',
    '15:05',
    '3:05 PM',
    1,
  ],
  [
    'pl',
    '9–15 mar 2026',
    '28 gru 2026 – 3 sty 2027',
    'Co tydzień: pon. i niedz.',
    'Co miesiąc: 11. dzień miesiąca',
    'Co rok: 11 marca do 2 maj',
    'Jutro',
    '15:05',
    '3:05 PM',
    1,
  ],
  [
    'pt-BR',
    '9–15 de mar. de 2026',
    '28 de dez. de 2026 – 3 de jan. de 2027',
    'Toda semana: dom. e seg.',
    'Todo mês no dia 11',
    'Todo ano em 11 de março até 2 de mai.',
    'Amanhã',
    '15:05',
    '3:05 PM',
    0,
  ],
  [
    'pt-PT',
    '9–15 de mar. de 2026',
    '28 de dez. de 2026 – 3 de jan. de 2027',
    'Todas as semanas: domingo e segunda',
    'Todos os meses no dia 11',
    'Todos os anos a 11 de março até 2/05',
    'Amanhã',
    '15:05',
    '3:05 p.m.',
    0,
  ],
  [
    'uk',
    '9–15 бер. 2026',
    '28 груд. 2026 – 3 січ. 2027',
    'Щотижня: пн і нд',
    'Щомісяця 11-го числа',
    'Щороку 11 березня до 2 трав.',
    'Завтра',
    '15:05',
    '3:05 пп',
    1,
  ],
  [
    'zh-CN',
    '2026年3月9日至15日',
    '2026年12月28日至2027年1月3日',
    '每周：周一和周日',
    '每月11日',
    '每年3月11日，直到5月2日',
    '明天',
    '15:05',
    '下午3:05',
    1,
  ],
]

// A new folder of translations fails here until it has a row. Both sides are sorted, so the order
// of the rows is free.
it('has a row for each language', () => {
  expect(rows.map(([language]) => language).toSorted()).toEqual(readdirSync(folder).toSorted())
})

it.each(rows)('tells dates and rules in %s', async (language, ...expected) => {
  const translation = JSON.parse(readFileSync(new URL(`${language}/translation.json`, folder), 'utf8'))
  const texts = createInstance()
  // Without `escapeValue: false`, i18next would escape inserted values for HTML, and a slash as in
  // "2/05" would come out as an entity.
  await texts.init({ lng: language, resources: { [language]: { translation } }, interpolation: { escapeValue: false } })
  const { t } = texts
  const range = (...days: string[]) => formatDateRangeLabel(days.map(dayAtNoon), t, language)
  // A new call needs its expected value at the same position in each row.
  expect([
    range('2026-03-09', '2026-03-15'),
    range('2026-12-28', '2027-01-03'),
    formatRecurrenceLabel({ type: 'weekly', daysOfWeek: [0, 1] }, t, language),
    formatRecurrenceLabel({ type: 'monthly', startDate }, t, language),
    formatRecurrenceLabel({ type: 'yearly', startDate, endDate: '2028-05-02' }, t, language),
    relativeDayWord(1, language),
    formatTimeOfDay('15:05', language, true),
    // The platform's blanks differ with its version.
    formatTimeOfDay('15:05', language, false).replace(/\s/g, ' '),
    firstWeekday(language),
  ]).toEqual(expected)
})
