import { am, type Clock, isWholeShift, minutesOf, noon, pm, rangeOf, timeOfPart } from './clock'
import { dottedDay, hourOfWeekday, noHour, number, numberBeforeHour, one } from './days'
import {
  alone,
  as,
  before,
  behind,
  behindDay,
  closeBehind,
  either,
  end,
  first,
  form,
  here,
  hourEnds,
  inEnglish,
  inTimedTitle,
  isName,
  names,
  notBefore,
  notBehind,
  optional,
  type Piece,
  row,
  touching,
  unless,
  where,
  word,
} from './pieces'
import { type Reading, rule, unclear, type Weight } from './reading'

// Hours: from "at 8" and "halb 4" to "from 9 to 5".

const clearPart = word('part')
const named = either(
  as(word('padded'), (hour): Clock => ({ hour, minute: 0, isPadded: true })),
  as(
    row(
      notBefore(word('padded')),
      either(number, word('hourNumber', 'atOne')),
      optional(word('hourEnding')),
      notBefore(word('ending')),
    ),
    ([, hour]): Clock => ({ hour, minute: 0 }),
  ),
)
function written(kind: 'clock' | 'dottedClock'): Piece<Clock> {
  const numbers = form(kind)
  return {
    find: (title, at) =>
      numbers.find(title, at).map(({ end, value: [hour = 0, minute = 0] }) => ({
        end,
        value: { hour, minute, isExact: true, isPadded: title.words[at]?.text.startsWith('0') ?? false },
      })),
    ahead: numbers.ahead,
  }
}

const amOrPm = either(
  as(word('am'), () => am),
  as(word('pm'), () => pm),
)

/** "Freitag 9 Zahnarzt", but "sábado 18 cumpleaños de Ana". */
const beforeUncounted = before(either(word('nth', 'hourNumber', 'next'), row(notBefore(word('name')), word('event'))))
const noAmount = notBefore(word('unit', 'amount', 'counted', 'hours', 'minutes'))
/** "15 h 24 mars", but "17h30 mar" */
const dayBehind = row(notBefore(touching), number, optional(word('of')), word('month', 'shortMonth'))
const suffix = row(touching, optional(word('dash')), word('unit', 'minutes', 'ending', 'shortMinutes'))
/** "Cinema 7 30", but "at 7 45m", "at 8 30-day plan" and "at 9 15 March" */
const ownQuarter = row(notBefore(dayBehind), word('quarter'), noAmount, notBefore(either(word('several'), suffix)))
/** "A las 4 30" is after noon, as "a las 4" is, but "4 30 de la mañana" isn't. */
const spaced = as(
  row(named, ownQuarter, optional(clearPart)),
  ([clock, [, minute], part]): Clock => ({ ...clock, minute, isExact: true, isSpaced: true, part }),
)
const inDigits = as(row(before(word('digits')), either(named, spaced)), ([, clock]) => clock)
/** "730pm" and "630-730am", but "rent 850 pm" */
const joined = as(
  row(form('hundreds'), before(row(optional(row(word('to', 'dash'), word('digits', 'hundreds'))), touching, amOrPm))),
  ([[number = 0]]): Clock => ({ hour: Math.floor(number / 100), minute: number % 100, isExact: true }),
)
/** "7.30" */
const dotted = either(written('dottedClock'), spaced, joined)

/** Blanks stand on both sides of the sign before, or on none. */
const evenBlanks = here((title, at) => touching.find(title, at - 1).length === touching.find(title, at).length)
/** "16h20 enfants", "alle 4 e 20 bambini" and "8 Uhr 30 Kinder" */
const surelyMinutes = either(
  row(unless('noCapitals'), touching),
  behind('andMinutes'),
  row(behind('h', 'oclock'), evenBlanks, before(word('quarter'))),
)
/** "20h 15 personnes", "6点10人聚餐" */
const ownAmount = row(notBefore(surelyMinutes), number, word('counted', 'several'))
/** "11 Uhr 20", but "15 Uhr 2 Karten kaufen" */
const ownMinutes = as(
  row(
    notBefore(either(dayBehind, ownAmount)),
    either(
      word('padded'),
      as(number, minute => (minute > 9 ? minute : null)),
      as(row(number, word('hourEnding')), ([minute]) => minute),
    ),
    notBefore(row(optional(word('of')), word('minutes', 'hours', 'h', 'oclock', 'ending'))),
  ),
  ([, minute]) => minute,
)

const fives = as(number, minute => (minute > 9 && minute % 5 === 0 ? minute : null))

interface Fraction {
  minute: number
  isBefore?: boolean
}

/** Before the hour: "halb 4", "quarter to 5". */
const fraction = either(
  as(word('half'), (): Fraction => ({ minute: 30, isBefore: true })),
  as(word('halfPast'), (): Fraction => ({ minute: 30 })),
  as(word('quarterPast'), (): Fraction => ({ minute: 15 })),
  as(word('quarterTo', 'threeQuarters'), (): Fraction => ({ minute: 45, isBefore: true })),
)
/** Behind it: "4 y media", "5 moins le quart". */
const fractionBehind = either(
  as(word('andHalf'), (): Fraction => ({ minute: 30 })),
  as(word('andQuarter'), (): Fraction => ({ minute: 15 })),
  as(word('lessQuarter'), (): Fraction => ({ minute: 45, isBefore: true })),
)

/** "2h", but "2 heures" */
export const hSign = as(row(notBefore(word('hours')), word('h')), ([, h]) => h)
/** "15h", "15h30", "5 heures et demie" */
export const withH = either(
  as(
    row(notBefore(numberBeforeHour), either(number, word('padded')), word('h'), optional(ownMinutes)),
    ([, hour, , minute]): Clock => ({
      hour,
      minute: minute ?? 0,
      isExact: minute !== undefined,
      isClear: true,
    }),
  ),
  as(row(number, word('h'), fractionBehind), ([hour, , fraction]): Clock => ({ hour, ...fraction, isClear: true })),
)

/** "Na 2 godziny" and "на 1 годину", but "на 2 годину" is at 2, "на 10 годин ранку" at 10, and "na 14 godz" at 14. */
const forHours = row(
  word('for'),
  either(
    as(row(number, notBefore(word('anHour'))), ([hours]) => (hours > 12 && hours < 24 ? null : hours)),
    // "Kurs na 20 godzin"
    as(row(where('countedHours'), number, notBefore(word('anHour', 'atHour'))), ([, hours]) => hours),
    as(number, hours => (hours === 1 ? hours : null)),
  ),
  word('hours'),
  notBefore(word('barePart')),
)

/** "O siódmej dwadzieścia", "o siódmej dziesięć" */
const minutesInWords = either(
  as(word('minuteNumber'), fives => fives * 5),
  as(word('number'), minutes => (minutes === 10 ? minutes : null)),
)

const noonOrMidnight = as(clearPart, (place): Clock | null =>
  place === 0 || place === noon ? { hour: 12, minute: 0, part: place } : null,
)

/** An hour, whatever stands beside it. */
export const clearHour = as(
  either<Piece<Clock>[]>(
    as(row(written('clock'), optional(word('hourEnding'))), ([clock]) => clock),
    as(word('endOfDay'), (): Clock => ({ hour: 23, minute: 59 })),
    as(row(word('atOne'), optional(row(ownMinutes, noAmount))), ([, [minute] = [0]]): Clock => ({ hour: 1, minute })),
    as(
      row(
        either(written('clock'), dotted),
        notBefore(row(word('hours'), word('of'))), // "15:00 heure du conte"
        word('oclock', 'h'),
      ),
      ([clock]) => clock,
    ),
    as(row(named, word('oclock')), ([clock]) => clock),
    as(row(named, word('oclock'), ownMinutes), ([clock, , minute]) => ({ ...clock, minute })),
    as(row(word('hourNumber'), minutesInWords, alone), ([hour, minute]) => ({ hour, minute, isExact: true })),
    // "15h30", but "2h30" of hiking
    as(withH, clock => (clock.isExact && clock.hour > 4 ? clock : null)),
    as(row(either(named, written('clock'), dotted), amOrPm), ([clock, part]) => ({
      ...clock,
      part,
      isExact: false,
    })),
    as(row(fraction, named, optional(word('oclock'))), ([fraction, clock]) => ({ ...clock, ...fraction })),
    as(row(named, optional(word('oclock')), fractionBehind), ([clock, , fraction]) => ({ ...clock, ...fraction })),
    as(row(noonOrMidnight, fractionBehind), ([clock, fraction]) => ({ ...clock, ...fraction })),
  ),
  (clock): Clock => ({ ...clock, isClear: true }),
)

/** Before an hour. */
const lead = either(
  as(word('at', 'atHour', 'by', 'from'), (): Weight => ({})),
  // "Um 15 Uhr Tisch für 20 Uhr reservieren"
  as(word('for'), (): Weight => ({ givesWay: true })),
)
const partOfHour = either(
  as(row(clearPart, optional(word('comma'))), ([part]) => part),
  // "晚8点", but "住两晚8点退房"
  as(row(notBehind('digits', 'number'), word('partOfHour')), ([, part]) => part),
)
const partBefore = optional(partOfHour)

const inPart = (clock: Clock, parts: (number | undefined)[]): Clock => ({
  ...clock,
  part: clock.part ?? parts.find(part => part !== undefined),
})

function time(clock: Clock, weight: Weight = {}, ...parts: (number | undefined)[]): Reading | null {
  const value = inPart(clock, parts)
  return minutesOf(value, false) === null ? null : { type: 'time', value, ...weight }
}

/** "De 10 a 8" is no time, but "de 9 a 5", "9-6" and "22-7" are. */
const canBeHours = (from: Clock, to: Clock) =>
  from.isClear || to.isClear || from.hour <= to.hour || to.hour < 6 || from.hour > 17 || isWholeShift(from, to)

function range(from: Clock, to: Clock, part?: number): Reading | null {
  const value: [Clock, Clock] = [inPart(from, [part]), to]
  return canBeHours(from, to) && rangeOf(value, false) ? { type: 'timerange', value } : null
}

const start = as(
  row(either(clearHour, withH, named, dotted), optional(clearPart)),
  ([clock, part]): Clock => ({
    ...clock,
    part: clock.part ?? part,
    isClear: clock.isClear || part !== undefined,
  }),
)
const clearStart = as(start, clock => (clock.isClear ? clock : null))
/** "Abends 9", "晚9点" */
const inItsPart = as(row(partOfHour, start), ([part, clock]) => ({ ...inPart(clock, [part]), isClear: true }))
/** "Bis 20.15", but "bis 20.06" can be a day. */
const to = row(notBefore(row(word('until', 'by'), dottedDay)), word('to', 'dash'))
/** "到6号楼", "到6月底", but "14:00-16开会" and "10h às 12hs" */
export const toOwnNumber = row(word('to'), touching, number, touching, word(...names, 'unit', 'unclearDay'))
/** "De 9 à 11", "das 10 às 11", "10h às 12h". */
const untilHour = row(notBefore(toOwnNumber), to, optional(either(lead, word('theHours'))))
/** "9-11", "9 to 11", but "salle 12 à 14h". */
const until = row(notBefore(word('at', 'atHour')), untilHour)
/** "9:30-11am", "10h às 12h" */
export const clearRange = as(
  row(either(start, inItsPart), until, either(clearStart, inItsPart)),
  ([from, , to]): [Clock, Clock] => [from, to],
)
const andHour = row(word('and', 'to'), optional(either(lead, word('theHours'))))
/** "Von 9 bis", "zwischen 9 und" */
const fromHour = either(row(word('from', 'atHour'), start, untilHour), row(word('between'), start, andHour))

/** "Réunion 1h à 10h", but "garde 1h à 6h" and "travail 5h à 13h" */
export const lengthAndHour = as(row(withH, before(word('to')), word('at', 'atHour'), start), ([{ hour }, , , to]) =>
  hour > 0 && hour < 4 && to.hour - hour > 5 ? hour : null,
)

const opening = either(first, behindDay, behind('shortWeekday', 'someWeekday', 'ending'))
const endsInS = here(({ words }, at) => /s$/i.test(words[at]?.text ?? ''))
const plural = as(row(before(inEnglish(word('amount'))), endsInS), () => false)
/** No range counts it. English takes each "…s" for an amount: "emails", but "boxes to move". */
const uncounted = row(
  notBefore(row(unless('noCapitals'), touching)), // "8-10k run", "10-15-minute walk"
  notBefore(either(word('several'), row(word('amount'), word('of', 'to', 'from', 'for')))),
  either(noAmount, plural),
)
/** "À 17h", but "9 à 17". */
const at = row(
  notBefore(row(word('for'), number, word('dash'), number)), // "tort na 10-12 osób"
  either(word('atHour'), row(notBefore(word('to')), word('at')), row(notBehind('digits'), word('at'))),
  optional(word('anHour')),
)

export const sureHours = [
  // In English, "at 8" is always an hour.
  rule([inEnglish(word('atHour')), inDigits, optional(clearPart)], ([, clock, part]) =>
    time(clock, { givesWay: true }, part),
  ),
  // "A las 8 de la tarde", "um 4 30 morgens", but "8 30 à 10 30 du matin"
  rule([partBefore, at, either(named, spaced), clearPart], ([, , clock, part]) => time(clock, {}, part)),
  // "Alle 17.30 nuoto", but "at 2.50 each"
  rule(
    [first, notBefore(inEnglish(word('atHour'))), word('atHour'), dotted, optional(clearPart)],
    ([, , , clock, part]) => time(clock, {}, part),
  ),
  // "Abends um 9 Heizung runterdrehen"
  rule([clearPart, optional(word('comma')), word('at', 'atHour'), named], ([part, , , clock]) => time(clock, {}, part)),
  // "Eine Stunde vor 14 Uhr"
  rule([either(number, word('a')), word('hours', 'minutes'), word('by', 'after'), clearHour], unclear),
  rule([word('hours', 'minutes', 'halfHour'), word('endOfDay')], unclear),
  // "差5分钟8点"
  rule([word('unclearHour'), number, word('minutes'), clearHour], unclear),
  // "15 Uhr 30 Jan abholen", but "Zahnarzt 15 Uhr 30 Jan"
  rule(
    [first, optional(lead), named, word('oclock'), fives, before(row(word('name'), notBefore(end)))],
    ([, weight, clock, , minute]) => time({ ...clock, minute }, weight),
  ),
  // "Estetista alle 15 mar"
  rule([hourOfWeekday], ([[, hour]]) => time({ hour, minute: 0 })),
  // "Domani 1h alle 10 palestra"
  rule([behind('length'), word('atHour'), named, noAmount], ([, , clock]) => time(clock)),
  // "Um 15 Friseur"
  rule([first, word('at', 'atHour'), inDigits, noHour], ([, , clock]) => (clock.hour > 12 ? time(clock) : null)),
  // "Um 8 30 Zahnarzt"
  rule([first, word('at', 'atHour'), spaced], ([, , clock]) => time(clock)),
  // "Abends um 8 Uhr", "at 8:30 in the evening"
  rule([partBefore, optional(lead), clearHour, optional(clearPart)], ([before, weight, clock, behind]) =>
    time(clock, weight, behind, before),
  ),
  // "8点的火车", but "买8点的电影票"
  rule(
    [where('possessiveBehind'), either(first, behindDay), partBefore, clearHour, word('possessive')],
    ([, , before, clock]) => time(clock, {}, before),
  ),
  // "At noon"; "Minuit à Paris" is a film, if the title has another hour.
  rule([lead, noonOrMidnight], ([weight, clock]) => time(clock, weight)),
  rule([noonOrMidnight], ([clock]) => time(clock, { givesWay: true })),
  // "À 15h"
  rule(
    [partBefore, notBefore(forHours), word('at', 'atHour', 'by', 'from'), withH, optional(clearPart)],
    ([before, , , clock, behind]) => time(clock, {}, behind, before),
  ),
  // "Départ 15h24 mars" may lack a blank.
  rule([number, word('h'), touching, number, notBefore(isName), word('month')], unclear),
  // "5h du matin"
  rule([withH, clearPart], ([clock, part]) => time(clock, {}, part)),
  // "Concert 20h"
  rule([notBefore(forHours), optional(word('for')), withH, notBefore(word('of'))], ([, , clock]) =>
    clock.hour > 12 && clock.hour < 24 ? time(clock) : null,
  ),
  // "Friseur Samstag 9h", "Zahnarzt Mo 10h", but "Samstag 8h arbeiten"
  rule([closeBehind('day', 'shortWeekday'), withH, end], ([, clock]) => (clock.hour > 6 ? time(clock) : null)),
  // "Alle 18 e 15"
  rule(
    [partBefore, word('atHour'), named, word('andMinutes'), ownMinutes, optional(clearPart)],
    ([before, , clock, , minute, behind]) => time({ ...clock, minute }, {}, behind, before),
  ),
  // "9:30-11", "10h às 12h"
  rule([partBefore, optional(lead), clearRange], ([before, , [from, to]]) => range(from, to, before)),
  // "Cours de 2h à 18h"
  rule([word('from', 'of'), lengthAndHour], unclear),
  // "Sirop 8h et 20h", but "marche 2h et 20h ciné"
  rule([number, word('h'), word('and', 'or', 'comma'), number, word('h')], ([hour, , , other]) =>
    hour > 4 && other > 4 ? unclear() : null,
  ),
  rule([partBefore, either(lead, notBefore(lengthAndHour)), clearStart, untilHour, start], ([before, , from, , to]) =>
    range(from, to, before),
  ),
  // "Von 14 bis 15 Uhr", "zwischen 9 und 11 Uhr"
  rule([partBefore, fromHour, clearStart], ([before, [, from], to]) => range(from, to, before)),
  // "Ore 9-17 lavoro"
  rule([partBefore, word('atHour'), start, untilHour, start, noAmount], ([before, , from, , to]) =>
    range(from, to, before),
  ),
  // "At 14 hours"
  rule([word('atHour'), number, word('hours')], ([, hour]) => time({ hour, minute: 0 })),
  // "Von 9 bis 17 arbeiten", but "read from 10 to 20 pages"
  rule([opening, fromHour, start, noAmount], ([, [, from], to]) => range(from, to)),
  // "Meeting moved from 2 to 3:30"
  rule([word('moved'), optional(word('from')), start, untilHour, start], unclear),
]

/** "Um 5", but "um 7 Zwerge" and "nach 8 Stunden Arbeit". */
export const likelyHours = [
  // "Dîner à deux vendredi à 20h"
  rule([word('at'), word('number')], ([, hour]) => time({ hour, minute: 0 }, { givesWay: true })),
  rule(
    [partBefore, at, either(named, dotted), notBefore(either(word('hours'), ownQuarter)), optional(clearPart)],
    ([before, , clock, , behind]) => time(clock, {}, behind, before),
  ),
  // "8 rano", but "el 24 por la noche"
  rule([notBehind('for', 'the', 'theDay'), named, clearPart], ([, clock, part]) => time(clock, {}, part)),
  // "Von 9 bis 17", "between 8 and 12"
  rule([partBefore, fromHour, start], ([before, [, from], to]) => range(from, to, before)),
]

function timeApart(part: number): Reading | null {
  const hour = Number.parseInt(timeOfPart(part) ?? '', 10)
  return hour ? time({ hour, minute: 0, isPadded: true }) : null
}

/** In a title with a day. */
export const hoursOfDay = [
  // "Um 8 Mama anrufen heute Abend", "ven alle 9 dentista", but "nach 8 Jahren" and "vor 3 Leuten"
  rule(
    [first, notBefore(word('by', 'after', 'from')), word('at', 'atHour'), inDigits, noHour, noAmount],
    ([, , , clock]) => time(clock),
  ),
  // "Friday call mum in the evening", but "tomorrow at 8, closed in the afternoon"
  rule([notBefore(inTimedTitle), word('partApart'), either(end, before(word('day')))], ([, part]) => timeApart(part)),
  // "Por la noche llamar a mamá el lunes"
  rule([first, notBefore(inTimedTitle), word('partApart')], ([, , part]) => timeApart(part)),
  // "Demain dentiste 9h", but "demain 2h de ménage"
  rule([notBefore(forHours), optional(word('for')), withH, notBefore(word('of'))], ([, , clock]) =>
    clock.hour > 6 ? time(clock) : null,
  ),
  // "Finish the report tomorrow by 3", but "Freitag 9 bis 17"
  rule(
    [notBehind('digits'), word('by', 'from'), named, optional(clearPart), notBefore(word('to', 'dash')), alone],
    ([, , clock, part]) => time(clock, {}, part),
  ),
]

/** "Haircut sat 12", "Freitag 9-11", "18.30 w piątek". */
export const hoursBeside = [
  // "Train sat 9.30 to Leeds"
  rule([behindDay, dotted, notBefore(row(word('dash', 'to'), word('digits', 'number')))], ([, clock]) => time(clock)),
  rule([written('dottedClock'), before(word('day'))], ([clock]) => time(clock)),
  // "Donnerstag 18.30 bis 20.15 Pilates", "friday 4 30 to 5 30 piano"
  rule([dotted, word('to', 'dash'), dotted], ([from, , to]) => range(from, to)),
  // But "amanhã um jantar"
  rule(
    [behindDay, notBefore(row(one, word('verb'))), named, notBefore(word('and', 'or', 'to', 'dash')), hourEnds],
    ([, , clock]) => time(clock),
  ),
  // "Friday 9 first lesson", but "friday 2 first aid kits"
  rule([behindDay, named, beforeUncounted], ([, clock]) => (clock.hour > 6 ? time(clock) : null)),
  rule([behindDay, start, untilHour, start, hourEnds], ([, from, , to]) => range(from, to)),
  // "Mo 8-10 Mathe", "friday 9-12 emails", "wednesday 3-4 piano", but "today 2-3 job applications"
  rule([behindDay, start, untilHour, start, uncounted], ([, from, , to, [, , isSingular]], { traits }) => {
    const isLater = isSingular && to.hour - from.hour > (from.hour < 3 ? 1 : 0)
    const isOfTwelve = traits.includes('hoursOfTwelve') && (isLater || from.isExact || to.isExact)
    const needsPart = (from.hour === 6 || from.hour === 7) && to.hour > 7 && to.hour < 13
    return isOfTwelve || from.hour > (to.hour > 12 ? 5 : 6) ? range({ ...from, needsPart }, to) : null
  }),
  // "Sexta 2 da tarde reunião"
  rule([behindDay, named, clearPart], ([, clock, part]) => time(clock, {}, part)),
  // "Lundi 9h du beurre", but "lundi 2h de ménage"
  rule([behindDay, before(row(number, hSign)), withH], ([, , clock]) => (clock.hour > 6 ? time(clock) : null)),
  // "Sunday from 2 family lunch", "riunione ven alle 9 ufficio", but "ven alle 9 persone"
  rule([behindDay, word('by', 'from', 'atHour'), start, notBefore(word('to', 'dash', 'counted'))], ([, , at]) =>
    time(at),
  ),
]
