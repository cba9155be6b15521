import { anyWeekday, beforeHour, clearDay, lateDate, noHour, number, one, soonWithMonth } from './days'
import { clearHour } from './hours'
import { prepositions } from './kinds'
import {
  among,
  as,
  before,
  behind,
  capital,
  either,
  form,
  here,
  isName,
  list,
  names,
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
import { own, ownDay, rule } from './reading'

// What looks like a day or an hour, and belongs to the title.

const thing = before(row(notBefore(word('small', 'atHour')), word(...things)))

const isDay = among('weekday', 'someWeekday', 'shortWeekday', 'weekdayOf', 'slashed')
const announcesDay = among('on', 'the', 'theDay', 'by', 'from', 'until', 'to', 'dash')
const isEvent = among('event')
const isJoint = among('comma', 'and', 'or')
/** "Le 1/4", "venerdì, 3/4" and "Prüfung 1/4 Mathe" are days, but "farina e 1/2 litro" is none. */
const notBehindDay = here(({ words }, at) => {
  const last = words[at - 1]
  return !isDay(isJoint(last) ? words[at - 2] : last) && !announcesDay(last) && !(at === 1 && isEvent(last))
})

const isAtHour = among('atHour')
const noHourBefore = here(({ words }, at) => !isAtHour(words[at - 2]))
const streetName = either(word('plain', 'street'), noHourBefore)
const isPrice = among('price')
const isTo = among('to', 'dash')
/** Whether "8,15" is an hour. */
const priceOfHour = either(
  // "Alle 17,30", but "melons at 2,50"
  here(({ words }, at) => isAtHour(words[at - 1]) && !words[at - 1]?.senses.isEnglish),
  // "Um 8,15 Uhr", but "merenda 2,50 ore 17"
  row(word('price'), notBefore(word('atHour')), word('oclock', 'h', 'shortHours', 'hours')),
  // "Das 9,30 às 11,30", but "merenda 3,50 alle 17"
  row(word('price'), optional(word('to')), word('atHour'), word('price')),
  // "Freitag 8,15-9,45", but "ice cream 2,50-3,50", "8,50-9 Euro" and "ciné 8,50 à 20h"
  row(
    as(form('price'), ([hour = 0]) => (hour > 6 ? hour : null)),
    notBefore(word('atHour', 'at')),
    word('to', 'dash'),
    word('digits', 'clock', 'price'),
    notBefore(word('amount', 'counted', 'hidden')),
  ),
  here(({ words }, at) => isTo(words[at - 1]) && isPrice(words[at - 2])),
)

/** Behind a room or a bus, no number of it. */
const clearDate = either(
  lateDate('slashed'),
  lateDate('date'),
  // "Raum 24.03 um 10", but "morgen 10 Uhr Raum 14.03"
  row(where('dottedDates'), lateDate('dotted'), beforeHour),
  // "Sala 20 de março", but "Sala 25 de Abril"
  row(notBefore(row(number, word('of'), isName)), soonWithMonth),
)

export const titlesOwn = [
  // "Frau Freitag", "Mr Friday"
  rule([word('person'), capital, either(anyWeekday, word('month')), notBefore(word('part'))], own),
  // "Guardare Otto e mezzo", "Робінзон і П'ятниця"
  rule([notBehind('comma'), isName, word('number')], own),
  rule([behind('and'), isName, anyWeekday], own),
  // "Seite 14 bis 18", "Version 2.1", but "autobus 24.03 7:00" and "sala 20 de marzo"
  rule(
    [
      notBefore(row(word('room'), clearDate)),
      word('numbered'),
      either(number, form('dotted', 'slashed', 'date')),
      noHour,
      notBefore(word('ending', 'h', 'hours')),
    ],
    own,
  ),
  rule([word('numbered'), number, notBefore(word('atHour')), word('to', 'dash', 'and'), number, noHour], own),
  rule([word('numbered'), word('from'), number, word('to'), number], own),
  // "5 rue Pasteur", "12 Elm Road", but "venerdì 20 corso Excel" and "at 3 Close the garage"
  rule([where('housesFirst'), number, streetName, optional(word('plain')), word('street')], own),
  // "8.50 Euro", "3 kg", "10 Euro monatlich", but "1h30 maths"
  rule(
    [
      notBehind('at', 'atHour', 'dash'),
      notBefore(row(behind('shortHours'), touching)),
      either(number, form('dotted')),
      word('amount'),
      optional(word('howOften')),
    ],
    own,
  ),
  // "Rappeler demain 06 15 22 30 45"
  rule([word('digits'), word('digits'), word('digits'), word('digits'), word('digits')], own),
  // "Domani 3,50 merenda"
  rule([notBefore(priceOfHour), word('price')], own),
  // "Jeu de cartes", but "kiné jeu de 14h à 16h"
  rule(
    [word('game'), word('of'), notBefore(either(word('clock'), row(number, word('h', 'hours', 'to', 'dash'))))],
    own,
  ),
  // "5 zdjęć", "3 квіти", but "il 24 gare di nuoto" and "завтра 9 квіти бабусі"
  rule([notBehind('at', 'atHour', 'dash', 'the'), number, word('plural')], ([, count], { traits }) =>
    traits.includes('smallPlurals') && count > 4 ? null : own(),
  ),
  // "Take 1/2 tablet"; "1/4 idraulico ore 9" may be on that day, and "3/4 dentista" and "3/4开会" are.
  rule(
    [
      unless('fractionDates'),
      notBehindDay,
      word('fraction'),
      optional(word('a')),
      notBefore(word('event', 'person')),
      thing,
    ],
    ownDay,
  ),
  // "吃1/2片药"
  rule([where('fractionDates'), word('fraction'), word('amount')], own),
  // "1/4 de brie", but "1/4 z Anią"
  rule([unless('ofIsWith'), notBehindDay, word('fraction'), word('of'), optional(word('the')), thing], ownDay),
  // "Na 1/2 godziny"
  rule([word('fraction'), notBefore(word('atHour')), word('hours')], own),
  // "Cancel the monthly subscription", but "weekly call" and "20 minutes daily reading"
  rule([behind(...names, ...prepositions, 'small', 'verb', 'moved', 'possessive'), word('adjective'), thing], own),
  // "Rue du 4 Septembre"
  rule([word('street'), optional(word('of')), number, optional(word('of')), word('month')], own),
  // "中山路12号"
  rule([where('clearEndings'), behind('street'), touching, number, word('ending')], own),
  // "1-1 with Sam", "2 for 1 pizza"
  rule(
    [
      notBehind('from', 'at', 'atHour', 'between'),
      either(
        as(row(number, word('dash', 'on'), number), ([one, , other]) => one === other || null),
        row(number, word('for'), number, noHour, notBefore(word('shortHours', 'shortMinutes'))),
      ),
    ],
    own,
  ),
  // "Über Mittwoch reden"
  rule([word('about'), optional(word('on', 'the')), clearDay], ownDay),
  // "周一的邮件"
  rule([where('possessiveBehind'), word('weekday', 'near'), word('possessive')], ownDay),
  // "买周六晚上8点的电影票"
  rule(
    [
      where('possessiveBehind'),
      behind('plain', 'amount', 'name', 'ownPart'),
      list(word('weekday', 'near'), word('to')),
      optional(word('part')),
      optional(clearHour),
      word('possessive'),
    ],
    ownDay,
  ),
  // "一点葡萄" are a few grapes.
  rule(
    [notBehind('part', 'near', 'weekday', 'partOfToday', 'partOfTomorrow'), one, word('oclock'), before(word('plain'))],
    own,
  ),
]
