// Tasks under the heading that the user has chosen stand in the order of the day.

const last = '\uFFFF'
const isBlank = (line: string) => !line.trim()
const isTask = (line: string) => /^\s*- \[/.test(line)
const depthOf = (line: string) => line.match(/^\s*/)?.[0].length ?? 0
const headingLevel = (line: string) => line.match(/^(#+)\s/)?.[1]?.length ?? 0

export function taskSortKey(line: string, noteDate: string | null): string {
  const rest = line.match(/^\s*- \[[ xX]\]\s+(.*)$/s)?.[1]?.trim()
  if (rest === undefined) return last
  const [, date = noteDate ?? '0000-00-00', text = ''] = rest.match(/^(?:(\d{4}-\d\d-\d\d)\s+)?(.*)$/s) ?? []
  const [, hour, minute] = text.match(/^(\d{1,2}):(\d\d)/) ?? []
  return `${date}T${hour ? `${hour.padStart(2, '0')}:${minute}` : last}`
}

/** From a heading to the next one that isn't below it. */
export function sectionEnd(lines: string[], start: number, level: number): number {
  const next = lines.findIndex((line, index) => index > start && headingLevel(line) > 0 && headingLevel(line) <= level)
  return next < 0 ? lines.length : next
}

/** Each line with what belongs to it: what is indented deeper below it. */
function blocksOf(lines: string[]): string[][] {
  const blocks: string[][] = []
  let blanks: string[] = []
  for (const line of lines) {
    if (isBlank(line)) {
      blanks.push(line)
      continue
    }
    const first = blocks.at(-1)?.[0]
    if (first !== undefined && isTask(first) && depthOf(line) > depthOf(first)) blocks.at(-1)?.push(...blanks, line)
    // A blank line parts what follows it from what stands before; a task needs none.
    else blocks.push(isTask(line) ? [line] : [...blanks, line])
    blanks = []
  }
  return blocks
}

const isTaskBlock = ([line = '']: string[]) => isTask(line)

export function sortTasksUnderHeading(lines: string[], heading: string, noteDate: string | null): string[] {
  const start = lines.indexOf(heading)
  if (start < 0) return lines
  const end = sectionEnd(lines, start, heading.match(/^#+/)?.[0].length ?? 0)
  const section = lines.slice(start + 1, end)
  const from = section.findIndex(line => !isBlank(line))
  const to = section.findLastIndex(line => !isBlank(line)) + 1
  if (from < 0) return lines

  const blocks = blocksOf(section.slice(from, to))
  const tasks = blocks.filter(isTaskBlock)
  const others = blocks.filter(block => !isTaskBlock(block))
  const keyOf = ([line = '']: string[]) => taskSortKey(line, noteDate)
  const sorted = tasks.toSorted((one, other) => (keyOf(one) < keyOf(other) ? -1 : Number(keyOf(one) > keyOf(other))))
  const arranged = [...sorted, ...others]
  if (arranged.every((block, index) => block === blocks[index])) return lines

  const isClosed = end < lines.length && to === section.length
  return [
    ...lines.slice(0, start + 1 + from),
    ...arranged.flat(),
    ...(isClosed ? [''] : section.slice(to)),
    ...lines.slice(end),
  ]
}
