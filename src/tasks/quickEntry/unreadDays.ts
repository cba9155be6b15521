import { isDay, isHour, loneEnd, numberEnd, numberStart, patternOf, type QuickEntrySpan } from './phrase'
import { anyNumberWord, anyOf, dayPeriodTimes, dayWords, monthWords, weekdayWords } from './words'

// Once a title is read, nothing in it may still name a day or an hour in English: it would stand on a wrong one. What a plain
// word takes is the title's: "bus 38", "3 eggs". Each line is a way to name one.

const weekday = `(?:${anyOf(weekdayWords)})`
const unit = '(?:hour|minute|day|week|fortnight|month|year)s?'
const month = `(?:${anyOf(monthWords)})`
const part = `(?:${anyOf(dayPeriodTimes)})`
const day = `(?:${dayWords})`
const nth = '\\d{1,2}(?:st|nd|rd|th|ish)?'
const date = `(?:${nth}(?: of)? ${month}|${month} ${nth})`
const numericDate =
  '(?:\\d{4}-\\d\\d-\\d\\d|\\d{1,2}([/.-])\\d{1,2}\\1(?:\\d{4})?|(?!24/7)(?:1[3-9]|2\\d|3[01])/(?:0?[1-9]|1[0-2])(?!/))'
const hour = `(?:${numberStart}\\d{1,2}(?::\\d\\d)?(?:(?<=:..)|\\s*[ap]m)|noon|midnight)`
const both = '(?:&|and|or)'
const joint = `(?:-|–|${both}|to|till?|until|through)`
const alone = `(?:(?= ${both}\\b)|${loneEnd})`
// "Tomorrow 8 or 9", but "tomorrow 1 or 2 bottles".
const number = `(?:${nth}|${anyNumberWord})${numberEnd}(?=(?: ${both} \\S+)?${loneEnd})`

const words = (...forms: string[]) => patternOf(`\\b(?:${forms.join('|')})(?!\\w)`, '')

/** Several days, and days that are counted from another one. */
const never = words(
  `${weekday}(?<!\\b(?:the|mrs?|ms|miss|dr) \\w+)(?: ${part})?[\\s,/]*(?:${joint}\\s*)?(?:(?:on|next|for) )?${weekday}`,
  `(?:today|tonight|tomorrow|on ${weekday})\\b(?!['’]|.{0,99}\\babout\\b).{1,99}\\bon ${weekday}`,
  `(?:today|tonight|tomorrow) ${both} (?:on )?${day}`,
  `${nth}\\s*${joint}\\s*(?:the )?${date}`,
  `${date}(?:\\s*${joint})? (?:the )?${number}`,
  `${weekday} (?:week|after next|${part}s)`,
  `(?:(?<!day )after|${unit} (?:from|before)|(?:an?|one|two|\\d) (?:weeks?|fortnight)(?: on)?) ${day}(?!['’-])`,
  `(?:every|each) (?:(?:\\w+ ){0,2}${unit}|\\d+)`,
  `except (?:on |for )?${weekday}s?`,
  // "Five to ten" may be cakes.
  `(?:ten|twenty) to (?:${anyNumberWord})`,
)

const withoutDay = words(
  `(?<!\\b(?:mrs?|ms|miss|dr|about)\\s)${weekday}(?<=day)s?(?!['’-]\\w)`,
  '(?:the|this|next|every|on|at|over) weekends?',
  `(?:in|after) (?:\\w+ ){1,2}${unit}`,
  '(?:this|last) (?:week|month|year)',
  `(?:next|early|mid|late|in|(?:end|middle|start|beginning) of(?: \\w+)?)[\\s-]+(?:week|month|year|${month})`,
  '(?:once|twice|times) (?:a|per) (?:day|week|month)',
  `on (?:[a-z'’]+ ){0,2}\\w*(?:day|eve)${alone}`,
  date,
  'on the (?:1[3-9]|2\\d|3[01])(?:st|nd|rd|th)',
  numericDate,
)

const withoutHour = words(
  `(?:half|past) (?:\\d{1,2}|${anyNumberWord})`,
  `(?:${anyNumberWord}) (?:fifteen|twenty|thirty|forty|fifty)`,
  'at (?:five|ten|twenty) (?:to|past)',
  `(?:un)?till? ${number}`,
)

// Beside a piece that was read. "Noon-1pm" is one hour, so that neither "to" nor a dash counts before it.
const before = patternOf(
  `\\b(?:${hour}(?:[\\s,]*|\\s*${both}\\s*)|(?:${nth}|${part})\\s*${both}\\s*|(?:un)?till? )(?:(?:at|on) )?$`,
  '',
)
const after = patternOf(
  `^(?:[\\s,]*(?:${joint}\\s*)?(?:(?:at|from|on) )?(?:${hour}|${numericDate}|${number})(?!\\w)| ${both} ${part}${alone}| (?:minutes )?past (?:\\d|${anyNumberWord}))`,
  '',
)

/** `undated` still has the dates and times that were read, `rest` has none of them. English gave the pieces in `own`. */
export function namesUnreadDay(undated: string, rest: string, read: QuickEntrySpan[], own: QuickEntrySpan[]): boolean {
  return (
    // A weekday beside the date of another one.
    read.some(span => !span.value) ||
    never.test(undated) ||
    own.some(
      ({ start, end }) => before.test(rest.slice(0, start).slice(-50)) || after.test(rest.slice(end, end + 50)),
    ) ||
    (!read.some(span => isDay(span.type)) && withoutDay.test(rest)) ||
    (!read.some(span => isHour(span.type)) && withoutHour.test(rest))
  )
}
