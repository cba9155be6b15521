import { webAddressForm } from '../../lib/titleText'
import { anyOf, dayPeriodTimes, dayWords, hourLeads, monthWords } from './words'

// What quick entry must not read is hidden in a working copy of the same length. White space stays, every other
// character becomes one that no pattern has: over a mere blank, "every" would reach across a link to the next "friday".

export const hide = (text: string) => text.replace(/\S/g, '|')

export const hideSpan = (text: string, { start, end }: { start: number; end: number }) =>
  text.slice(0, start) + '|'.repeat(end - start) + text.slice(end)

const links = new RegExp(
  [
    '\\[\\[[^\\]]*(?:\\]\\]|$)', // also while the name of the note is being typed
    '\\[[^[\\]]*\\]\\((?:[^\\s()]|\\([^\\s()]*\\))*\\)?',
    webAddressForm,
    '(?<![\\w.-])(?:www\\.|(?:[\\w-]+\\.)+[a-z]+\\/)\\S*', // an address without its scheme
    '(?<![\\p{L}\\p{N}._%+-])[\\p{L}\\p{N}._%+-]+@[\\p{L}\\p{N}-]+(?:\\.[\\p{L}\\p{N}-]+)+',
  ].join('|'),
  'giu',
)

/** Hides web addresses, markdown links, wiki links and e-mail addresses. */
export const hideLinks = (text: string) => (/\[|\.\S|:\//.test(text) ? text.replace(links, hide) : text)

export const wordCharacter = '[\\p{Script=Latin}\\p{Script=Greek}\\p{Script=Cyrillic}\\p{M}\\p{N}]'
const endsInWord = new RegExp(`${wordCharacter}$`, 'u')

/** Directly after a word, "#", "@", "~", "$" and "%" are plain text ("F# scales"); Chinese has no blanks and may go on. */
export const followsWord = (text: string, index: number) => endsInWord.test(text.slice(0, index))

const notations = new RegExp(
  [
    `[\\d.,]*(?<=${wordCharacter})[#@~$%]\\S*`,
    '[$€£¥]\\s?\\d\\S*',
    '[@$][\\w\\s/,-]*',
    '~[\\w\\s:]*',
    '%\\d+',
    '!{1,3}(?=\\s|$)',
    '\\d+(?:[.,]\\d+)*\\s?[€£¥](?!\\d)',
  ].join('|'),
  'gu',
)

/** Hides the notations that belong to the suggestion list, and amounts: neither "at 5%" nor "at 5 €" is a time. A "#" after a blank is a tag. */
export const maskForeignNotations = (text: string) =>
  /[@~$%!€£¥]|\S#/.test(text) ? text.replace(notations, hide) : text

const foreignLetters = new RegExp(`(?!\\w)${wordCharacter}`, 'gu')

/** Accented letters are part of their word: "Pokémon" does not end in "mon". */
const joinForeignLetters = (text: string) =>
  /[^ -~]/.test(text) ? text.replace(foreignLetters, letter => '_'.repeat(letter.length)) : text

/** "p.m." as "pm". */
const withPlainMeridiem = (text: string) =>
  /[ap]\./i.test(text)
    ? text.replace(/(?<=\d\s*)([ap])\.\s?m\b\.?/gi, (whole, half: string) => `${half}m`.padStart(whole.length))
    : text

const dottedHours = new RegExp(
  `(?<=\\b(?:${hourLeads}|between|${dayWords}|${anyOf(dayPeriodTimes)}|${anyOf(monthWords)}),?\\s+)\\d{1,2}(?:[.][0-5]\\d)?(?:\\W+(?:(?:to|and)\\W+)?\\d{1,2}[.][0-5]\\d)?(?![.\\d])` +
    '|\\b(?<![.\\d])\\d{1,2}[.][0-5]\\d(?=\\s*[ap]m\\b)',
  'g',
)

/** "At 9.15" as "at 9:15". "Version 12.30" stays. */
const withColons = (text: string) =>
  /\d[.]\d/.test(text) ? text.replace(dottedHours, hours => hours.replaceAll('.', ':')) : text

/** What patterns for English read. Within a sentence, "Tom" is a name, and not short for "tomorrow". */
export const inPlainEnglish = (text: string) =>
  withColons(joinForeignLetters(withPlainMeridiem(text.replace(/Tom\b(?<=\S\s+Tom)/g, '___'))).toLowerCase())
