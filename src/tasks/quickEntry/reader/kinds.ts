// What the words of a language can be. In the files of `words`, each kind has a plain list: one text with commas between the
// words. A word may be several ("day after tomorrow"), "*er" is all that ends so, and "早|退房" is 早 where 退房 follows. Where
// its place in the list says what a word stands for, the list is an array.

/** Before a day or an hour, or between two. */
export const prepositions = [
  'on', // "am Freitag"
  'the', // "le 5"; "il martedì" may be every one
  'theDay', // "dia 5", "am 24."
  'theHours', // "entre las 9 y las 11"
  'by', // "bis Freitag", "before 5pm"
  'after',
  'from', // "ab Montag", "von 9 bis 17"
  'of', // which day something is from: "vom Montag"
  'for', // "für Montag", "um 15 Uhr Tisch für 20 Uhr"
  'about', // "über Mittwoch reden"
  'at', // "um 5", but "um 7 Zwerge"
  'atHour', // "a las 5"
  'between',
  'to',
  'and',
  'or',
] as const

/** The words of one list all say the same. */
export const kinds = [
  ...prepositions,
  // Beside the name of a day
  'next',
  'this',
  'notNext', // "letzten Freitag", "übernächste Woche"
  'gone', // the same behind it: "venerdì scorso"
  'coming', // "lunes que viene"
  'yearSign', // "2026年"
  'monthSign', // "3月"
  'daySign', // "20 числа"
  'dayBeside', // "día 20 a las 10", but "reto día 12"
  'ending', // of a day's number: "1st"
  'hourEnding', // "14tej", "5点15分"
  'a', // "in a week"
  'partEnding', // "明晚上8点", but "明晚上课"
  // Some time from now
  'in',
  'later', // "两周后"
  'beforeIt', // "周五之前"
  'afterIt', // "周五之后"
  // Series
  'every',
  'weeklyOn', // "los lunes"
  'other', // "every other friday"
  'except',
  'until',
  'daily',
  'weekly',
  'biweekly',
  'monthly',
  'yearly',
  'adjective', // "monthly pass"
  'howOften', // and not on which day: "wöchentlich"
  'once', // a plain word that makes "monday to friday" a single week: "tennis camp"
  'workdays',
  'working', // "cada día laborable"
  'weekends',
  // With the number of an hour
  'oclock',
  'atOne', // "à uma"
  'endOfDay', // "before midnight"
  'h', // "15h", "15 heures", or "2h" of work
  'anHour', // "na godzinę", but "na godzinę 10"
  'am',
  'pm',
  'half', // "halb 4"
  'halfPast', // "half past 4"
  'andHalf', // "4 y media"
  'quarterPast',
  'andQuarter',
  'quarterTo',
  'lessQuarter',
  'threeQuarters', // "dreiviertel 4"
  'andMinutes', // "4 y 20"
  // Lengths
  'lasting', // "während"
  'hours',
  'minutes',
  'halfHour',
  'shortHours', // "8h" of work
  'shortMinutes',
  // What a title keeps for itself
  'name', // looks like a day or an hour, or makes one of the number before it: "Mardi gras", "am 10. Hochzeitstag"
  'person', // "Frau Freitag"
  'moved', // "from 2 to 3" is no length then
  'street', // "rue du 4 Septembre", "12 Elm Road"
  'game', // "jeu de cartes", but "jeu de 14h à 16h"
  'numbered', // "Seite 14 bis 18"
  'room', // also numbered, but "chambre 20/03" can be a day
  'amount', // "8.50 Euro"
  'plural', // looks like a verb: "5 zdjęć"
  'event', // a plain word that no number counts: "2/3 aniversário", "Freitag 9 Zahnarzt"
  'ofNight', // a plain word for hours that aren't in the daytime: "Nachtschicht Freitag 10-6"
  'counted', // a plain word that goes with the number before it: "viernes 13 personas a cenar"
  'several', // a plain word that a range goes with: "Freitag 8-10 Kinder", but "um 8 Kinder wecken"
  // No hour before them counts them: "à 5 appeler", "um 5 mit Jonas"
  'verb',
  'small',
  'possessive', // "周一的邮件", "Ben's 21st"
  // Names a day or an hour that nobody can tell
  'unclear',
  'unclearDay', // unless another one is read: "Easter monday"
  'unclearHour', // before a number: "ten to 5"
  'edge', // "Anfang April"
  'parts', // "monday mornings"
] as const

/** The place of a word in these lists says what it stands for. */
export const places = [
  'near', // from two days ago to three days later
  'weekday', // from Sunday on
  'someWeekday', // also other words: "quinta"
  'shortWeekday',
  'everyWeekday', // "montags"
  'weekdays', // of every week, behind "les" and its like
  'weekdayOf', // only behind "from", "until", "next" and their like: "poniedziałku"
  'month',
  'shortMonth',
  'number', // from one on
  'hourNumber', // "o trzeciej"
  'minuteNumber', // behind it, in fives: "o siódmej dwadzieścia"
  'dayNumber', // "drugiego kwietnia"
  'nth', // "erster"; before it the last one
  'unit', // day, week, month, year, fortnight
  'part', // of a day: "in the evening"
  'barePart', // only behind a day or the number of an hour: "friday evening", "10 годин ранку"
  'partOfHour', // only right before an hour: "晚8点"
  'partApart', // also apart from its day: "lunes llamar a mamá por la noche"
  'everyPart', // "щовечора"
  'ownPart', // stays in the title: "周五晚餐7点"; at dawn, the hour may also stand further on: "早起看日出5点"
  'ownHalf', // "dinner at 8", but "cook dinner at 10"; at night, also within a title: "kids to bed at 8"
  'partOfToday', // "stasera"
  'partOfTomorrow', // "domattina"
] as const

export const partsOfDay = ['midnight', 'dawn', 'morning', 'noon', 'afternoon', 'evening', 'night'] as const

/** How a number is written, and what else stands in a title. */
export const forms = [
  'digits', // one or two
  'hundreds', // up to 1999: "in 100 days", "1030am"
  'year',
  'clock', // 15:30
  'dotted', // 24.3, or 2.1
  'dottedClock', // 15.30
  'dottedDate', // 24.03
  'decimal', // 1,5
  'price', // 2,50
  'slashed', // 24/3
  'fraction', // 1/2
  'date', // 2026-03-24
  'padded', // "07"
  'quarter', // 15, 30 or 45: "at 7 30"
  'comma',
  'dash',
  'bracket',
  'hidden', // a link, a tag, an amount
  'emoji', // a plain word beside which a day or an hour may stand as if nothing did
  'dottedWeekday', // "Mo."
  'plain', // any other word
  'day', // read as a day, so that an hour may stand beside it
  'series', // the same, of a series
  'hour',
  'length',
] as const

/**
 * What languages do in different ways. One that is added names each trait whose first example is true of it, and not the one
 * behind "but".
 */
export const traits = [
  // Days
  'bareDays', // "le 24", "dentysta 20 o 10:00", but "der 24." and "the 24th"
  'onlyBareDays', // "vendredi 13" is a date and "Paris 15e" none, but "haircut 20th" is one
  'dotBehindDays', // "am 24.", "24. 3."
  'clearShortDays', // "Mo" is no other word, but "mar" and "jeu" are
  'countedWeekdays', // "下周五" is in the next week, as 周五 is a week's fifth day; but "next friday" may be in this one
  'clearEndings', // "20号体检" is on that day, but "20th birthday" is no day
  'toDays', // "a" goes with the day in "aniversário a 5 de abril", but "to" not in "extend it to 5 April"
  'monthsRunOn', // on 31 January, "in a month" is 3 March, but "in einem Monat" 28 February
  // Written dates
  'dottedDates', // "24.03 dentysta", but "Python 3.10"
  'monthFirst', // "3/24", but "24/3"
  'yearFirst', // "2026/3/24", but "24/3/26"
  'fractionDates', // "3/4开会" is on that day, but "3/4 cup" is a part
  // Hours and lengths
  'bareRanges', // "réunion 14 à 16h" can last two hours, but "dentista 20 alle 10" is on the 20th
  'hoursOfTwelve', // "wednesday 3-4 piano" is in the afternoon, but in "mercredi 3-4 croissants" they are counted
  'countedHours', // "na 20 godzin" lasts so long, but "на 20 годин" is at 20:00
  // Words
  'housesFirst', // "5 rue Pasteur", but "via Roma 5"
  'capitalNames', // within a sentence, only names have a capital: "assistir Sexta-feira 13"
  'capitalNouns', // "morgen Zahnarzt", but "demain Gio"
  'noCapitals', // "给周一鸣回电话" names a person, but "mr friday" has to be "Mr Friday"
  'looseCompounds', // "every monday morning run", "the first April shower", but "jeden Montag Morgenlauf"
  'ofIsWith', // "1/4 z Anią", but "1/4 de brie"
  'possessiveBehind', // "周一的邮件", but "Mails vom Montag"
  'smallPlurals', // "3 квіти" and "9 квітів", so that "9 квіти" is at nine; but "3 lettere" and "9 lettere"
] as const

export type Trait = (typeof traits)[number]

export type Kind = (typeof kinds)[number] | (typeof places)[number] | (typeof forms)[number]

export type WordLists = { [kind in (typeof kinds)[number]]?: string } & { [kind in (typeof places)[number]]?: string[] }

/** The lists of a language, and all its traits. */
export type Lists = WordLists & { traits: Trait[] }

export type ListsByLanguage = Record<string, Lists>
