import { codeLines } from './codeLines'
import type { LineFormat } from './lineMetadata'
import {
  formatPrefix,
  formatTimePrefix,
  prefixBefore,
  splitDatePrefix,
  type TimedLine,
  titleBehind,
} from './linePrefixes'
import { blockIdSuffix, formatCompletionSuffix, splitBlockId, splitCompletionSuffix } from './lineSuffixes'

// A task as a line of a note: "- [x] 09:00-10:30 Call the bank 📅 2026-03-06 ✅ 2026-03-05 ^tl-k3v9x2qa".

/** The lines of a text, and what stands between them. */
export function splitLines(text: unknown): { lines: string[]; eol: string } {
  const whole = typeof text === 'string' ? text : ''
  return { lines: whole.split(/\r\n?|\n/), eol: whole.includes('\r\n') ? '\r\n' : '\n' }
}

export interface TaskLine {
  indentation: string
  completed: boolean
  rest: string
}

export function readTaskLine(line: string): TaskLine | null {
  const match = /^(\s*)- \[([ xX])\]\s+(\S.*)$/s.exec(line)
  return match && { indentation: match[1] ?? '', completed: match[2] !== ' ', rest: match[3] ?? '' }
}

/** The tasks of a note, each at the place of its line. */
export function readTaskLines(lines: readonly string[]): (TaskLine | null)[] {
  const code = codeLines(lines)
  return lines.map((line, index) => (code.has(index) ? null : readTaskLine(line)))
}

/** A title with a line break would become two lines. */
export const onOneLine = (title: string) =>
  title.replace(/\s+/g, blanks => (/[\r\n\u2028\u2029]/.test(blanks) ? ' ' : blanks))

interface NewLine extends TimedLine {
  title: string
  blockId?: string | null
}

export function formatTaskLine(task: NewLine, noteDate: string | null): string {
  const prefix = formatPrefix(task, noteDate)
  const title = titleBehind(prefix, onOneLine(task.title))
  return `- [ ] ${prefixBefore(prefix, title)}${title}${blockIdSuffix(task.blockId, title)}`
}

export interface LineRewrite {
  /** The title as the planner last saw it in the vault. */
  obsidianRawTitle: string
  completed: boolean
  startTime?: string | null
  duration?: number | null
  newRawTitle?: string | null
  /** Left out when the date isn't to change. */
  targetDate?: string | null
  /** That of the daily note. */
  noteDate?: string | null
  blockId?: string | null
  completedAt?: string | null
  completionFormat?: LineFormat | null
  onTitleConflict?(conflict: { lineTitle: string }): void
}

/** Changes the task's line where it stands. Answers whether there is one. */
export function rewriteTaskLine(lines: string[], options: LineRewrite): boolean {
  const { obsidianRawTitle, completed, targetDate, noteDate, blockId, completedAt, completionFormat } = options
  const time = formatTimePrefix(options.startTime, options.duration)
  const wanted = titleBehind(time, onOneLine(options.newRawTitle ?? obsidianRawTitle))

  function write(index: number, indentation: string, datePrefix: string, title: string, blockPart: string) {
    const date = !targetDate ? datePrefix : targetDate === noteDate ? '' : `${targetDate} `
    const bare = blockPart ? splitCompletionSuffix(title).text.trimEnd() : title
    const done = blockPart && formatCompletionSuffix(completed, completedAt, completionFormat, bare)
    lines[index] =
      `${indentation}- [${completed ? 'x' : ' '}] ${date}${prefixBefore(time, bare)}${bare}${done}${blockPart}`
  }

  const tasks = readTaskLines(lines)
  let isFound = false
  if (blockId) {
    tasks.forEach((task, index) => {
      const known = task && splitBlockId(task.rest)
      if (known?.blockId !== blockId) return
      isFound = true
      const { bareTitle, datePrefix } = splitDatePrefix(splitCompletionSuffix(known.text).text)
      // Somebody has renamed it in the vault.
      const isTheirs = bareTitle !== obsidianRawTitle && bareTitle !== wanted
      if (isTheirs && options.newRawTitle) options.onTitleConflict?.({ lineTitle: bareTitle })
      write(
        index,
        task?.indentation ?? '',
        datePrefix,
        isTheirs ? titleBehind(time, bareTitle) : wanted,
        ` ^tl-${blockId}`,
      )
    })
    if (isFound) return true
  }
  tasks.forEach((task, index) => {
    if (!task || splitBlockId(task.rest).blockId) return
    const { bareTitle, datePrefix } = splitDatePrefix(task.rest)
    if (bareTitle !== obsidianRawTitle) return
    isFound = true
    write(index, task.indentation, datePrefix, wanted, blockIdSuffix(blockId, wanted))
  })
  return isFound
}
