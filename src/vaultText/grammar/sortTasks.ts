import { codeLines, listItem } from './codeLines'
import { parseTaskLineTimePrefix, splitDate } from './linePrefixes'

// Tasks below the heading that the user has chosen stand in the order of the day. A diary may stand between them: each of its
// lines stays where its writer has put it.

const last = '\uFFFF'
const isBlank = (line = '') => !line.trim()
const taskForm = /^\s*- \[.\](?:\s+(.*))?$/su
const isTask = (line = '') => taskForm.test(line)
const depthOf = (line = '') => line.match(/^\s*/)?.[0].length ?? 0
const headingLevel = (line = '') => line.match(/^(#+)\s/)?.[1]?.length ?? 0

export function taskSortKey(line: string, noteDate: string | null): string {
  const text = taskForm.exec(line)?.[1]?.trim()
  if (text === undefined) return last
  const { date, rest } = splitDate(text)
  return `${date ?? noteDate ?? '0000-00-00'}T${parseTaskLineTimePrefix(rest)?.startTime ?? last}`
}

interface Section {
  /** The heading itself. */
  start: number
  end: number
  code: ReadonlySet<number>
}

/** From a heading to the next one that isn't below it; `level`: or to one that is, down to this level. */
export function findSection(
  lines: readonly string[],
  heading: string,
  level = heading.match(/^#+/)?.[0].length ?? 0,
): Section | null {
  const code = codeLines(lines)
  const start = lines.findIndex((line, index) => line === heading && !code.has(index))
  if (start < 0) return null
  const isNext = (line: string, index: number) =>
    index > start && headingLevel(line) > 0 && headingLevel(line) <= level && !code.has(index)
  const next = lines.findIndex(isNext)
  return { start, end: next < 0 ? lines.length : next, code }
}

/** The tasks of a section, each with what is indented below it; null when anything else stands there. */
function blocksOf(lines: readonly string[], { start, end, code }: Section): number[][] | null {
  const blocks: number[][] = []
  let blanks: number[] = []
  for (let index = start + 1; index < end; index++) {
    const [line, first] = [lines[index], blocks.at(-1)?.[0]]
    const isInCode = code.has(index) && code.has(index - 1)
    if (isBlank(line) && !isInCode) {
      blanks.push(index)
      continue
    }
    const isBelow = first !== undefined && (isInCode || depthOf(line) > depthOf(lines[first]))
    if (isBelow) blocks.at(-1)?.push(...blanks, index)
    else if (isTask(line) && !code.has(index)) blocks.push([index])
    else return null
    blanks = []
  }
  return blocks
}

/** The new order of all lines; -1 stands for a blank one that parts the tasks from the next heading. */
function sorted(lines: readonly string[], { start, end }: Section, blocks: number[][], noteDate: string | null) {
  const keys = new Map(blocks.map(block => [block, taskSortKey(lines[block[0] ?? -1] ?? '', noteDate)]))
  const keyOf = (block: number[]) => keys.get(block) ?? last
  const inOrder = blocks.toSorted((one, other) => (keyOf(one) < keyOf(other) ? -1 : Number(keyOf(one) > keyOf(other))))
  const all = [...lines.keys()]
  if (inOrder.every((block, index) => block === blocks[index])) return all
  const to = (blocks.at(-1)?.at(-1) ?? start) + 1
  const isClosed = end < lines.length && to === end
  return [
    ...all.slice(0, blocks[0]?.[0]),
    ...inOrder.flat(),
    ...(isClosed ? [-1] : all.slice(to, end)),
    ...all.slice(end),
  ]
}

/**
 * Behind the last line that belongs to a task: what is indented below it, and what stands right below it up to a blank line, a
 * heading or the next task.
 */
function endOfTask(lines: readonly string[], task: number, { end, code }: Section): number {
  const depth = depthOf(lines[task])
  let next = task + 1
  for (let index = next; index < end; index++) {
    const line = lines[index] ?? ''
    if (!(code.has(index) && code.has(index - 1))) {
      if (isBlank(line)) continue
      const isOther = headingLevel(line) > 0 || isTask(line) || (listItem.test(line) && depthOf(line) < depth)
      if (depthOf(line) <= depth && (index > next || isOther)) break
    }
    next = index + 1
  }
  return next
}

interface Sibling {
  index: number
  key: string
}

/** The tasks that stand below the same heading, and are indented below the same line, by that line. */
function siblingsOf(lines: readonly string[], { start, end, code }: Section, noteDate: string | null) {
  const siblings = new Map<string, Sibling[]>()
  let above = [{ index: start, depth: -1 }]
  for (let index = start + 1; index < end; index++) {
    const line = lines[index] ?? ''
    if (isBlank(line) || code.has(index)) continue
    if (headingLevel(line) > 0) {
      above = [{ index, depth: -1 }]
      continue
    }
    const depth = depthOf(line)
    above = above.filter(other => other.depth < depth)
    if (isTask(line)) {
      const place = `${above.at(-1)?.index} ${depth}`
      siblings.set(place, [...(siblings.get(place) ?? []), { index, key: taskSortKey(line, noteDate) }])
    }
    above.push({ index, depth })
  }
  return siblings
}

/** Before the first task that comes later, else behind the last. */
function placeOf(lines: readonly string[], section: Section, others: Sibling[], key: string): number | undefined {
  const later = others.find(other => other.key > key)
  const end = others.at(-1)
  return later?.index ?? (end && endOfTask(lines, end.index, section))
}

/** Where a task is to stand that has got another time: among its like, if it has passed one of them. */
function movedTask(lines: readonly string[], section: Section, task: number, former: string, noteDate: string | null) {
  const key = taskSortKey(lines[task] ?? '', noteDate)
  const all = [...siblingsOf(lines, section, noteDate).values()].find(tasks =>
    tasks.some(({ index }) => index === task),
  )
  const others = all?.filter(({ index }) => index !== task) ?? []
  const isPassed = (other: Sibling) =>
    former < key ? former <= other.key && other.key < key : key < other.key && other.key <= former
  const isWrong = (other: Sibling) => (other.index < task ? other.key > key : other.key < key)
  return others.some(isPassed) && others.some(isWrong) ? placeOf(lines, section, others, key) : undefined
}

/**
 * The order of a note's lines once tasks have got another time: the places that they had, -1 for a new blank line.
 * `formerLines`: as they were before.
 */
export function orderOfTasks(
  lines: readonly string[],
  formerLines: readonly string[],
  heading: string,
  noteDate: string | null,
): number[] {
  let order = [...lines.keys()]
  const formerKey = (index: number) => taskSortKey(formerLines[index] ?? '', noteDate)
  const changed = order.filter(
    index => lines[index] !== formerLines[index] && taskSortKey(lines[index] ?? '', noteDate) !== formerKey(index),
  )
  const section = changed.length > 0 && findSection(lines, heading)
  if (!section || !changed.some(index => index > section.start && index < section.end)) return order
  const blocks = blocksOf(lines, section)
  if (blocks) return sorted(lines, section, blocks, noteDate)
  for (const index of changed) {
    const present = order.map(place => lines[place] ?? '')
    const [task, here] = [order.indexOf(index), findSection(present, heading)]
    const place = here ? movedTask(present, here, task, formerKey(index), noteDate) : undefined
    if (!here || place === undefined) continue
    const moved = new Set(order.slice(task, endOfTask(present, task, here)))
    const others = (from: number, to?: number) => order.slice(from, to).filter(other => !moved.has(other))
    order = [...others(0, place), ...moved, ...others(place)]
  }
  return order
}

/** The lines with a new task below its heading, above the first deeper one; null when there is no such heading. */
export function withNewTask(
  lines: readonly string[],
  heading: string,
  task: string,
  noteDate: string | null,
): string[] | null {
  const section = findSection(lines, heading)
  if (!section) return null
  const { start } = section
  if (blocksOf(lines, section)) return sortTasksUnderHeading(lines.toSpliced(start + 1, 0, task), heading, noteDate)
  const others = siblingsOf(lines, section, noteDate).get(`${start} 0`) ?? []
  return lines.toSpliced(placeOf(lines, section, others, taskSortKey(task, noteDate)) ?? start + 1, 0, task)
}

/** Where anything but tasks stands below the heading, everything stays. */
export function sortTasksUnderHeading(lines: readonly string[], heading: string, noteDate: string | null): string[] {
  const section = findSection(lines, heading)
  const blocks = section && blocksOf(lines, section)
  return blocks ? sorted(lines, section, blocks, noteDate).map(index => lines[index] ?? '') : [...lines]
}
