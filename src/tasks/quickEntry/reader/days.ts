import {
  addDays,
  addMonthsClamped,
  dayAtNoon,
  isValidCivilDate,
  toDateKey,
  weekdayOfDate,
} from '../../../lib/civilDate'
import { monthNames, nextWeekdayAfter, ordinalSuffix, shortName, weekdayNames } from '../words'
import { type Kind, partsOfDay } from './kinds'
import {
  alone,
  among,
  as,
  before,
  behind,
  capital,
  either,
  end,
  first,
  form,
  here,
  inEnglish,
  inUndatedTitle,
  isName,
  list,
  noName,
  notBefore,
  notBehind,
  optional,
  row,
  things,
  touching,
  unless,
  where,
  word,
} from './pieces'
import { type Reading, rule, unclear, type Weight } from './reading'
import type { Title } from './title'

// Days: from "tomorrow" and "am 24." to "freitag nächste Woche".

// What they mean

/** A day that was named, with the label of its chip. Null is a day that doesn't exist. */
interface Named {
  date: string | null
  label: string
}

/** Weeks begin on Mondays here. */
const inWeekOf = (date: string, weekday: number) =>
  addDays(date, ((weekday + 6) % 7) - (((weekdayOfDate(date) ?? 0) + 6) % 7))

/** The next day with this number. */
const dayOfNumber = (number: number, { today }: Title): Named => {
  const [year = 0, month = 1] = today.split('-').map(Number)
  const dates = Array.from({ length: 3 }, (_, later) => toDateKey(new Date(year, month - 1 + later, number, 12)))
  const date = dates.find(each => each >= today && Number(each.slice(8)) === number) ?? null
  return { date, label: `The ${number}${ordinalSuffix(number)}` }
}

/** Without a year the date lies ahead: in this year or the next. */
function dated(month: number, number: number, year: number | undefined, { today }: Title): Named {
  const thisYear = Number(today.slice(0, 4))
  const date = (year ? [year] : [thisYear, thisYear + 1])
    .map(each => [each, month, number].map(part => String(part).padStart(2, '0')).join('-'))
    .find(each => isValidCivilDate(each) && (year || each >= today))
  const label = `${shortName(monthNames[month - 1] ?? '')} ${number}`
  return { date: date ?? null, label: date?.startsWith(String(thisYear)) ? label : `${label}, ${date?.slice(0, 4)}` }
}

/** Each unit of the lists in days or in months. */
const units: [days: number, months: number, name: string][] = [
  [1, 0, 'day'],
  [7, 0, 'week'],
  [0, 1, 'month'],
  [0, 12, 'year'],
  [14, 0, 'fortnight'],
]

/** So much later. */
function after(count: number, unit: number, { today, traits }: Title): Named | null {
  const [days, months, name] = units[unit] ?? [0, 0, '']
  if (count < 1 || count > 365) return null
  const [year = 0, month = 1, number] = today.split('-').map(Number)
  const date =
    traits.includes('monthsRunOn') && months
      ? toDateKey(new Date(year, month - 1 + count * months, number, 12))
      : toDateKey(addMonthsClamped(dayAtNoon(addDays(today, count * days)), count * months))
  return { date, label: `In ${count} ${name}${count === 1 ? '' : 's'}` }
}

/** The day beside its weekday; with another one, neither can be meant. */
const onWeekday = (day: Named, weekday: number): Named =>
  day.date && weekdayOfDate(day.date) === weekday ? day : { ...day, date: null }

// How they are named

export const number = word('digits', 'number')
export const one = as(word('number'), number => (number === 1 ? number : null))
const numberOfDay = either(
  as(row(word('digits'), word('ending')), ([number]) => number),
  // "Dwudziestego trzeciego"
  as(row(word('dayNumber'), optional(word('dayNumber'))), ([tens, ones = 0]) => tens + ones),
)
const month = word('month', 'shortMonth')
export const aWeek = as(word('unit'), unit => (unit === 1 ? unit : null))
export const anyWeekday = word('weekday', 'someWeekday', 'shortWeekday', 'weekdayOf', 'weekdays')

/** Between two days or hours. */
export const joint = word('to', 'dash', 'and', 'or')

/** "After friday" isn't by Friday. */
export const notAfter = notBefore(word('after'))

/** Before a day: "on", "by" and their like. */
const lead = either(
  // "Protokoll vom Montag"
  as(word('of'), (): Weight => ({ isUnsure: true })),
  // "Heute Essen für Sonntag kaufen"
  as(word('for'), (): Weight => ({ givesWay: true })),
  as(row(notAfter, word('on', 'by', 'from')), (): Weight => ({})),
)
const leads = optional(as(row(lead, optional(lead)), ([first, second]) => ({ ...first, ...second })))
const the = optional(word('the'))

const announcedHour = row(word('atHour'), notBefore(touching), word('digits', 'clock', 'dottedClock'))
/** "Il 20 ore 15", "via Roma 15 ore 17", but "studio 2 ore 30" and "corsa 2 ore 15 minuti" */
export const numberBeforeHour = either(
  row(behind('the', 'dayBeside', 'event'), word('digits'), announcedHour),
  row(
    word('digits'),
    notBefore(word('shortHours')), // "corsa 1 h 15"
    word('atHour'),
    as(word('digits'), hour => (hour < 25 ? hour : null)),
    notBefore(word('unit', 'amount', 'counted', 'hours', 'minutes')),
  ),
)
/** "Meet April 9am" is in no April. */
export const noHour = notBefore(
  row(before(word('am', 'pm', 'oclock', 'h', 'hours', 'minutes', 'dash', 'amount', 'month')), notBefore(announcedHour)),
)

/** "24 March", "24. März 2026"; in English also "March 24", in Chinese "3月24号". */
const withMonth = either(
  as(
    row(
      either(numberOfDay, number),
      optional(word('of')),
      month,
      optional(word('of', 'comma')),
      optional(form('year')),
    ),
    ([number, , month, , year], title) => dated(month + 1, number, year?.[0], title),
  ),
  // "Il primo aprile", "the first of April", but "the first April shower"
  as(row(word('nth'), optional(word('of')), month, optional(form('year'))), ([number, of, month, year], title) =>
    title.traits.includes('looseCompounds') && !of ? null : dated(month + 1, number, year?.[0], title),
  ),
  as(
    row(inEnglish(month), either(numberOfDay, word('digits')), noHour, optional(word('comma')), optional(form('year'))),
    ([month, number, , , year], title) => dated(month + 1, number, year?.[0], title),
  ),
  // "24. 3.", but "5. 6. Stunde"
  as(
    row(
      where('dotBehindDays'),
      word('digits'),
      word('ending'),
      word('digits'),
      either(word('ending'), end),
      optional(form('year')),
    ),
    ([, number, , month, , year], title) =>
      month < 13 && month !== number + 1 ? dated(month, number, year?.[0], title) : null,
  ),
  as(
    row(optional(row(form('year'), word('yearSign'))), number, word('monthSign'), number, word('ending')),
    ([from, month, , number], title) => dated(month, number, from?.[0][0], title),
  ),
)

const aMonth = as(word('unit'), unit => (unit === 2 ? unit : null))
const nextMonth = either(row(word('next'), aMonth), row(aMonth, word('coming')))
/** "Le 15", "am 15.", but "la 3e dose" */
const numberAlone = either(
  as(row(unless('onlyBareDays'), numberOfDay), ([, number]) => number),
  as(row(word('digits'), notBefore(word('ending'))), ([number]) => number),
)
/** "The 15th of next month", "am 15. nächsten Monats", "下个月15号", but "pay Ana 20 next month". */
const inNextMonth = as(
  either(
    as(
      row(optional(word('dayBeside')), either(numberOfDay, number, word('nth')), word('of'), nextMonth),
      ([, number]) => number,
    ),
    as(row(behind('on', 'the', 'theDay'), either(numberOfDay, number), nextMonth), ([, number]) => number),
    // "15-го наступного місяця", but "Mia's 30th next month"
    as(row(where('bareDays'), numberOfDay, nextMonth), ([, number]) => number),
    as(row(nextMonth, word('on', 'the', 'theDay'), numberAlone, notBefore(word('name'))), ([, , number]) => number),
    as(
      row(nextMonth, number, either(word('daySign'), row(where('clearEndings'), word('ending')))),
      ([, number]) => number,
    ),
  ),
  (number, title) => dated((Number(title.today.slice(5, 7)) % 12) + 1, number, undefined, title),
)

/** "24/3", "24.3.", "2026-03-24", and "24/3/26" if it lies ahead. */
const written = (kind: Kind) =>
  as(form(kind), ([first = 0, second = 0, third], title) => {
    if (first > 99) return dated(second, third ?? 0, first, title)
    const isShort = third !== undefined && third < 100
    const hasDots = title.traits.includes('dottedDates')
    // "Update to 3.11.27"
    if (isShort && (title.traits.includes('yearFirst') || (!hasDots && kind !== 'slashed'))) return null
    const isMonthFirst = title.traits.includes('monthFirst') && (hasDots || kind !== 'dotted')
    const [month, number] = isMonthFirst && !(isShort && first > 12) ? [first, second] : [second, first]
    const named = dated(month, number, isShort ? 2000 + third : third, title)
    // "Invoice 3/11/25"
    return isShort && (named.date ?? '') < title.today ? null : named
  })

/** In half a year or sooner. What can be another number, too, is no later date. */
const isSoon = ({ date }: Named, { today }: Title) => date !== null && date < addDays(today, 200)
const isAboveTwelve = ({ date }: Named) => Number(date?.slice(8)) > 12
/** Where lower numbers may be a room or a version: "repeindre la chambre 20/03", but "salle 4/5". */
export const lateDate = (kind: Kind) =>
  as(written(kind), (named, title) => (isAboveTwelve(named) && isSoon(named, title) ? named : null))
/** "Sala 20 de marzo" */
export const soonWithMonth = as(withMonth, (named, title) => (isSoon(named, title) ? named : null))

const anHour = word('digits', 'number', 'clock', 'dottedClock')

export const date = either(
  withMonth,
  inNextMonth,
  // But "dinner 7/8pm" and "remédio 8/8h"
  as(row(written('slashed'), notBefore(row(word('am', 'pm', 'oclock', 'h'), notBefore(anHour)))), ([named]) => named),
  written('date'),
)

const isHourSign = among('oclock', 'h', 'hours')
const isClock = among('clock')
const isDottedClock = among('dottedClock')
const isNumber = among('digits', 'number')
const isFrom = among('from')
const isTo = among('to', 'dash')
const isSeries = among('series')
const isOneDay = among('day', 'near', 'weekday')
const opensHours = among('day', 'shortWeekday', 'atHour', 'from')

/** Whether "20.05" behind "bis" is no hour. */
function endsNoHour({ words }: Title, at: number): boolean {
  const month = Number(words[at]?.text.split('.')[1])
  const sign = words[at - 2]
  const hour = at - (isHourSign(sign) ? 3 : 2)
  const [opening, start] = [words[hour - 1], words[hour]]
  // "14-16 Uhr bis 22.10"
  if (isTo(opening)) return true
  const isWhole = isHourSign(sign) || isClock(sign)
  // "Aufgabe 5 bis 10.05"
  if (!isWhole && !isDottedClock(start) && !(isNumber(start) && opensHours(opening))) return true
  // "Von 8.12 bis 9.07", "heute 18 Uhr bis 20.05"
  if (isDottedClock(start) && isFrom(opening)) return false
  if (words.some(isOneDay) && !words.some(isSeries)) return false
  // "18 Uhr bis 20.05", but "14 Uhr bis 22.10" is a shift, and "9.10 bis 10.10" are hours.
  return isWhole ? month !== 10 : month % 5 > 0
}

/** Behind "bis": "17.7", "30.06", and "20.06" if it is no hour. */
export const dottedDay = as(
  row(
    either(notBefore(word('dottedClock')), row(where('dottedDates'), before(word('dottedDate')), here(endsNoHour))),
    written('dotted'),
    notBefore(word('oclock', 'h', 'hours', 'am', 'pm')),
  ),
  ([, day]) => (day.date ? day : null),
)

/** "20.7", and all other dates. */
export const dottedOrDate = either(written('dotted'), date)

/** Minutes, not a month: "15.30", and mostly "9.10". */
export const inFives = as(form('dottedClock'), ([, minute = 1]) => (minute % 5 ? null : minute))
/** "9.10 bis 10.10", and "8.12 do 9.10", as nobody is away from December to October. */
const dottedHours = either(
  row(inFives, word('to'), inFives),
  as(row(form('dottedClock'), word('to'), form('dottedClock')), ([[, from = 0], , [, to = 0]]) =>
    (to - from + 12) % 12 > 2 ? true : null,
  ),
)
/** "Klassenfahrt 4.5 bis 8.5", "ferie dal 3.08 al 14.08", but "fiches 3.1 à 3.4". */
const holiday = as(
  row(
    notBefore(dottedHours),
    dottedOrDate,
    either(word('by', 'on', 'until'), row(word('to'), before(word('dottedDate')))),
    dottedOrDate,
  ),
  ([, from, , to]) => (from.date && to.date ? from : null),
)

/** "Alle 15 mar" is on Tuesday. */
export const hourOfWeekday = row(word('atHour'), word('digits'), before(word('shortWeekday')))

const anyHour = as(number, hour => hour < 25 || null)
/** So "monday 16" is the day, and no hour itself. */
export const beforeHour = before(
  row(
    optional(word('comma')),
    either(
      word('clock'),
      row(anyHour, word('h', 'oclock', 'am', 'pm')),
      row(word('at', 'atHour'), either(number, word('clock', 'dottedClock', 'hourNumber'))),
    ),
  ),
)

const isVerb = among('verb')
const isLead = among('on', 'by', 'from', 'for', 'the', 'this')
/** "Acheter samedi 14 roses" */
const mayBeCounted = row(
  here(({ words }, at) => isVerb(words[isLead(words[at - 1]) ? at - 2 : at - 1])),
  anyWeekday,
  word('digits'),
  word('plain'),
)
/** "Vendredi 13 dîner", but "vendredi 13 et 20", "samedi 14 ans de Léa". */
const isDate = notBefore(
  either(
    row(notBefore(word('name')), word('counted')), // "sexta 20 anos do Tomás", but "domingo 5 anos da Lia"
    word('unit', 'amount', 'h', 'hours', 'minutes', 'am', 'pm', 'andHalf', 'andQuarter', 'lessQuarter'),
    row(optional(either(joint, word('comma'))), number),
    row(notBefore(word('at', 'atHour')), word('to'), word('clock')), // "jueves 12 a 13:15"
    row(word('of'), word('plain')), // "domingo 22 de marso"
  ),
)

/** "Friday, 24 March", "24.3. (Freitag)", "Thursday the 19th". */
const dateOfWeekday = either(
  as(
    row(anyWeekday, optional(word('comma')), leads, the, either(date, as(numberOfDay, dayOfNumber))),
    ([weekday, , , , day]) => onWeekday(day, weekday),
  ),
  as(
    row(anyWeekday, optional(word('comma')), word('the', 'theDay'), word('digits'), noHour),
    ([weekday, , , number], title) => onWeekday(dayOfNumber(number, title), weekday),
  ),
  // "Martedì 24 alle 20:30"
  as(row(anyWeekday, optional(word('comma')), word('digits'), beforeHour), ([weekday, , number], title) => {
    const day = onWeekday(dayOfNumber(number, title), weekday)
    return day.date ? day : null
  }),
  // "Vendredi 13 dîner", but "jeudi 9" can be at nine
  as(
    row(
      where('onlyBareDays'),
      optional(word('this')),
      notBefore(either(isName, mayBeCounted, inEnglish(anyWeekday))),
      anyWeekday,
      word('digits'),
      isDate,
    ),
    ([, , , weekday, number], title) => {
      const day = onWeekday(dayOfNumber(number, title), weekday)
      return day.date && (number > 12 || day.date < addDays(title.today, 7)) ? day : null
    },
  ),
  as(
    row(date, optional(word('comma', 'bracket')), leads, anyWeekday, optional(word('bracket'))),
    ([day, , , weekday]) => onWeekday(day, weekday),
  ),
  // "Party Sat 21.03", but "sat 6.30"
  as(row(anyWeekday, optional(word('comma')), written('dotted')), ([weekday, , day]) =>
    onWeekday(day, weekday).date ? day : null,
  ),
  as(row(written('dotted'), leads, anyWeekday), ([day, , weekday]) => (onWeekday(day, weekday).date ? day : null)),
)
const anyDate = either(date, dateOfWeekday)

/** "In 3 days", "两周后". */
const count = either(number, word('a', 'hundreds'))
const later = either(
  as(row(word('in'), optional(count), word('unit')), ([, amount = 1, unit], title) => after(amount, unit, title)),
  as(row(number, word('unit'), word('later')), ([amount, unit], title) => after(amount, unit, title)),
)

/** "Next week", "la semaine prochaine". */
const nextWeek = row(the, either(row(word('next'), aWeek), row(aWeek, word('coming'))))

const weekdayOfNextWeek = (weekday: number, { today }: Title): Named => ({
  date: inWeekOf(addDays(today, 7), weekday),
  label: `${weekdayNames[weekday]} next week`,
})

const weekdayAlone = (weekday: number, { today }: Title, label = weekdayNames[weekday] ?? ''): Named => ({
  date: nextWeekdayAfter(today, weekday),
  label,
})

/** All that names a single day by itself. */
export const clearDay = either(
  as(
    word('near'),
    (place, { today }): Named => ({
      date: addDays(today, place - 2),
      label: ['', 'Yesterday', 'Today', 'Tomorrow', 'Day after tomorrow'][place] ?? '',
    }),
  ),
  anyDate,
  later,
  // "In a week, on Friday"
  as(row(later, optional(word('on')), anyWeekday), ([{ date }, , weekday]) => ({
    date: date && inWeekOf(date, weekday),
    label: weekdayNames[weekday] ?? '',
  })),
  as(nextWeek, (_, { today }): Named => ({ date: addDays(today, 7), label: 'Next week' })),
  as(row(nextWeek, optional(word('comma')), leads, anyWeekday), ([, , , weekday], title) =>
    weekdayOfNextWeek(weekday, title),
  ),
  as(row(anyWeekday, optional(word('comma')), leads, nextWeek), ([weekday], title) =>
    weekdayOfNextWeek(weekday, title),
  ),
  as(word('weekday'), (weekday, title) => weekdayAlone(weekday, title)),
  as(row(word('this'), anyWeekday), ([, weekday], title) => weekdayAlone(weekday, title)),
  as(row(anyWeekday, word('coming')), ([weekday], title) => weekdayAlone(weekday, title)),
  as(row(word('next'), anyWeekday), ([, weekday], title) =>
    // "下周五" is in the next week, "next friday" the next one.
    title.traits.includes('countedWeekdays')
      ? weekdayOfNextWeek(weekday, title)
      : weekdayAlone(weekday, title, `Next ${weekdayNames[weekday]}`),
  ),
)

/** "Fr", but "Fr. Keller" and "so" */
const clearShortDay = as(
  row(where('clearShortDays'), notBefore(word('small')), word('shortWeekday')),
  ([, , weekday]) => weekday,
)

/** Other names of the day on which a series ends: "codziennie do piątku", "täglich bis So". */
export const lastDay = either(
  as(
    either(
      word('weekdayOf'),
      clearShortDay,
      as(row(word('someWeekday', 'shortWeekday'), alone), ([weekday]) => weekday),
    ),
    (weekday, title) => weekdayAlone(weekday, title),
  ),
  // "Täglich bis zum 20.", "todo dia até dia 20"
  as(
    row(either(numberOfDay, row(behind('the', 'theDay'), word('digits'), notBefore(word('ending')))), noHour, alone),
    ([number], title) => dayOfNumber(typeof number === 'number' ? number : number[1], title),
  ),
)

// The rules

/** A date, and with a part of the day also a time: "friday evening". */
const day = ({ date, label }: Named, weight: Weight = {}, part?: number): Reading =>
  date
    ? { type: 'date', value: date, part, label: part === undefined ? label : `${label} ${partsOfDay[part]}`, ...weight }
    : unclear()
/** Whether there is such a day: "grandpa's 80th" is none. */
const ifAny = (named: Named, weight?: Weight) => (named.date ? day(named, weight) : null)

/** "Mañana por la tarde", "vendredi soir de 18h à 20h", but "mañana tarde de juegos". */
export const partOfDay = as(
  row(
    either(
      word('part'),
      as(row(word('barePart'), notBefore(row(word('of'), notBefore(anHour)))), ([part]) => part),
    ),
    notBefore(word('andHalf', 'andQuarter', 'lessQuarter')),
  ),
  ([part]) => part,
)
/** "Día 20", but "menú del día" */
const numberedDay = as(
  row(notBehind('of', 'number'), the, word('dayBeside'), word('digits')),
  ([, , , number]) => number,
)
const partBehind = optional(as(row(optional(word('comma')), partOfDay), ([, part]) => part))

/** 明晚上8点, but 明晚上课 */
const ofPart = optional(row(word('partEnding'), beforeHour))

export const sureDays = [
  // "Às 18h de hoje", "turno da noite de sexta-feira"
  rule([behind('hour', 'ownPart'), word('of'), the, clearDay], ([, , , named]) => day(named)),
  // "Sunday roast shopping tomorrow"
  rule([notBehind('day'), word('weekday'), before(word('plain'))], ([, weekday], title) =>
    day(weekdayAlone(weekday, title), { givesWay: true }),
  ),
  rule([leads, clearDay, optional(word('beforeIt')), partBehind], ([weight, named, , part]) =>
    day(named, weight, part),
  ),
  // "Sexta de manhã", "na quinta almoço"
  rule([leads, word('someWeekday', 'shortWeekday'), partOfDay], ([weight, weekday, part], title) =>
    day(weekdayAlone(weekday, title), weight, part),
  ),
  rule([first, lead, word('someWeekday'), notBefore(word('of'))], ([, weight, weekday], title) =>
    day(weekdayAlone(weekday, title), weight),
  ),
  // "Mo. Müll rausbringen", but "Fr. Keller anrufen"; "Mo. Opa morgen" gives way, "Mo. 10 Uhr Opa" doesn't.
  rule(
    [first, notBefore(word('small')), word('dottedWeekday'), notBefore(word('of')), optional(alone)],
    ([, , weekday, , isAlone], title) => day(weekdayAlone(weekday, title), { givesWay: !isAlone }),
  ),
  // "20号体检", "13号之前", "交房租15号"
  rule(
    [where('clearEndings'), first, number, word('ending'), optional(word('beforeIt')), partBehind],
    ([, , number, , , part], title) => day(dayOfNumber(number, title), {}, part),
  ),
  rule(
    [
      where('clearEndings'),
      number,
      word('ending'),
      optional(word('beforeIt')),
      partBehind,
      either(end, before(anHour)),
    ],
    ([, number, , , part], title) => day(dayOfNumber(number, title), {}, part),
  ),
  // "El 19 comida del día del padre"
  rule(
    [where('bareDays'), first, word('the'), word('digits'), noHour, notBefore(word('ending', 'of'))],
    ([, , , number], title) => day(dayOfNumber(number, title)),
  ),
  // "Dia 15 consulta", "dia 1º", but "am 10. Hochzeitstag"
  rule(
    [
      leads,
      word('theDay'),
      word('digits'),
      optional(row(where('bareDays'), word('ending'))),
      noHour,
      notBefore(word('ending', 'of')),
    ],
    ([weight, , number], title) => day(dayOfNumber(number, title), weight),
  ),
  // "Día 20 a las 10"
  rule([numberedDay, beforeHour], ([number], title) => day(dayOfNumber(number, title))),
  rule([leads, word('the', 'theDay'), anyDate, partBehind], ([weight, , named, part]) => day(named, weight, part)),
  // "Aniversário a 5 de abril"
  rule(
    [where('toDays'), notBehind('digits', 'number'), notBefore(hourOfWeekday), word('to'), withMonth, partBehind],
    ([, , , , named, part]) => day(named, {}, part),
  ),
  // "Il martedì" may be every one, but "the fri" isn't.
  rule([notBefore(inEnglish(word('the'))), word('the'), word('weekday')], ([, , weekday], title) =>
    day(weekdayAlone(weekday, title), { isUnsure: true }),
  ),
  // "Ab Montag" where it has a form of its own: "od poniedziałku"
  rule([lead, word('weekdayOf'), partBehind], ([weight, weekday, part], title) =>
    day(weekdayAlone(weekday, title), weight, part),
  ),
  // "La mattina del 15 aprile"
  rule([word('part', 'barePart'), word('of'), the, clearDay], ([part, , , named]) => day(named, {}, part)),
  // "This evening", "stasera", "domattina"
  rule([leads, word('this'), partOfDay], ([weight, , part], { today }) =>
    day({ date: today, label: 'Today' }, weight, part),
  ),
  rule([leads, word('partOfToday'), ofPart], ([weight, part], { today }) => ({
    ...day({ date: today, label: 'Tonight' }, weight),
    part,
  })),
  rule([leads, word('partOfTomorrow'), ofPart], ([weight, part], { today }) =>
    day({ date: addDays(today, 1), label: 'Tomorrow' }, weight, part),
  ),
  // "24.03 wieczorem"
  rule([where('dottedDates'), leads, written('dottedDate'), partOfDay], ([, weight, named, part]) =>
    named.date ? day(named, weight, part) : null,
  ),
  // "24.03 przegląd auta"
  rule(
    [
      where('dottedDates'),
      first,
      notBefore(row(behind('series'), inFives)), // "werktags 7.10 Bus"
      written('dottedDate'),
      notBefore(row(word('to', 'dash'), word('dotted'))),
    ],
    ([, , , named]) => ifAny(named),
  ),
  // "Last friday", "first monday", "venerdì scorso"
  rule([leads, the, either(row(word('notNext', 'nth'), anyWeekday), row(anyWeekday, word('gone')))], (_, { today }) =>
    day({ date: today, label: '' }, { isUnsure: true }),
  ),
  // "20 числа", "першого числа"
  rule([leads, either(number, numberOfDay), word('daySign'), partBehind], ([weight, number, , part], title) =>
    day(dayOfNumber(number, title), weight, part),
  ),
  // "Monday 16" can be the hour as well as the day, but "Samstag 4 bis 12" are hours.
  rule(
    [
      leads,
      anyWeekday,
      notBefore(row(anyHour, word('quarter'), alone)), // "Kino Fr 20 30"
      word('digits'),
      noHour,
      notBefore(either(word('ending', 'counted', 'unit'), row(word('to'), anHour))),
    ],
    ([, weekday, , number], title) => {
      const named = onWeekday(dayOfNumber(number, title), weekday)
      return named.date ? day(named, { isUnsure: true }) : null
    },
  ),
]

/** "10 Uhr Fr. Wagner" */
const notMrs = notBefore(row(word('small'), capital, notBefore(word('event')), word('plain')))

/** Beside an hour, or where nothing follows that they could belong to: "Do 14 Uhr", "am 24.". */
export const likelyDays = [
  rule(
    [leads, notMrs, word('someWeekday', 'shortWeekday'), notBefore(word('of')), partBehind],
    ([weight, , weekday, , part], title) => day(weekdayAlone(weekday, title), weight, part),
  ),
  // "Am 24.", "on the 24th"
  rule(
    [
      either(
        lead,
        as(word('the'), (): Weight => ({})),
      ),
      the,
      numberOfDay,
      notBefore(word('name')), // "no 8º andar"
      partBehind,
    ],
    ([weight, , number, , part], title) => day(dayOfNumber(number, title), weight, part),
  ),
  // "Bis 31.7", "do 20.03"
  rule([word('by', 'on'), dottedDay], ([, named]) => day(named)),
  rule([word('dayNumber')], ([number], title) => day(dayOfNumber(number, title))),
  // "Le 24"
  rule(
    [where('bareDays'), leads, word('the'), word('digits'), noHour, notBefore(word('ending')), partBehind],
    ([, weight, , number, , , part], title) => day(dayOfNumber(number, title), weight, part),
  ),
]

/** Beside an hour. */
export const daysBeside = [
  // "Fisio 10:00 día 20"
  rule([numberedDay, noHour], ([number], title) => ifAny(dayOfNumber(number, title))),
  // "24.03 o 8", but "morgen Raum 14.05 um 8"
  rule([where('dottedDates'), optional(behind('room')), leads, written('dotted')], ([, isRoom, weight, named]) =>
    ifAny(named, isRoom ? { givesWay: true } : weight),
  ),
  // "Haircut 20th 10am", but "Ben's 21st 7pm" and "resto Paris 15e 20h"
  rule(
    [
      unless('onlyBareDays'),
      inUndatedTitle,
      notBehind('possessive', 'numbered'),
      list(numberOfDay, optional(word('comma', 'to', 'dash', 'and', 'or'))),
      either(end, before(row(optional(word('comma')), word('hour')))),
    ],
    ([, , , [number = 0, second]], title) => {
      const named = dayOfNumber(number, title)
      if (!named.date) return null
      // "Rehearsal 14th, 15th 8pm", "Sa Lisas 18. 20 Uhr"
      const weekday = title.words[0]?.senses.kinds.get('shortWeekday') ?? weekdayOfDate(named.date)
      return second || weekday !== weekdayOfDate(named.date) ? unclear() : day(named)
    },
  ),
  // "Dentista 20 alle 10", but "via Roma 24 alle 10" and "examen 2 a las 10"; "réunion 14 à 16h" can be two hours.
  rule([where('bareDays'), behind('event'), inUndatedTitle, word('digits'), noHour], ([, , , number], title) =>
    number > 12
      ? ifAny(dayOfNumber(number, title), { isUnsure: number < 24 && title.traits.includes('bareRanges') })
      : null,
  ),
]

const isThing = among('plain', 'verb')
/** "Siłownia", but "Python" and "Kates" */
const behindThing = here(({ words }, at) => isThing(words[at - 1]) && !words[at - 1]?.isCapital)
/** "9.10" may be an hour. */
const notDottedHour = row(where('dottedDates'), notBefore(word('dottedClock')))

/** In a title with an hour and no day. */
export const daysOfHour = [
  // "24.3 Reifenwechsel 10 Uhr", but "24.3 und 25.3 Messe 10 Uhr". In "1.5 Tabletten 8 Uhr", ".5" is a half.
  rule(
    [
      first,
      notDottedHour,
      written('dotted'),
      noHour,
      notBefore(either(word('shortMinutes'), row(joint, form('dotted')))), // "3.4 m Stoff"
    ],
    ([, , named], title) =>
      isSoon(named, title) && (isAboveTwelve(named) || !named.date?.includes('-05-')) ? day(named) : null,
  ),
  // "Día 20 dentista a las 10", "10:30 médico día 20", but "día 20 del reto 18:00" and "día 3 curso 10:00"
  rule([either(first, before(row(numberedDay, end))), numberedDay, notBefore(word('of'))], ([, number], title) =>
    number > 12 ? ifAny(dayOfNumber(number, title)) : null,
  ),
  // "15:00 siłownia 20.3", "10 Uhr Zahnarzt 3.4", but "Python 3.9"
  rule([behindThing, notDottedHour, lateDate('dotted'), end], ([, , named]) => day(named)),
  rule([behind('event'), notDottedHour, written('dotted'), end], ([, , named]) => ifAny(named)),
  // "9am gym 20th", but "7pm Dad's 21st"
  rule([behindThing, inEnglish(numberOfDay), end], ([, number], title) => ifAny(dayOfNumber(number, title))),
  // "Mo Zahnarzt 9 Uhr", but "Mo Zahnarzt, Di Friseur 9 Uhr"
  rule([first, clearShortDay], ([, weekday], title) => day(weekdayAlone(weekday, title))),
  rule([noName, clearShortDay], unclear),
  // "Am 20. Opa abholen 15 Uhr", "on the 24th car wash 3pm"
  rule(
    [first, either(word('theDay'), inEnglish(word('on'))), numberOfDay, notBefore(word('name', 'unit', 'street'))],
    ([, , number], title) => ifAny(dayOfNumber(number, title)),
  ),
  // "Oma am 24. besuchen 15 Uhr", but "Blumen am 10. Hochzeitstag 15 Uhr"
  rule([word('theDay'), numberOfDay, notBefore(capital)], ([, number], title) => ifAny(dayOfNumber(number, title))),
]

/** Several days, and days that are counted from another one. */
export const unclearDays = [
  // "Am 5 und 6 Messe"
  rule([word('theDay'), word('digits'), word('and', 'or'), word('digits')], unclear),
  // "Nach der 6. Stunde Freitag Zahnarzt"
  rule([word('after'), the, numberOfDay, before(word(...things))], ([, , count], { today }) =>
    count < 13 ? day({ date: today, label: '' }, { isUnsure: true }) : unclear(),
  ),
  // "After friday", "après le 20", "周五以后"
  rule(
    [
      word('after'),
      the,
      either(clearDay, numberOfDay, word('someWeekday', 'weekdayOf', 'partOfToday'), row(word('shortWeekday'), alone)),
    ],
    unclear,
  ),
  rule([word('after'), word('the', 'theDay'), word('digits'), noHour], unclear),
  rule([either(clearDay, row(number, word('ending'))), word('afterIt')], unclear),
  // "3 to 10 April", "do dia 3 ao dia 7 de abril", "з 1 по 10 числа", "15号到18号"
  rule(
    [
      leads,
      either(
        row(optional(word('theDay')), either(numberOfDay, number), joint, optional(word('the', 'dayBeside'))),
        row(word('theDay'), number, word('theDay')),
      ),
      either(date, row(number, either(word('daySign'), row(where('clearEndings'), word('ending'))))),
    ],
    unclear,
  ),
  // "Urlaub 20.7 bis 31.7"
  rule([where('dottedDates'), notBehind('day'), leads, holiday], ([, , , from]) => day(from, { isUnsure: true })),
  // "Urlaub von 3 bis 14.08", "20. bis 31.7"
  rule([where('dottedDates'), either(row(word('from'), number), numberOfDay), word('to'), dottedDay], unclear),
  // "Von Montag bis Freitag"
  rule([leads, either(clearDay, anyWeekday), word('to', 'dash'), the, either(clearDay, anyWeekday)], unclear),
  // "Terça quarta", "viernes en ocho días"
  rule([leads, anyWeekday, either(word('weekday', 'someWeekday'), later)], unclear),
  // "Через три тижні від понеділка"
  rule([later, word('from', 'of', 'after', 'by'), anyWeekday], unclear),
  // "Closed until friday"
  rule([word('until'), the, clearDay], unclear),
  // "Two weeks from friday", "the day before friday"
  rule([count, word('unit'), word('by', 'from', 'on', 'after'), the, either(clearDay, anyWeekday)], unclear),
  rule([word('unit'), word('by', 'from', 'after'), the, clearDay], unclear),
  // "Anfang nächster Woche"
  rule([word('edge'), optional(word('of')), nextWeek], unclear),
  // "Freitag der übernächsten Woche"
  rule([clearDay, the, word('notNext'), aWeek], unclear),
  // "Täglich um 8 außer Sonntag"
  rule([word('except'), the, either(anyWeekday, word('weekends'))], unclear),
]
