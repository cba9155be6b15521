import { number, numberBeforeHour } from './days'
import { hSign, lengthAndHour, withH } from './hours'
import {
  as,
  before,
  behind,
  either,
  end,
  first,
  form,
  notBefore,
  notBehind,
  optional,
  row,
  touching,
  word,
} from './pieces'
import { type Reading, rule } from './reading'

// Lengths: "for 2 hours", "1h 30m", "eine Stunde".

function lasting(minutes: number): Reading | null {
  const [hours, rest] = [Math.floor(minutes / 60), minutes % 60]
  const short = [hours && `${hours}h`, (rest || !hours) && `${rest}m`].filter(Boolean).join(' ')
  return minutes >= 1 && minutes <= 1440 ? { type: 'duration', value: minutes, label: `For ${short}` } : null
}

/** "1,5" hours. */
const minutesIn = (hours: number[]) => Math.round(Number(hours.join('.')) * 60)

/** "2 hours", "1.5h", "2h 30m", "uma hora e meia". */
const length = either(
  as(word('halfHour'), () => 30),
  as(row(word('a'), word('hours'), optional(word('andHalf'))), ([, , half]) => (half ? 90 : 60)),
  as(
    row(
      notBefore(numberBeforeHour), // "pizza per 6 ore 20"
      either(number, form('dotted', 'decimal', 'price')),
      word('hours'),
      optional(word('and')),
      optional(
        either(
          as(row(number, word('minutes')), ([minutes]) => minutes),
          as(word('andHalf'), () => 30),
        ),
      ),
    ),
    ([, hours, , , minutes = 0]) => (typeof hours === 'number' ? hours * 60 : minutesIn(hours)) + minutes,
  ),
  as(row(number, word('minutes')), ([minutes]) => minutes),
  // "1,5h", but "7.30h" is an hour
  as(row(notBefore(word('dottedClock')), form('decimal', 'dotted', 'price'), word('shortHours', 'h')), ([, hours]) =>
    minutesIn(hours),
  ),
)

const bareMinutes = row(touching, word('digits'), notBefore(word('shortMinutes')))
/** "8h", "1h30m", "45m" */
const short = either(
  as(
    row(
      notBefore(numberBeforeHour),
      word('digits'),
      word('shortHours'),
      notBefore(bareMinutes),
      optional(row(word('digits'), word('shortMinutes'))),
    ),
    ([, hours, , , minutes]) => hours * 60 + (minutes?.[0] ?? 0),
  ),
  // "Run 1h30", but "bus 8h30"
  as(row(word('digits'), word('shortHours'), bareMinutes, optional(word('minutes'))), ([hours, , [, minutes]]) =>
    hours < 7 ? hours * 60 + minutes : null,
  ),
  as(row(number, word('shortMinutes')), ([minutes]) => minutes),
)

export const sureLengths = [
  // "Réunion 1h à 10h"
  rule([before(lengthAndHour), withH], ([, { hour, minute }]) => lasting(hour * 60 + minute)),
  rule(
    [
      word('for', 'lasting'),
      either(
        length,
        short,
        // But "mesa para 20h" and "uber pra 7h"
        as(
          row(optional(behind('lasting')), word('digits'), hSign, optional(word('digits'))),
          ([isLasting, hours, , minutes = 0]) => (isLasting || hours < 7 || hours > 23 ? hours * 60 + minutes : null),
        ),
      ),
    ],
    ([, minutes]) => lasting(minutes),
  ),
  rule([short], ([minutes]) => (minutes < 5 ? null : lasting(minutes))),
]

/** In a title with a day: "demain 2h de ménage". */
export const lengthsOfDay = [
  rule([word('digits'), hSign, optional(word('digits')), optional(word('of'))], ([hours, , minutes = 0]) =>
    hours < 7 ? lasting(hours * 60 + minutes) : null,
  ),
  // "30 min piano practice this afternoon"
  rule([first, length, notBefore(word('of'))], ([, minutes]) => lasting(minutes)),
]

/** "Siesta 20 min", "周六下午两点去医院,两个小时" */
export const lengthsAtEnd = [
  // "Joga na godzinę", but "na godzinę przed"
  rule([word('for'), word('anHour'), end], () => lasting(60)),
  rule(
    [notBehind('in', 'every', 'after', 'by', 'at', 'atHour', 'from', 'to'), optional(word('of')), length, end],
    ([, , minutes]) => lasting(minutes),
  ),
]

/** "Friseur morgen 15 Uhr 45 Minuten", but "domani due ore di giardino". */
export const lengthsBeside = [
  rule([optional(word('of', 'on')), length, notBefore(word('of'))], ([, minutes]) => lasting(minutes)),
]
