import { toDateKey } from '../../lib/civilDate'
import { capitalized } from '../../lib/titleText'
import { usualMinutes } from '../../lib/usualMinutes'
import type { TaskPriority } from '../priorities'
import type { Repetition } from '../ruleChanges'
import { hasName, type ParseOptions, parseNaturalLanguageSpans, spanValues, stripSpans } from './parser'
import { ownLanguages } from './reader/words'

// Whole sentences, typed or spoken.

export interface TaskDraft {
  /** Without its tags. */
  title: string
  tags: string[]
  /** None for the inbox. */
  date: string | null
  time: string | null
  duration: number
  priority: TaskPriority
  deadline: string | null
  notes: string
  recurrence?: Repetition
  /** The words that named it. */
  recurrenceDisplay?: string
}

/** Speech recognition writes "3 p.m." and "hashtag work". */
const normalizeSpokenText = (text: string) => text.replace(/\bhash\s*tag\s+(?=\p{L})/giu, '#').trim()

const withoutStop = (text: string) => text.replace(/\s*[.!?]+$/, '')

const taskCommandPrefix =
  /^\s*(?:please\s+)?(?:(?:add|create|make)\s+(?:a\s+)?(?:new\s+)?task(?:\s+(?:to|called|named|for))?|remind\s+me\s+to|remember\s+to|new\s+task|task)\b[:,]?\s+/i

/** The one task that a sentence describes, or none for blank text. */
export function parseTaskFromText(text: string, { now = new Date() }: ParseOptions = {}): TaskDraft[] {
  const spoken = normalizeSpokenText(text)
  if (!withoutStop(spoken)) return []
  const bare = spoken.replace(taskCommandPrefix, '')
  const typed = withoutStop(bare) ? bare : spoken
  const read = (sentence: string) => ({
    sentence,
    ...parseNaturalLanguageSpans(sentence, { now, words: ownLanguages }),
  })
  // "Zahnarzt am 24." ends with its date; other stops belong to the sentence.
  const [whole, cut] = [read(typed), read(withoutStop(typed))]
  const { sentence, spans } = whole.spans.length > cut.spans.length ? whole : cut
  const { date, startTime, duration = usualMinutes, recurrence, recurrenceDisplay } = spanValues(spans)
  const rest = stripSpans(sentence, spans, { includeTags: true })
  const title = hasName(rest) ? rest : sentence
  return [
    {
      title: capitalized(title),
      tags: spans.flatMap(span => (span.type === 'tag' ? [span.value] : [])),
      date: date ?? (startTime || recurrence ? toDateKey(now) : null),
      time: startTime ?? null,
      duration,
      priority: 0,
      deadline: null,
      notes: '',
      ...(recurrence && { recurrence, recurrenceDisplay }),
    },
  ]
}
