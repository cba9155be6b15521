import type { MonthWeekday } from '../../records'
import type { Repetition } from '../../ruleChanges'
import { formatClock12, formatWeekdayList, ordinalSuffix, weekdayNames } from '../words'
import { timeOfPart } from './clock'
import { anyWeekday, clearDay, date, dottedDay, dottedOrDate, inFives, lastDay, notAfter, partOfDay } from './days'
import { clearRange } from './hours'
import { partsOfDay } from './kinds'
import {
  as,
  before,
  either,
  hourEnds,
  inEnglish,
  list,
  notBefore,
  notBehind,
  optional,
  row,
  unless,
  word,
} from './pieces'
import { type Reading, rule, unclear } from './reading'

// Series: "every mon, wed and fri", "jeden Tag außer Sonntag", "monthly on the 15th". Other languages than English have only
// those by day and by weekday.

const all = [0, 1, 2, 3, 4, 5, 6]
const workdays = [1, 2, 3, 4, 5]

const series = (value: Repetition, label: string, part?: number): Reading => ({
  type: 'recurrence',
  value,
  label,
  part,
})

const onDays = (type: Repetition['type'], label: string, days: number[] | undefined, part?: number) => {
  const daysOfWeek = [...new Set(days)].sort()
  return daysOfWeek.length
    ? series({ type, daysOfWeek }, `${label} on ${formatWeekdayList(daysOfWeek)}`, part)
    : series({ type }, label, part)
}

/** What was read as every thursday. But "biweekly yoga every tuesday and thursday" is twice a week. */
export const everyTwoWeeks = (reading: Reading): Reading =>
  reading.type === 'recurrence' && reading.value.type === 'weekly' && reading.value.daysOfWeek?.length === 1
    ? onDays('biweekly', 'Every 2 weeks', reading.value.daysOfWeek, reading.part)
    : reading

const withOrdinal = (number: number) => `${number}${ordinalSuffix(number)}`

const monthly = (label: string, monthDay: number | null, monthWeekday: MonthWeekday | null): Reading =>
  series({ type: 'monthly', monthDay, monthWeekday }, `Monthly on the ${label}`)

const onNthWeekday = (day: MonthWeekday) => monthly(`${withOrdinal(day.week)} ${weekdayNames[day.day]}`, null, day)
const onNumber = (number: number) =>
  number >= 1 && number <= 31 ? monthly(withOrdinal(number), number, null) : unclear()

// How they are named

const joint = row(optional(word('comma')), optional(word('and')), optional(word('on', 'the', 'weeklyOn', 'every')))
/** "Mon, wed and fri", "martes y jueves". */
const weekdayList = list(anyWeekday, joint)
const everyWeekday = list(word('everyWeekday'), joint)
/** Also "montags" */
const eachWeekday = either(anyWeekday, word('everyWeekday'))
const unitOf = (place: number) => as(word('unit'), unit => (unit === place ? unit : null))
const [aDay, aWeek, aMonth, aYear] = [unitOf(0), unitOf(1), unitOf(2), unitOf(3)]

const maybePart = optional(partOfDay)
const numberOfDay = as(row(word('digits'), word('ending')), ([number]) => number)
/** "Third thursday". */
const nthWeekday = as(row(either(word('nth'), numberOfDay), word('weekday')), ([week, day]): MonthWeekday | null =>
  week >= 1 && week <= 5 ? { week, day } : null,
)
const everyDay = either(word('daily'), row(word('every'), aDay))
/** "Entre semana", "cada día laborable". */
const everyWorkday = either(
  word('workdays'),
  row(word('every'), either(row(aDay, word('working')), row(word('working'), aDay))),
)
const everyMonth = inEnglish(either(word('monthly'), row(word('every'), aMonth)))
/** "Biweekly every friday" */
const onWeekdays = optional(row(word('on', 'every'), weekdayList))
const ofMonth = optional(row(word('of'), optional(word('the', 'every')), aMonth))

export const seriesRules = [
  // "Every day", "jeden Morgen"
  rule([everyDay, maybePart], ([, part]) => series({ type: 'daily' }, 'Every day', part)),
  rule([word('every'), partOfDay], ([, part]) =>
    series({ type: 'daily' }, `Every ${partsOfDay[part]} (${formatClock12(timeOfPart(part) ?? '')})`, part),
  ),
  rule([word('everyPart')], ([part]) => series({ type: 'daily' }, '', part)),
  rule(
    [
      either(everyDay, row(word('every'), word('part', 'barePart'))),
      optional(word('comma')),
      word('except'),
      optional(word('on', 'the', 'for')),
      list(eachWeekday, joint),
    ],
    ([, , , , days]) =>
      onDays(
        'weekly',
        'Every week',
        all.filter(day => !days.includes(day)),
      ),
  ),
  rule([everyDay, optional(word('comma')), word('except'), optional(word('on', 'the')), word('weekends')], () =>
    onDays('weekly', 'Every week', workdays),
  ),
  rule([everyWorkday, optional(word('daily')), maybePart], ([, , part]) =>
    series({ type: 'weekly', daysOfWeek: workdays }, 'Every weekday (Mon-Fri)', part),
  ),
  rule([word('every'), word('weekends')], () =>
    series({ type: 'weekly', daysOfWeek: [0, 6] }, 'Every weekend (Sat-Sun)'),
  ),
  // "Every mon, wed and fri", "los lunes", "dienstags und donnerstags"
  rule([word('every'), weekdayList], ([, days]) => onDays('weekly', 'Every week', days)),
  // "Jeden Montag abends", but "every monday evening run"
  rule([unless('looseCompounds'), word('every'), weekdayList, partOfDay], ([, , days, part]) =>
    onDays('weekly', 'Every week', days, part),
  ),
  rule([word('weeklyOn'), weekdayList, maybePart], ([, days, part]) => onDays('weekly', 'Every week', days, part)),
  rule(
    [notBehind('of', 'by', 'from'), optional(word('weeklyOn', 'on')), list(word('weekdays'), joint), maybePart],
    ([, , days, part]) => onDays('weekly', 'Every week', days, part),
  ),
  rule([everyWeekday, maybePart], ([days, part]) => onDays('weekly', 'Every week', days, part)),
  // "Monday to friday 8:15", "montags bis freitags um 12", but "theatre wednesday to saturday 8pm" and "jeden Montag bis
  // Freitag, 26.6."
  rule(
    [
      optional(either(everyDay, word('every'))),
      optional(word('from', 'of', 'on', 'weeklyOn')),
      eachWeekday,
      word('to', 'dash', 'until'),
      optional(word('the')),
      eachWeekday,
      notBefore(row(optional(word('comma')), date)),
    ],
    ([, , from, , , to]) =>
      from === 1 && to > 3 ? { ...onDays('weekly', 'Every week', all.slice(from, to + 1)), isUnsure: true } : unclear(),
  ),
  // In English
  rule([inEnglish(either(word('weekly'), row(word('every'), aWeek))), onWeekdays], ([, on]) =>
    onDays('weekly', 'Every week', on?.[1]),
  ),
  rule([word('biweekly'), onWeekdays], ([, on]) => onDays('biweekly', 'Every 2 weeks', on?.[1])),
  rule([inEnglish(word('every')), word('other'), anyWeekday], ([, , day]) =>
    onDays('biweekly', 'Every 2 weeks', [day]),
  ),
  rule([inEnglish(word('every')), nthWeekday, ofMonth], ([, day]) => onNthWeekday(day)),
  rule([everyMonth, word('on', 'the'), nthWeekday], ([, , day]) => onNthWeekday(day)),
  rule([optional(word('on', 'the')), nthWeekday, optional(word('of')), everyMonth], ([, day]) => onNthWeekday(day)),
  // "Every 1st of the month", "monthly on the 15th"
  rule([inEnglish(word('every')), numberOfDay, ofMonth], ([, number]) => onNumber(number)),
  rule([optional(word('on', 'the')), numberOfDay, word('of'), everyMonth], ([, number]) => onNumber(number)),
  rule([everyMonth, word('on', 'the'), numberOfDay], ([, , number]) => onNumber(number)),
  rule([everyMonth], () => series({ type: 'monthly' }, 'Every month')),
  rule([word('yearly')], () => series({ type: 'yearly' }, 'Every year')),
  rule([inEnglish(word('every')), aYear], () => series({ type: 'yearly' }, 'Every year')),
]

/** "7-8 Stunden" of sleep, but "18-19h" */
const hoursLong = as(
  row(word('digits'), word('to', 'dash'), word('digits'), word('h', 'hours')),
  ([, , hours]) => hours < 13 || null,
)
/** "Every day 4-5pm", "jeden Tag 9-17", but "todo dia 5-10" */
const dailyHour = either(
  row(word('digits'), word('h', 'oclock', 'am', 'pm', 'hours', 'minutes')),
  row(notBefore(hoursLong), clearRange),
  row(unless('onlyBareDays'), word('digits'), word('dash'), word('digits'), hourEnds),
)

/** "Todo dia 5" is no day of the week. */
export const unclearSeries = [
  // "Remédio de 8 em 8 horas"
  rule(
    [optional(word('of', 'from')), word('digits'), word('in'), word('digits'), word('unit', 'hours')],
    ([, one, , other]) => (one === other ? unclear() : null),
  ),
  // "Jeden zweiten Dienstag", "jeden 2. Dienstag", "cada dos lunes"
  rule([word('every'), word('nth', 'other', 'number', 'digits'), optional(word('ending')), anyWeekday], unclear),
  // "Last working day of every month", "last friday every month"
  rule([word('of'), word('every'), aMonth], unclear),
  rule([word('notNext', 'nth'), either(anyWeekday, aDay), everyMonth], unclear),
  rule([word('every'), aDay, notBefore(dailyHour), word('digits')], unclear),
]

/** Where a series begins that ends: "jeden Montag vom 20.4 bis 29.6". */
export const fromRule = rule(
  [
    optional(word('from', 'of')),
    notBefore(inFives),
    dottedOrDate,
    before(row(word('until', 'by'), either(dottedDay, date))),
  ],
  ([, , { date, label }, [, until]], { today }) =>
    // One that has begun goes on from today.
    date && until.date ? { type: 'date', value: date > until.date ? today : date, label } : null,
)

export const untilRule = rule(
  [notAfter, word('until', 'by'), optional(word('the')), either(clearDay, lastDay, dottedDay)],
  ([, , , { date, label }]) => (date ? { type: 'until', value: date, label: `Until ${label}` } : unclear()),
)
