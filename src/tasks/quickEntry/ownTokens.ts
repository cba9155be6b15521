import { dayNames } from './dayNames'
import { hide } from './hiddenText'
import { type OwnWords, ownWords } from './ownLanguage'
import { monthNames, shortName } from './words'

// Makes a row of tokens out of a sentence.

export interface Token {
  /** One letter, so that patterns can read the row. */
  kind: string
  /** Which of the kind's names it is. */
  value: number
  text: string
  start: number
  end: number
}

const plainLetters: Record<string, string> = { ł: 'l', ʼ: "'", '’': "'", '‘': "'", '´': "'", '`': "'", 两: '二' }

/** Without capitals and accents, which many leave out. The length stays. What a letter becomes is kept for the next key. */
const plain = (text: string) =>
  text.replace(/[^ -@[-~]/g, letter => {
    const small = letter.toLowerCase().normalize('NFD').charAt(0)
    plainLetters[letter] ??= plainLetters[small] ?? small
    return plainLetters[letter]
  })

/** Patterns keep their capitals, as in "\p{L}". */
const plainPattern = (pattern: string) => pattern.replace(/[^ -~]+/g, plain).replaceAll(' ', '\\s')

const asName = (text: string) => plain(text).replace('.', '').replace(/\s/g, '-')

const wordEnd = "(?![\\p{L}\\p{N}]|['-]\\p{L})"

const monthFirst = ['\\d{1,2}/\\d{1,2}(?:/\\d{4})?', `(?:${monthNames.map(shortName).join('|')})(?=\\s+\\d)`]

function learn(language: string, { kinds, numberEnds, ordinal, ...own }: OwnWords) {
  const names = dayNames(language)
  const isChinese = language === 'zh-CN'
  const split = (words = '') => words.split(' ')
  const lists: [kind: string, names: string[]][] = [
    ['Y', [...names.nearDays, ...split(own.today)]],
    ['W', [...names.weekdays, ...(isChinese ? names.shortWeekdays : []), ...split(own.weekdays)]],
    ['Z', split(own.everyWeek)],
    ['S', split(own.plurals)],
    ['V', split(own.weakWeekdays)],
    ['w', split(own.otherCases)],
    [isChinese ? 'j' : 'M', isChinese ? names.months.map(name => `${name}月`).concat(split(own.months)) : names.months],
    ['N', split(own.numbers)],
    ['U', split(own.units)],
    ['s', isChinese ? [] : names.shortWeekdays],
    ['m', isChinese ? [] : names.shortMonths],
  ]
  const values = new Map<string, string[]>()
  const ofNames = lists.flatMap(([kind, list]): [string, string][] => {
    const known = list.map(asName)
    values.set(kind, known)
    const longestFirst = known.filter(name => /\p{L}/u.test(name)).sort((a, b) => b.length - a.length)
    const end = kind === 'N' && numberEnds ? `(?:${plainPattern(numberEnds)})` : /[sm]/.test(kind) ? '[.]?' : ''
    return longestFirst.length ? [[kind, `(?:${longestFirst.join('|').replace(/[\s-]/g, '[\\s-]')})${end}`]] : []
  })
  const { K = '', B = '', ...others } = kinds
  const weekday = `(?:${['W', 'V', 's'].flatMap(kind => values.get(kind)?.filter(Boolean) ?? []).join('|')})[.]?`
  const ofWords = Object.entries({
    ...others,
    K: `${K}|${plain(names.nextWeek)}`,
    // "Mo-Fr."
    B: `${B}|${weekday}[-/]${weekday}`,
  }).map(([kind, pattern]): [string, string] => [kind, plainPattern(pattern)])
  // Parts of the day, names of people and whole phrases come before single words.
  const isFirst = ([kind]: [string, string]) => /[1-79~nkzbqQKJB]/.test(kind)
  const words = [...ofWords.filter(isFirst), ...ofNames, ...ofWords.filter(entry => !isFirst(entry))]
  const parts = ofWords.filter(([kind]) => /[2-6]/.test(kind)).map(([, pattern]) => pattern)
  const hours = plainPattern([kinds.H, kinds.h].filter(Boolean).join('|'))
  const end = isChinese ? '' : `(?:(?<=')|(?=(?:${parts.join('|')})?${wordEnd}))`
  const numbers: [string, string][] = [
    // "Version 2.0".
    ['.', '\\d[.]0(?!\\d)'],
    ['T', '\\d{1,2}:\\d\\d(?![\\d:]|-\\p{L})'],
    ['t', '\\d{1,2}\\s?h\\s?\\d\\d(?!\\d|[/.]\\d)'],
    ['D', isChinese ? '' : '\\d{1,2}/\\d{1,2}(?:/\\d{4})?(?![\\d/])'],
    ['C', '\\d{1,2}[.]\\d{1,2}(?:[.]\\d{4}|[.])?(?![.]?\\d)'],
    ['y', '20\\d\\d(?!\\d)'],
    ['O', ordinal ? `\\d{1,2}(?:${plainPattern(ordinal)})${isChinese ? '' : '(?!\\p{L})'}` : ''],
    ['N', `\\d{1,2}(?![.,:/]?\\d)${isChinese ? '' : `(?=(?:${hours})?${wordEnd})`}`],
  ]
  const grouped = (entries: [string, string][]) => entries.map(([, pattern]) => `(${pattern})`).join('|')
  const forms = numbers.filter(([, pattern]) => pattern)
  const other = isChinese ? '[^\\s]' : "[\\p{L}\\p{N}]+(?:[-'][\\p{L}\\p{N}]+)*|\\S"
  return {
    // "Jan" is a name before any number, and no language but Chinese writes the month first.
    lookalikes: isChinese ? null : new RegExp(`\\b(?:${[own.lookalikes, ...monthFirst].join('|')})\\b`, 'giu'),
    kinds: [...words, ...forms].map(([kind]) => kind),
    pattern: new RegExp(`(?:${grouped(words)})${end}|${grouped(forms)}|${other}`, 'gu'),
    values,
  }
}

/** Without what patterns for English would misread. */
export function withoutLookalikes(text: string, language: string): string {
  const lookalikes = tongueOf(language)?.lookalikes
  return lookalikes ? text.replace(lookalikes, hide) : text
}

const learnt = new Map<string, ReturnType<typeof learn>>()

function tongueOf(language: string) {
  const own = ownWords[language]
  if (own && !learnt.has(language)) learnt.set(language, learn(language, own))
  return learnt.get(language)
}

function otherKind(text: string): string {
  if (text === '|') return text
  if (/[-–—]/.test(text)) return text.length > 1 ? '.' : '-'
  return /^[,;:.!?()，。（）+&/]/.test(text) ? ',' : '.'
}

/** What is of another kind beside a number: its kind in a row, the text from there on, and the other kind. */
const besideNumbers: [kind: RegExp, text: RegExp, other: string][] = [
  // Minutes have two digits: "um 15 Uhr 2 Karten kaufen".
  [/(?<=H)N(?![eU])/g, /^.(?![\d一二三四五六七八九十])/, '.'],
  // "Nr. 7".
  [/(?<=[.]),(?=N)/g, /^[.]/, '.'],
  // "Domani due ore".
  [/(?<=N)A/g, /^ore/, '.'],
  // "De 5 à 7", "temas 3 a 7".
  [/(?<=N)A(?=N(?![HhxqQu]))/g, /^a \d/, 'R'],
  // "Das 9 às 11", "14h às 16h"; but "Zimmer 8 um 11 Uhr".
  [/(?<=F[NHhtTCxq]{1,3}|[HhtT])A(?=[NtTC])/g, /^a(?!b)/, '^'],
  // "Domani dalle 14."
  [/F(?=[NC](?![RL^aeFM-]))/g, /^(?:dall|desde|das|od)/, 'A'],
  // "Jutro na 16", "morgen nach 18 Uhr"; but "tort na 18 urodziny".
  [/&(?=N(?:$|[YGL]))|v(?=N(?![urU]))/g, /^(?:na|на|nach|po|apres) (?:[7-9]|[12]\d)/, 'A'],
  // "Sexta 8 da noite", "lunes 3 pm"; but "samedi 14 au soir".
  [/(?<!e)N(?=[2-7])/g, /^(?:\d|1[0-2]) ?(?:[ap][.]? ?m\b|d\w+ |rano|wiecz|ранку|дня|вечора|ночі)/, 'T'],
]

/** None where the language has no words here. */
export function tokensOf(text: string, language: string): Token[] {
  const tongue = tongueOf(language)
  if (!tongue) return []
  const words = plain(text)
  const tokens = Array.from(words.matchAll(tongue.pattern), match => {
    const word = match[0]
    const kind = tongue.kinds[match.indexOf(word, 1) - 1]
    const known = kind && tongue.values.get(kind)
    const name = known && asName(word)
    const value = name
      ? known.findLastIndex(entry => entry && (kind === 'N' ? name.startsWith(entry) : name === entry))
      : -1
    const isOrdinal = kind === 'N' && /(?:ego|ого)$/.test(word)
    const end = match.index + word.length
    return { kind: isOrdinal ? 'O' : (kind ?? otherKind(word)), value, text: word, start: match.index, end }
  })
  let row = tokens.map(({ kind }) => kind).join('')
  for (const [kind, form, other] of besideNumbers)
    row = row.replace(kind, (known, at: number) => (form.test(words.slice(tokens[at]?.start)) ? other : known))
  for (const [at, token] of tokens.entries()) token.kind = row.charAt(at)
  return tokens
}
