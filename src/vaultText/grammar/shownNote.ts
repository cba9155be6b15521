import { parseTaskLineMetadata } from './lineMetadata'
import { splitBlockId, splitCompletionSuffix } from './lineSuffixes'
import { readTaskLine } from './taskLines'

const titleOf = (text: string) =>
  parseTaskLineMetadata(splitCompletionSuffix(splitBlockId(text).text).text).text.trimEnd()

/** A day's note as people read it: behind the titles of its tasks stand marks that are meant for programs. */
export const shownNoteText = (text: string): string =>
  text
    .split('\n')
    .map(line => {
      const task = readTaskLine(line)
      return task ? line.slice(0, -task.rest.length) + titleOf(task.rest) : line
    })
    .join('\n')
