import { dayNames } from '../dayNames'
import type { Kind, Lists, Trait, WordLists } from './kinds'
import { en } from './words/en'

// Splits a title into words, each with the kinds that it can be: "morgen" is tomorrow, and a morning.

/** All that a word can be, with what it stands for. Words that can be the same share it. */
export interface Senses {
  id: number
  /** Another one for each mixture of kinds. */
  mixture: number
  kinds: ReadonlyMap<Kind, number>
  isEnglish: boolean
}

export interface Word {
  senses: Senses
  text: string
  isCapital: boolean
  start: number
  end: number
}

export interface Title {
  words: Word[]
  language: string
  traits: Trait[]
  today: string
}

// Letters

const plainLetters: Record<string, string> = {
  ł: 'l',
  ʼ: "'",
  '’': "'",
  '‘': "'",
  '´': "'",
  '`': "'",
  '"': "'",
  两: '二',
  '：': ':',
  '～': '~',
}

/** Each but small plain ones, and the quotation mark within "п"ятниця". */
const otherLetters = /[^ -@[-~]|"(?<=[Б-Щб-щ]")(?=[ЄЇЮЯєїюя])/g

/** Without capitals and accents, which many leave out. The length stays. What a letter becomes is kept for the next key. */
const plain = (text: string) =>
  /[^ -~]/.test(text)
    ? text.replace(otherLetters, letter => {
        const small = letter.toLowerCase().normalize('NFD').charAt(0)
        plainLetters[letter] ??= plainLetters[small] ?? small
        return plainLetters[letter]
      })
    : text.toLowerCase().replaceAll('`', "'")

/** What a word can be. The first that fits counts. */
const wordForms = {
  hidden: /\|+/u,
  isoDate: /\d{4}-\d\d-\d\d(?!\d)/u,
  date: /\d{1,2}(?<sign>[./-])\d{1,2}\k<sign>\d{4}(?!\d)/u,
  decimal: /\d\d?,\d(?=\s?(?![ap]\.?m)\p{L})/u, // "1,5h", but "24,5pm" are a day and an hour
  price: /\d+,\d\d(?<!\d,\d+,\d\d)(?![,.:]?\d|\s?[ap]\.?m\b)/u, // but "24,10am" and "8,10,12"
  number: /\d+(?:[.:/]\d+)*(?:(?<=\d[.]\d+)[.](?!\d))?/u, // "15:30", "24.3."
  friend: /[小晓](?<![大老缩调].)明(?=[早晚]上?[\d一二三四五六七八九十])/u, // "接小明晚8点" is no 明晚.
  order: /(?<=[:点]\d\d分?\s?)点(?:菜|餐|名|外卖)/u, // "20:30点菜", but "8点菜市场"
  chinese: /\p{Script=Han}/u, // It has no blanks, so each sign is a word.
  beforeChinese: /[A-Za-z][A-Za-z\d]*(?=\p{Script=Han})/u,
  behindNumber: /(?<=\d)[\p{L}\p{M}]+/u, // "15h30" is three words.
  dayOfPart: // "Dienstagabend" is two.
    /(?:(?:mon|diens|donners|frei|sams|sonn)tag|mittwoch)(?=(?:morgen|vormittag|mittag|nachmittag|abend|nacht)s?(?!\p{L}))/u,
  word: /[\p{L}\p{M}][\p{L}\p{M}\d]*(?:-\p{L}[\p{L}\p{M}\d]*)*'?/u, // "l'école" is two, "segunda-feira" one.
  sign: /\S/u,
}
const wordForm = new RegExp(
  Object.values(wordForms)
    .map(({ source }) => source)
    .join('|'),
  'uy',
)

const isBlank = (text: string, at: number) => text.charAt(at) === ' ' || /\s/.test(text.charAt(at))

interface Mark {
  text: string
  start: number
  end: number
}

/** The words of a text. Each begins where the one before ends, or behind its blanks: asked so, a form needs no list of matches. */
function marksOf(text: string): Mark[] {
  const marks: Mark[] = []
  for (let start = 0; start < text.length; start++) {
    if (isBlank(text, start)) continue
    wordForm.lastIndex = start
    wordForm.test(text)
    const end = wordForm.lastIndex
    marks.push({ text: text.slice(start, end), start, end })
    start = end - 1
  }
  return marks
}

// Lists

const mixtures = new Map<string, number>()
const known = new Map<string, Senses>()

function sensesOf(kinds: Map<Kind, number>, isEnglish = false, digits = ''): Senses {
  const names = [...kinds.keys()].sort()
  const key = `${names.map(name => name + kinds.get(name))}${isEnglish}${digits}`
  const mixture = mixtures.get(names.join()) ?? mixtures.size
  const senses = known.get(key) ?? { id: known.size, mixture, kinds, isEnglish }
  mixtures.set(names.join(), mixture)
  known.set(key, senses)
  return senses
}

export const only = (...kinds: Kind[]) => sensesOf(new Map(kinds.map(kind => [kind, 0])))

/** What no list has. No rule begins with such a word. */
export const plainWord = only('plain')

interface Phrase {
  /** Behind the first word. */
  others: string[]
  /** So many of them belong to it. The rest only has to follow. */
  length: number
  senses: Senses
}

interface Lexicon {
  /** By the first word, the longest phrase first. */
  phrases: Map<string, Phrase[]>
  endings: [ending: string, senses: Senses][]
  /** What else was typed, kept for the next key. */
  others: Map<string, Senses>
}

/** What the browser knows of a language. */
function namesOf(language: string, traits: Trait[]): WordLists {
  const names = dayNames(language)
  const small = (texts: string[]) => texts.map(text => text.toLowerCase())
  const bare = (texts: string[]) => small(texts).map(text => text.replace('.', ''))
  const months = (texts: string[]) => (/\d/.test(texts[0] ?? '') ? [] : texts)
  // "周五" is short, and clear.
  const isClear = traits.includes('countedWeekdays')
  return {
    near: names.nearDays,
    weekday: names.weekdays.map((name, day) => (isClear ? `${name},${names.shortWeekdays[day]}` : name.toLowerCase())),
    shortWeekday: isClear ? [] : bare(names.shortWeekdays),
    // "12 marca", and as people also write, "12 marzec"
    month: months(small(names.months.map((name, month) => `${name},${names.bareMonths[month]}`))),
    shortMonth: months(bare(names.shortMonths)),
  }
}

/** "П'ятниця" is typed without its apostrophe, too, and "übermorgen" as "uebermorgen". */
const spellings = (word: string) =>
  /['’ʼäöü]/.test(word) ? [word, word.replace(/(?<=\S)['’ʼ](?=\S)/g, ''), word.replace(/[äöü]/g, '$&e')] : [word]

const alsoPlain: Kind[] = ['event', 'counted', 'several', 'ofNight', 'once']

function learn(language: string, { traits, ...lists }: Lists): Lexicon {
  const found = new Map<string, Map<Kind, number>>()
  const add = (kind: Kind, words: string, place: number) => {
    for (const word of words.split(',').flatMap(spellings)) {
      // "Tom" within a sentence is a name, and "tom" is tomorrow.
      const name =
        (/^\p{Lu}/u.test(word) ? '^' : '') +
        marksOf(plain(word))
          .map(({ text }) => text)
          .join(' ')
      if (name) found.set(name, (found.get(name) ?? new Map()).set(kind, place))
    }
  }
  for (const list of [namesOf(language, traits), lists]) {
    for (const [kind, words] of Object.entries(list) as [Kind, string | string[]][]) {
      if (typeof words === 'string') add(kind, words, 1)
      else
        for (const [place, text] of words.entries()) {
          add(kind, text, place)
          if (kind !== 'shortWeekday' && kind !== 'shortMonth') continue
          // "Mo.", "12 sept."
          const dotted = text.replace(/(?<=.)(?=,|$)/g, '.')
          add(kind, dotted, place)
          if (kind === 'shortWeekday') add('dottedWeekday', dotted, place)
        }
    }
  }
  const lexicon: Lexicon = { phrases: new Map(), endings: [], others: new Map() }
  for (const [name, kinds] of found) {
    const [first = '', ...marks] = name.split(' ')
    const others = marks.filter(mark => mark !== '|')
    const length = [...marks, '|'].indexOf('|')
    if (alsoPlain.some(kind => kinds.has(kind))) kinds.set('plain', 0)
    if (kinds.has('ownHalf')) {
      // "Cenar" is still a verb, and "a la cama" begins with a small word.
      const isVerb = lists.verb?.split(',').some(ending => first.endsWith(plain(ending.slice(1))))
      kinds.set(found.get(first)?.has('small') ? 'small' : isVerb ? 'verb' : 'plain', 0)
    }
    const senses = sensesOf(kinds, language === 'en')
    if (first === '*') lexicon.endings.push([others.join(''), senses])
    else lexicon.phrases.set(first, [...(lexicon.phrases.get(first) ?? []), { others, length, senses }])
  }
  for (const phrases of lexicon.phrases.values()) phrases.sort((a, b) => b.others.length - a.others.length)
  return lexicon
}

// Titles

const writtenForms: [kind: Kind, form: RegExp][] = [
  ['digits', /^\d\d?$/],
  ['hundreds', /^1?\d{3}$/],
  ['year', /^20\d\d$/],
  ['clock', /^\d\d?:\d\d$/],
  ['dotted', /^\d\d?[.]\d\d?$/],
  ['price', /^\d+,\d\d$/],
  ['decimal', /,\d/],
  ['slashed', /^\d\d?[/]\d\d?(?:[/](?:\d{4}|\d\d))?$/],
  ['date', /^(?:\d{4}-\d\d-\d\d|\d\d?-\d\d?-20\d\d|\d\d?[.]\d\d?[.](?:\d{4}|\d\d)?)$/],
  ['comma', /^[,;:.!?，。、；：！？]$/],
  ['dash', /^[-–—~]$/],
  ['bracket', /^[()（）]$/],
  ['hidden', /^[|]/],
  ['emoji', /^(?![\d#*])[\p{ExtPict}\p{EComp}]/u],
]

/** What else some of them are. */
const specialForms: [kind: Kind, form: RegExp][] = [
  ['padded', /^0\d$/],
  ['quarter', /^(?:00|15|30|45)$/],
  ['dottedClock', /^(?![0-4],25)(?:[01]?\d|2[0-3])[.,][0-5]\d$/],
  ['dottedDate', /^\d\d?[.](?:0\d|1[0-2])$/],
  ['fraction', /^(?:1[/][234]|2[/]3|3[/]4)$/],
]

const signs = new Map<Kind, Senses>(
  (['comma', 'dash', 'bracket', 'hidden'] as const).map((kind): [Kind, Senses] => [kind, only(kind)]),
).set('emoji', only('emoji', 'plain'))

/** Numbers and signs, which all languages share. */
function formOf(text: string): Senses {
  const [kind] = writtenForms.find(([, form]) => form.test(text)) ?? []
  if (!kind) return plainWord
  const more = specialForms.flatMap(([special, form]) => (form.test(text) ? [special] : []))
  return signs.get(kind) ?? sensesOf(new Map([kind, ...more].map(each => [each, Number(text)])), false, text)
}

/** What may stand right behind a number. */
const endings: Kind[] = [
  'ending',
  'hourEnding',
  'oclock',
  'h',
  'am',
  'pm',
  'hours',
  'minutes',
  'shortHours',
  'shortMinutes',
  'amount',
  'unit',
]

/** Whether the title itself has begun, and not only its day and hour. */
const isNamed = ({ senses: { kinds } }: Word) => !kinds.has('emoji') && (kinds.has('plain') || kinds.has('verb'))

/**
 * What a word is that no list has. With a capital, only the title's first one can be a verb: "Vendredi 9 Promener le chien",
 * but "evitar a 2ª Circular".
 */
function otherSenses(lexicon: Lexicon, word: string, capital: '' | 'first' | 'later'): Senses {
  const { endings, others } = lexicon
  const name = capital ? `${word} ${capital}` : word
  const known = others.get(name)
  if (known) return known
  // Pasted texts have too many.
  if (others.size > 5000) others.clear()
  const [, byEnding] =
    endings.find(
      ([ending, { kinds }]) =>
        word.endsWith(ending) && (!capital || kinds.has('once') || (capital === 'first' && kinds.has('verb'))),
    ) ?? []
  const senses = byEnding ?? formOf(word)
  others.set(name, senses)
  return senses
}

const lexicons = new Map<string, Lexicon>()

function lexiconOf(language: string, lists: Lists): Lexicon {
  const known = lexicons.get(language) ?? learn(language, lists)
  lexicons.set(language, known)
  return known
}

const weekdays: Kind[] = ['weekday', 'shortWeekday', 'someWeekday', 'everyWeekday']

/** "Mo-Fr" is three words, "Catch-up" one. */
function splitRanges(letters: string, languages: Lexicon[]): string {
  const isWeekday = (word: string) =>
    languages.some(({ phrases }) => {
      const senses = phrases.get(word.replace("'", ''))?.at(-1)?.senses
      return weekdays.some(kind => senses?.kinds.has(kind))
    })
  if (!letters.includes('-')) return letters
  return letters.replace(/-(?<=([\p{L}']+)-)(?=([\p{L}']+))/gu, (dash, from, to) =>
    isWeekday(from) && isWeekday(to) ? '~' : dash,
  )
}

/** English words are understood in each language, behind its own. */
export function titleOf(text: string, language: string, lists: Lists, today: string): Title {
  const own = lexiconOf(language, lists)
  const languages = language === 'en' ? [own] : [own, lexiconOf('en', en)]
  const letters = splitRanges(plain(text), languages)
  const marks = marksOf(letters)
  const words: Word[] = []

  /** The longest phrase that begins here. Behind a number, "am" isn't "on the", nor is the "a" of "3a" a word. */
  function phraseAt(at: number, key: string, isBehindNumber: boolean): Phrase | undefined {
    for (const { phrases } of languages) {
      const phrase = phrases
        .get(key)
        ?.find(({ others }) => others.every((other, index) => marks[at + 1 + index]?.text === other))
      if (phrase && (!isBehindNumber || endings.some(kind => phrase.senses.kinds.has(kind)))) return phrase
    }
    return undefined
  }

  for (let at = 0; at < marks.length; at++) {
    const { text: word, start } = marks[at] as Mark
    const isCapital = text.charAt(start) !== letters.charAt(start) && /\p{Lu}/u.test(text.charAt(start))
    const isBehindNumber = /\d/.test(letters.charAt(start - 1)) && /^(?!\p{Script=Han})\p{L}/u.test(word)
    const phrase =
      (isCapital && at > 0 && phraseAt(at, `^${word}`, isBehindNumber)) || phraseAt(at, word, isBehindNumber)
    const capital = phrase || !isCapital || at === 0 ? '' : words.some(isNamed) ? 'later' : 'first'
    const senses = phrase?.senses ?? otherSenses(own, word, capital)
    at += phrase?.length ?? 0
    const end = marks[at]?.end ?? start
    words.push({ senses, text: text.slice(start, end), isCapital, start, end })
  }
  return { words, language, traits: lists.traits, today }
}
