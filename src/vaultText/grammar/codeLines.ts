// Which lines of a note are code between fences: nothing in them is a task or a heading.

const opening = /^(\s*(?:(?:[-*+]|\d{1,9}[.)])\s+)*)(`{3,}(?=[^`]*$)|~{3,})/
const closing = /^\s*(`{3,}|~{3,})\s*$/
export const listItem = /^\s*(?:[-*+]|\d{1,9}[.)])\s/

/** A tab reaches to the next fourth column. */
const widthOf = (text = '') => {
  let width = 0
  for (const sign of text) width += sign === '\t' ? 4 - (width % 4) : 1
  return width
}
const indentationOf = (line: string) => widthOf(line.match(/^\s*/)?.[0])

/** The column from which on lines belong to the list item in which a line stands; 0 outside of lists. */
function itemColumn(lines: readonly string[], index: number, column: number): number {
  let depth = column
  for (let above = index - 1; above >= 0 && depth > 0; above--) {
    const line = lines[above] ?? ''
    const own = line.trim() ? indentationOf(line) : depth
    if (own >= depth) continue
    const item = listItem.exec(line)
    if (item) return widthOf(item[0])
    depth = own
  }
  return 0
}

/**
 * A fence that is never closed is code by itself alone: somebody may be typing it. One in a list item isn't closed by a fence
 * outside, though the code itself may stand further left.
 */
export function codeLines(lines: readonly string[]): ReadonlySet<number> {
  const code = new Set<number>()
  /** By fence and place, up to where nothing closes it. */
  const unclosed = new Map<string, number>()
  for (let index = 0; index < lines.length; index++) {
    const [, before = '', fence = ''] = opening.exec(lines[index] ?? '') ?? []
    if (!fence) continue
    code.add(index)
    const own = widthOf(before)
    const column = before.trim() ? own : itemColumn(lines, index, own)
    const kind = `${own} ${column} ${fence}`
    if (index < (unclosed.get(kind) ?? 0)) continue
    /** Outside of the list item, or with the name of a language, another block begins. */
    function isNext(line: string): boolean {
      const other = opening.exec(line)?.[2]
      if (!other) return false
      return (column > 0 && indentationOf(line) < column) || (other.startsWith(fence) && !closing.test(line))
    }
    const isClosing = (line: string) =>
      closing.exec(line)?.[1]?.startsWith(fence) && indentationOf(line) >= column && indentationOf(line) < own + 4
    let end = index + 1
    while (end < lines.length && !isClosing(lines[end] ?? '') && !isNext(lines[end] ?? '')) end++
    if (isClosing(lines[end] ?? '')) while (index < end) code.add(++index)
    else unclosed.set(kind, end)
  }
  return code
}
