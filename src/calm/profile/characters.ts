/** What a reader takes for one character, be it an emoji made of several. */
export const charactersOf = (text: string): string[] =>
  Array.from(new Intl.Segmenter('zh-CN').segment(text), ({ segment }) => segment)
