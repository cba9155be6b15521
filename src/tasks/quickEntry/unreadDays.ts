import type { QuickEntrySpan, SpanType } from './phrase'
import { anyOf, monthWords, weekdayNames, weekdayWords } from './words'

// Days and hours that a text names in English, but in a way that quick entry doesn't know. Whatever else it says, it would
// then stand on a wrong day: today, or at the hour of the form. What was read already is hidden behind "|".

const weekday = `(?:${anyOf(weekdayWords)})`
const longWeekday = `(?:${weekdayNames.join('|').toLowerCase()})`
const unit = '(?:days?|weeks?|fortnights?|months?|years?)'
const month = `(?:${anyOf(monthWords)})`
const words = (...forms: string[]) => new RegExp(`\\b(?:${forms.join('|')})\\b`)

/** Several days, and days that are counted from another one. */
const always = words(
  `${weekday}\\s*(?:,|&|-|–|and|or|to|till?|until|through)\\s*(?:on\\s+)?${weekday}`,
  `(?:today|tomorrow)\\s+or\\s+(?:on\\s+)?(?:tomorrow|${weekday})`,
  `${weekday}\\s+(?:week|mornings|afternoons|evenings|nights)`,
  `(?:days|weeks?|months?|day\\s+(?=from|before))\\s*(?:from|after|before)\\s+(?:${weekday}|today|tomorrow)`,
  `(?:an?|one|two|\\d)\\s+weeks?\\s+(?:on\\s+)?(?:${weekday}|today|tomorrow)`,
  `(?:every|each)\\s+(?:\\w+\\s+){0,2}${unit}`,
  '\\d{1,2}\\s+(?:minutes\\s+)?past\\s+\\w+',
)

const withoutDay = words(
  `(?<!\\b(?:mrs?|ms|miss|dr)\\s)${longWeekday}s?(?!['’-]\\w)`,
  'weekdays',
  '(?:the|this|next|every|on|at|over)\\s+weekends?',
  `(?:in|after)\\s+(?:\\w+\\s+){1,2}${unit}`,
  '(?:this|next|last)\\s+(?:week|month|year)',
  `(?:end|middle|start|beginning)\\s+of\\s+(?:the\\s+|this\\s+|next\\s+)?(?:week|month|year|${month})`,
  `(?:early|mid|late)[\\s-]+${month}`,
  '(?:once|twice|times)\\s+(?:a|per)\\s+(?:day|week|month)',
  `${month}\\s+\\d{1,2}`,
  `\\d{1,2}\\s+may`,
  `on\\s+the\\s+(?:1[3-9]|2\\d|3[01])(?:st|nd|rd|th)`,
  '\\d{4}-\\d\\d-\\d\\d',
  '(?!24/7)(?:1[3-9]|2\\d|3[01])/(?:0?[1-9]|1[0-2])(?!/)',
)

const withoutHour = words(
  '(?:half|past)\\s+(?:\\d{1,2}|one|two|three|four|five|six|seven|eight|nine|ten|eleven|twelve)',
  "o['’]clock",
  '(?:in\\s+the\\s+(?:morning|afternoon|evening)|at\\s+night)',
  'at\\s+\\w+\\s+(?:fifteen|thirty|forty-five)',
  'at\\s+(?:five|ten|twenty)\\s+(?:to|past)',
)

/** `undated` still has the dates and times that were read, `rest` has none of them. */
export function namesUnreadDay(undated: string, rest: string, read: QuickEntrySpan[]): boolean {
  const has = (...types: SpanType[]) => read.some(span => types.includes(span.type))
  // A weekday beside the date of another one.
  const isContrary = read.some(span => !span.value)
  const hasHour = has('time', 'timerange') || read.some(span => span.impliedTime)
  const hasDay = has('date', 'recurrence')
  return (
    isContrary ||
    always.test(undated) ||
    (!hasDay && withoutDay.test(rest)) ||
    (hasDay && !hasHour && withoutHour.test(rest))
  )
}
