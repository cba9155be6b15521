import { withoutBackslash } from '../../lib/titleText'
import { parseTaskLineMetadata } from './lineMetadata'
import { splitDatePrefix } from './linePrefixes'
import { splitBlockId, splitCompletionSuffix } from './lineSuffixes'
import { readTaskLines } from './taskLines'

function shownTask(text: string): string {
  const shown = parseTaskLineMetadata(splitCompletionSuffix(splitBlockId(text).text).text).text.trimEnd()
  const { bareTitle } = splitDatePrefix(shown)
  return shown.slice(0, shown.length - bareTitle.length) + withoutBackslash(bareTitle)
}

/** A day's note as people read it: beside the titles of its tasks stand marks that are meant for programs. */
export function shownNoteText(text: string): string {
  const lines = text.split('\n')
  const tasks = readTaskLines(lines)
  return lines
    .map((line, index) => {
      const rest = tasks[index]?.rest
      return rest ? line.slice(0, -rest.length) + shownTask(rest) : line
    })
    .join('\n')
}
