import { diffIndices } from 'node-diff3'

/** The lines that a text has beside those of another. */
export const addedLines = (base: string, text: string): string =>
  diffIndices(base.split('\n'), text.split('\n'))
    .flatMap(({ buffer2Content }) => buffer2Content)
    .join('\n')
