import { useEffect, useLayoutEffect, useState } from 'react'
import { flushSync } from 'react-dom'
import { useCrashCopy } from '../../core'
import { commonLines } from '../../lib/mergeText'
import { type DailyNote, dailyNoteText, localizeNoteText, withoutTemplate } from '../../tasks'
import { useBeforeGone } from '../../ui/useBeforeGone'
import { useTypingPause } from '../../ui/useTypingPause'

/** `template` with the date in its placeholders; those of goals and projects stay empty. */
const filledTemplate = (template: string, date: string) =>
  template.replace(/\{\{\s*(?:title|date)\s*\}\}/gi, date).replace(/\{\{\s*(?:goal|description)\s*\}\}/gi, '')

const levelOf = (line = '') => line.match(/^#{1,6}(?=\s)/)?.[0].length ?? 0

/** The template with a free line below its first heading, or below the next one where the first is a title, and its place. */
function withFreeLine(template: string): { text: string; place?: number } {
  const lines = template.split('\n')
  const [first, next] = lines.flatMap((line, index) => (levelOf(line) ? [index] : []))
  if (first === undefined) return { text: template }
  const isTitle = next !== undefined && levelOf(lines[first]) === 1 && levelOf(lines[next]) > 1
  const free = (isTitle ? next : first) + 1
  const above = `${lines.slice(0, free).join('\n')}\n`
  const below = lines.slice(free)
  return { text: above + (below[0]?.trim() ? ['', ...below] : below).join('\n'), place: above.length }
}

/** Behind the last words, and not below the template's headings that still wait for theirs. */
function behindWords(text: string, template: string): number | undefined {
  const lines = text.trimEnd().split('\n')
  const written = lines.findLastIndex(line => line.trim() && !levelOf(line)) + 1
  const waiting = lines.slice(written)
  const isOfTemplate = waiting.length > 0 && template.trimEnd().endsWith(`\n${waiting.join('\n')}`)
  return isOfTemplate ? lines.slice(0, written).join('\n').length : undefined
}

interface DailyNoteInput {
  dateStr: string
  note: DailyNote | undefined
  /** `base` is the stored text that `text` began with. Answers what it has stored, with others' changes to it. */
  onSave(date: string, text: string, base: string): string
  template: string
  /** The text as a notes vault has it now; null when there is none, or it is the stored one. */
  loadFresh?(date: string): Promise<string | null>
}

/** The text of a day while it is written. An untouched template is never stored. */
export function useDailyNoteEditor({ dateStr, note, onSave, template, loadFresh }: DailyNoteInput) {
  const stored = dailyNoteText(note)
  const [blank] = useState(() => withFreeLine(filledTemplate(template, dateStr)))
  const copy = useCrashCopy<{ text: string; stored: string }>(`day:${dateStr}`)
  const [last] = useState(() => {
    const shown = localizeNoteText(stored, blank.text) || blank.text
    return { shown, stored: copy.left?.stored ?? stored, hadContent: Boolean(stored.trim()) }
  })
  const [text, setText] = useState(copy.left?.text ?? last.shown)
  const [isEditing, setIsEditing] = useState(!stored)

  useEffect(() => {
    let isOpen = true
    loadFresh?.(dateStr).then(fresh => {
      if (!isOpen || fresh === null) return
      const { shown } = last
      let isUntouched = false
      // At once: a key before the next drawing would go into the former text, as if that had replaced the fresh one.
      flushSync(() =>
        setText(typed => {
          isUntouched = typed === shown
          return isUntouched ? fresh : typed
        }),
      )
      // What is typed already is joined with it when it is stored.
      if (isUntouched) Object.assign(last, { shown: fresh, stored: fresh, hadContent: true })
    })
    return () => {
      isOpen = false
    }
  }, [loadFresh, dateStr, last])

  // Others have gone on with it, and nobody has typed here. Before the next key, which would else take back their words.
  useLayoutEffect(() => {
    if (text !== last.shown || stored === last.stored) return
    Object.assign(last, { shown: stored, stored, hadContent: true })
    setText(stored)
  }, [last, stored])

  function persist() {
    copy.keep(null)
    const isBlank = !text.trim()
    if (text === last.shown || (isBlank && !last.hadContent)) return
    // Typed into the template, while the note was yet to come.
    const isNewNote = !last.stored.trim()
    const typed = isNewNote ? withoutTemplate(text, blank.text, stored) : text
    last.stored = onSave(dateStr, typed, isNewNote ? commonLines(typed, stored) : last.stored)
    last.shown = last.stored
    last.hadContent ||= !isBlank
    setText(last.shown)
  }
  useBeforeGone(persist)
  useTypingPause(() => copy.keep(text === last.shown ? null : { text, stored: last.stored }))

  const goesOn = text === last.shown ? behindWords(text, blank.text) : undefined
  const caret = text === blank.text ? blank.place : goesOn
  return { text, setText, isEditing, setIsEditing, persist, caret }
}
