import { hide } from './hiddenText'

// Quick entry knows English. What its patterns would misread in the language of the interface is put right in a working
// copy of the same length.

/** Stands for the words that belong to a time: no other "~" is left in the copy. */
export const ownLead = '~+'

interface OwnWords {
  /** Look like an English date or time: "mon frère" is for no Monday. */
  lookalikes: string[]
  /** Stand there only for the time that follows. */
  before: string
  after?: string
  /** Leads to the end of a range. */
  to: string
}

const dayBeforeMonth = '\\d{1,2}/\\d{1,2}(?:/\\d{4})?'
/** Fewer are rather a duration. */
const hourOfClock = '(?:[7-9]|1\\d|2[0-4])h'

const portuguese: OwnWords = {
  lookalikes: ['tom', hourOfClock],
  before: 'às|as|das|pelas|de',
  after: 'horas|h',
  to: 'às|as|a',
}

const ownWords: Record<string, OwnWords> = {
  de: { lookalikes: ['am', 'tod', 'tom'], before: 'um|ab|gegen|vor|von|bis', after: 'uhr', to: 'bis' },
  es: {
    lookalikes: ['mar', 'tom'],
    before: '(?:a|de|desde|sobre)(?: las?)?',
    after: 'horas|h',
    to: '(?:a|hasta)(?: las?)?',
  },
  fr: { lookalikes: ['mon', 'tue', 'mar', 'tom', hourOfClock], before: 'à|de|dès|vers|avant', to: 'à' },
  it: { lookalikes: ['tue', 'mar', 'tom'], before: '(?:alle|dalle)(?: ore)?|ore', to: 'alle' },
  pl: { lookalikes: ['tom'], before: '(?:o|od|około|przed)(?: godz\\.| godzinie)?|godz\\.', to: 'do' },
  'pt-BR': portuguese,
  'pt-PT': portuguese,
  uk: { lookalikes: [], before: 'о|об|з|від|до', to: 'до' },
}

const time = '\\d{1,2}:\\d\\d(?![\\d:])(?:\\s*[ap]m\\b)?'

const patterns = new Map(
  Object.entries(ownWords).map(([language, { lookalikes, before, after, to }]) => {
    const end = after ? `(?:\\s+(?:${after})(?!\\p{L}))?` : ''
    return [
      language,
      {
        lookalikes: new RegExp(`\\b(?:${[...lookalikes, dayBeforeMonth].join('|')})\\b`, 'giu'),
        times: new RegExp(`(?<!\\S)(?:(?:${before})\\s+)?(${time})${end}(?:\\s+(?:${to})\\s+(${time})${end})?`, 'giu'),
      },
    ]
  }),
)

/** "p.m." as "pm". */
const withPlainMeridiem = (text: string) =>
  text.replace(/(?<=\d\s*)([ap])\.\s?m\b\.?/gi, (whole, half: string) => `${half}m`.padStart(whole.length))

const chineseHalves: [half: RegExp, meridiem: string][] = [
  [/(?:凌晨|早上|上午)(\d{1,2}:\d\d)/g, 'am'],
  [/(?:中午|下午|傍晚|晚上)(\d{1,2}:\d\d)/g, 'pm'],
]

export function forEnglishPatterns(text: string, language = 'en'): string {
  const own = patterns.get(language)
  const readable = withPlainMeridiem(own ? text.replace(own.lookalikes, hide) : text)
  if (language === 'zh-CN')
    return chineseHalves.reduce((copy, [half, meridiem]) => copy.replace(half, `$1${meridiem}`), readable)
  if (!own) return readable
  return readable.replace(own.times, (whole, from: string, to?: string) => {
    const english = to ? `${from}-${to}` : from
    return english === whole ? whole : ` ${english}`.padStart(whole.length, '~')
  })
}
