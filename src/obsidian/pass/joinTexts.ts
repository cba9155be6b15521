import { type DailyNote, dailyNoteText } from '../../tasks'
import { noteLines } from './noteLines'
import { type LineVersions, mergeVersions } from './noteVersions'
import type { FoldSettings } from './passTypes'
import { settleLine } from './settleLine'

/** One text of a day out of two that both began as `base`. A task's line stays one, whoever has changed it. */
function joinTexts(date: string, base: string | null, mine: string, theirs: string, settings: FoldSettings): string {
  const plannedLines = base === null ? [] : noteLines(base, date)
  const { parts } = mergeVersions({ date, agreed: base, planned: base, plannedLines, typed: mine, file: theirs })
  const setting = { date, settings, changedAt: 0, newBlockId: () => '' }
  const rawOf = (part: LineVersions) => {
    const { line, lostTitle } = settleLine(part, undefined, setting)
    // Whose title counts is said when the file and the task are there, too.
    return (lostTitle === undefined ? line : (part.typed ?? line)).raw
  }
  return parts.map(part => (typeof part === 'string' ? part : rawOf(part))).join('\n')
}

/**
 * The vault's text with what was typed into the day's note of the planner; null when nothing was. A text that came out of a
 * vault has no words of its own.
 */
export function typedText(
  note: DailyNote | undefined,
  date: string,
  known: string | null,
  settings: FoldSettings,
): string | null {
  if (!note || note.fromObsidian) return null
  const [text, before] = [dailyNoteText(note), note.typedOver]
  if (known === null || before === known) return text
  return text === before || text === known ? known : joinTexts(date, before ?? null, text, known, settings)
}
