import { anyWeekday, aWeek, joint, number } from './days'
import { toOwnNumber } from './hours'
import {
  either,
  first,
  inEnglish,
  inSingleTitle,
  inTimedTitle,
  inUndatedTitle,
  noName,
  notBefore,
  notBehind,
  optional,
  row,
  touching,
  where,
  word,
} from './pieces'
import { rule, unclear } from './reading'

// What names a day or an hour that nobody can tell. The whole title waits then, with every word.

/** Beside "monday to friday 8:15" */
export const once = [
  // "Tennis camp", "move the dentist from monday to friday 2pm", "in July"
  rule([word('once', 'moved', 'unclearDay', 'month')], unclear),
  // "Diese Woche", "exam week"
  rule([notBehind('every'), aWeek], unclear),
  // "Next monday to friday", "shopping for monday to friday", "du lundi au vendredi prochain"
  rule([word('next', 'this', 'notNext', 'for', 'about'), word('series')], unclear),
  rule([word('series'), word('coming', 'gone')], unclear),
]

export const unread = [
  rule([word('unclear', 'near', 'weekday', 'everyWeekday', 'daily', 'partOfToday', 'partOfTomorrow')], unclear),
  // "Easter monday", "sexta reunião"
  rule([inUndatedTitle, word('unclearDay', 'someWeekday')], unclear),
  // "Yoga Dienstag 18 Uhr wöchentlich", but "wöchentlich jeden Montag" and "Abo für 10 € monatlich"
  rule([inSingleTitle, notBehind('amount', 'hidden'), word('howOften')], unclear),
  // "At the end of March"
  rule([inUndatedTitle, word('edge', 'nth'), optional(word('of')), word('month')], unclear),
  // "Next month"
  rule(
    [
      inUndatedTitle,
      either(row(word('next', 'this', 'notNext'), word('unit')), row(word('unit'), word('coming', 'gone'))),
    ],
    unclear,
  ),
  // "Treno 7.35, ritorno 19.10"
  rule([inTimedTitle, word('dottedClock')], unclear),
  // "Half four", "ten to 5", but "每天早晚两次吃药"
  rule(
    [
      word('unclearHour'),
      either(row(number, notBefore(row(touching, word('plain')))), word('hourNumber', 'half', 'at', 'hour')),
    ],
    unclear,
  ),
  // "Kita macht Fr schon um 2 zu", "Lun fisio 10:00"
  rule([inUndatedTitle, inTimedTitle, either(noName, first), word('shortWeekday')], unclear),
  // "周5下午3点"
  rule([inUndatedTitle, where('countedWeekdays'), notBehind('digits', 'number'), aWeek, word('digits')], unclear),
  rule([word('weekdays')], unclear),
  // "Täglich joggen außer montags"
  rule([word('except'), word('series')], unclear),
  // "Monday mornings", "thursday week", "tomorrow morning and evening"
  rule([word('day'), either(word('parts'), row(word('unit'), notBefore(word('plain'))))], unclear),
  rule([word('day', 'hour'), joint, word('part', 'barePart')], unclear),
  // "Alle 8 Stunden", "every second day"
  rule(
    [
      word('every'),
      optional(word('other', 'nth', 'digits', 'number')),
      either(word('unit', 'hours', 'minutes', 'halfHour'), anyWeekday),
    ],
    unclear,
  ),
  // "In 20 minutes"
  rule([word('in'), optional(either(number, word('a'))), word('hours', 'minutes', 'halfHour', 'unit')], unclear),
  // "At 8 and 20", "3 and 4 April"
  rule(
    [
      either(word('day'), row(word('hour'), notBefore(toOwnNumber))),
      optional(word('comma')),
      joint,
      optional(word('at', 'atHour', 'on', 'the', 'theHours')),
      number,
      notBefore(word('plain', 'amount')),
    ],
    unclear,
  ),
  rule([word('hour'), word('comma'), number, notBefore(word('plain'))], unclear),
  rule([number, joint, word('day', 'hour')], unclear),
  // "1st and 3rd monday of every month"
  rule([inEnglish(row(either(word('nth'), row(word('digits'), word('ending'))), joint, word('day')))], unclear),
  rule([word('hour'), word('and', 'or'), word('hour')], unclear),
  // "Mo und Mi Training 18 Uhr", "Samstag oder Sonntag Keller aufräumen"
  rule([word('day'), word('and', 'or'), word('day', 'shortWeekday', 'someWeekday')], unclear),
  rule([word('day'), word('comma', 'to', 'dash'), notBefore(word('small', 'verb')), word('shortWeekday')], unclear),
  // "Mo. Müll, Di. Papier", but "Kuchen für Opa und Fr. Keller morgen"
  rule([word('comma', 'and', 'or'), notBefore(word('small')), word('dottedWeekday')], unclear),
]
