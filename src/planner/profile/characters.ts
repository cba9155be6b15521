const characters = new Intl.Segmenter('zh-CN')

/** What a reader takes for one character, be it an emoji made of several. */
export const charactersOf = (text: string): string[] => Array.from(characters.segment(text), ({ segment }) => segment)
