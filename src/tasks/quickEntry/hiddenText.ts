import { webAddressForm } from '../../lib/titleText'

// What quick entry must not read is hidden in a working copy of the same length. White space stays, every other
// character becomes one that no word has: over a mere blank, "every" would reach across a link to the next "friday".

const hide = (text: string) => text.replace(/\S/g, '|')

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
    `[\\d.,]*(?<=${wordCharacter})(?!(?<=\\d)~\\d)[#@~$%]\\S*`, // but "14:00~15:30" are hours
    '[$€£¥]\\s?\\d\\S*',
    '[@$][\\w\\s/,-]*',
    '(?<!\\d)~[\\w\\s:]*',
    '%\\d+',
    '!{1,3}(?=\\s|$)',
    '\\d+(?:[.,]\\d+)*\\s?[€£¥](?!\\d)',
  ].join('|'),
  'gu',
)

/** Hides the notations that belong to the suggestion list, and amounts: neither "at 5%" nor "at 5 €" is a time. A "#" after a blank is a tag. */
export const maskForeignNotations = (text: string) =>
  /[@~$%!€£¥]|\S#/.test(text) ? text.replace(notations, hide) : text
