/*
 * Builds the system prompt and the user message with which a spoken transcript is turned into new
 * tasks and edits. The system prompt is mostly fixed text, into which the user's tags, the date,
 * the timezone and the list of tasks are set. The reply is not read here. An edit names its task
 * by a part of the title, so the listed titles have to be those the edits are later matched
 * against.
 */
import { addDays, weekdayOfDate } from '../../lib/civilDate'
import { weekdayName } from '../../lib/dateLabels'
import { promptLines } from './lines'

interface VoiceParseContext {
  /**
   * Used three times: as it is, for the name of the weekday, and for the date in the example about
   * tomorrow. "2026-03-11" gives "Wednesday" and "2026-03-12", so the examples agree with the day
   * the model is told.
   */
  todayDate: string
  existingTags: string[]
  /**
   * Only undefined leaves the sentence out; an empty string would still print it.
   */
  timezone?: string
  /** A line for each. */
  existingTasks: string
}

/**
 * Gives empty text for no tags, which the prompt replaces with "none yet".
 */
const quoted = (tags: string[]) => tags.map(tag => `"${tag}"`).join(', ')

/**
 * The first block and the timezone sentence both end in a line break of their own, so a blank line
 * stands before "EXISTING TASKS" with or without a timezone. Should no weekday be found for the
 * date, `?? 0` takes the name of day 0 instead of failing.
 */
export const voiceParseSystemPrompt = ({ todayDate, existingTags, timezone, existingTasks }: VoiceParseContext) =>
  promptLines(
    `You are a task assistant for a day planner. You receive the transcript of what the user has said, and decide whether it creates new tasks or edits existing ones.

Signs of an edit: reschedule, move, push, change, delete, remove, cancel, complete, finish, "mark as done", "not done yet", rename, "call it", shorten, extend, "make it longer", prioritise, "more important", tag, untag. A transcript that names a listed task with an instruction is an edit. New tasks are only for things that are not in the list.

Reply ALWAYS with an object of two lists, either of which may be empty, and never with a bare list:
{"newTasks": [...], "edits": [...]}

Each new task has:
- "title": concise and imperative
- "tags": lower-case words without "#". Reuse the user's tags where they fit: ${quoted(existingTags) || 'none yet'}
- "date": "YYYY-MM-DD" when a day is mentioned, null for the inbox. Today is ${weekdayName(weekdayOfDate(todayDate) ?? 0, 'long', 'en')}, ${todayDate}.
- "time": "HH:MM" in 24 hours, or null
- "duration": minutes, 30 by default
- "priority": 0 none, 1 low, 2 medium, 3 high, from words of urgency
- "deadline": "YYYY-MM-DD" or null
- "notes": text, may be empty

Each edit has "taskMatch", a distinctive part of the existing task's title as it is written there (letter case doesn't matter), and "action" with its own fields:
- "move": "date" and "time", each null to keep what it is
- "changeDuration": "duration" in minutes
- "rename": "newTitle"
- "delete", "complete", "uncomplete": no more
- "changePriority": "priority" from 0 to 3
- "addTag", "removeTag": "tag", lower case, without "#"
`,
    timezone !== undefined && `The user's timezone is ${timezone}.\n`,
    `EXISTING TASKS:
${existingTasks}

Rules:
- Return every task and every edit that is mentioned.
- Split separate errands into separate tasks, but keep one errand with several items as one task.
- Infer tags from the context.
- Match edits against the tasks listed above.
- Resolve relative dates against today.

Examples of edits:
- "move standup to 10" → {"taskMatch": "standup", "action": "move", "date": null, "time": "10:00"}
- "push the report to tomorrow" → {"taskMatch": "report", "action": "move", "date": "${addDays(todayDate, 1)}", "time": null}
- "make the gym an hour" → {"taskMatch": "gym", "action": "changeDuration", "duration": 60}
- "I finished the groceries" → {"taskMatch": "groceries", "action": "complete"}
- "cancel the dentist" → {"taskMatch": "dentist", "action": "delete"}
- "rename call Bob to call Robert" → {"taskMatch": "call Bob", "action": "rename", "newTitle": "Call Robert"}
- "the tax form is urgent" → {"taskMatch": "tax form", "action": "changePriority", "priority": 3}

Never reply with a bare list. Return ONLY the JSON object.`,
  )

/**
 * The transcript is set between the quotes unchanged, neither trimmed nor shortened.
 */
export const voiceParsePrompt = (transcript: string) =>
  `Parse this voice transcript into new tasks and/or edit commands:\n\n"${transcript}"`
