import type { PresentId } from './matchLines'
import { noteLines, rawTitleOf } from './noteLines'
import { type LineVersions, mergeVersions } from './noteVersions'
import { settleLine, titleInNote, type WritingSettings } from './settleLine'

/** Names and marks mean nothing where there is no planner. */
const noSettings: WritingSettings = {
  device: '',
  completionFormat: null,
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
