// What a typed text finds. Few people type accents into a search: "lucia" means "Lucía", too.

/** The letters with marks that belong to a plain one. */
const marked: Record<string, string> = { d: 'đ', l: 'ł', o: 'ø' }
for (const [first, last] of [
  [0xc0, 0x24f],
  [0x1e00, 0x1eff],
] as const) {
  for (let code = first; code <= last; code++) {
    const letter = String.fromCharCode(code)
    const plain = letter.normalize('NFD').charAt(0).toLowerCase()
    marked[plain] = (marked[plain] ?? '') + letter
  }
}

/** Some systems store "é" as "e" and a mark. */
const anyForm = (letter: string, more = '') => `[${letter}${marked[letter] ?? ''}${more}][\\u0300-\\u0344]*`

const apostrophe = "['’ʼ]"

const meanings: Record<string, string> = {
  s: anyForm('s', 'ß'),
  o: anyForm('o', 'œ'),
  // Here no letter stands for "ß" or "œ" by itself. Else a browser would try all ways when a key is held.
  ss: `(?:${anyForm('s')}${anyForm('s')}|ß)`,
  oe: `(?:${anyForm('o')}${anyForm('e')}|œ)`,
  "'": apostrophe,
  '’': apostrophe,
  ʼ: apostrophe,
}

/** A letter before a typed mark means itself. */
const otherwiseMeant = /(?:ss|oe|[a-z])(?![\u0300-\u0344])|['’ʼ]|[\\^$.*+?()[\]{}|]/gi

function meaningOf(typed: string): string {
  const small = typed.toLowerCase()
  return meanings[small] ?? (/[a-z]/.test(small) ? anyForm(small) : `\\${typed}`)
}

/** Finds a query in any letter case. Of a pasted letter, the beginning says enough. */
export const queryPattern = (query: string) =>
  new RegExp((query.match(/^.{0,500}/su)?.[0] ?? '').replace(otherwiseMeant, meaningOf), 'iu')
