import { canBeMadeOf } from '../../lib/mergeText'
import { type DailyNote, dailyNoteText, withoutTemplate } from '../../tasks'
import type { PresentId } from './knownLines'
import { noteLines, rawTitleOf } from './noteLines'
import { plannedTextOf } from './noteTexts'
import { type LineVersions, mergeVersions } from './noteVersions'
import type { AgreedNote, FoldSettings } from './passTypes'
import { settleLine, titleInNote } from './settleLine'

/** Names and marks mean nothing where there is no planner. */
const noSettings: FoldSettings = {
  device: '',
  taskHeading: null,
  completionFormat: null,
  viewer: null,
  projectReference: () => null,
  projectOf: () => null,
}

/** One text of a day out of two that both began as `base`. A task's line stays one, whoever has changed it. */
export function joinTexts(
  date: string,
  base: string | null,
  mine: string,
  theirs: string,
  settings = noSettings,
  presentId: PresentId = id => id,
): string {
  const plannedLines = base === null ? [] : noteLines(base, date)
  const { parts } = mergeVersions(
    { date, agreed: base, planned: base, plannedLines, typed: mine, file: theirs },
    presentId,
    'other',
  )
  const setting = { date, settings, changedAt: 0, newBlockId: () => '' }
  const theirLines = new Set(theirs.split('\n'))
  function rawOf(part: LineVersions): string[] {
    const { line, lostTitles } = settleLine(part, undefined, setting)
    if (lostTitles.length === 0) return [line.raw]
    const forms = [part.typed ?? line, ...(part.others ?? [])]
    const raws = forms.map(({ raw }) => raw)
    // Whose title counts is said when the file and the task are there, too.
    if (settings !== noSettings) return raws
    // Without a planner, nobody will say it: the vault's own title stays below. Joined again, the text stays as it is.
    const below = (title: string) => `${line.raw.match(/^\s*/)?.[0]}  ${title}`
    if (lostTitles.every(title => theirLines.has(below(title)))) return [line.raw]
    const title = titleInNote(rawTitleOf(line))
    return forms.some(form => titleInNote(rawTitleOf(form)) === title) ? raws : [...raws, below(title)]
  }
  return parts.flatMap(part => (typeof part === 'string' ? part : rawOf(part))).join('\n')
}

/**
 * The text of `agreed` with what was typed into the day's note of the planner; null when nothing was. A text that came out of a
 * vault has no words of its own.
 */
export function typedText(
  note: DailyNote | undefined,
  date: string,
  agreed: AgreedNote,
  settings: FoldSettings,
  presentId: PresentId,
): string | null {
  if (!note || note.fromObsidian) return null
  const [text, before] = [dailyNoteText(note), note.typedOver]
  const known = plannedTextOf(agreed)
  // Typed into what the last pass has left, which tells the vault's text of then.
  if (before === known || before === (agreed.text ?? '')) return text
  if (text === before || text === known) return known
  // Two laptops may each have begun a note of their own for that day.
  const base = before !== undefined && canBeMadeOf(known, before) ? before : null
  const typed = before ? text : withoutTemplate(text, settings.templateOf?.(date) ?? '', known)
  return joinTexts(date, base, typed, known, settings, presentId)
}
