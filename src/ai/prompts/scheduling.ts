/*
 * Words two scheduling questions for a model and reads the plan it returns. Both system prompts
 * come from `schedulingRules` and both user messages from `schedulingPrompt`, so a change to
 * either function reaches both questions. The replies share one shape, too, which is why
 * `readScheduleProposal` serves for both. It does not compare ids, dates or times with the slots
 * and tasks that were sent.
 */
import { listOf, record, recordId, text, type ValueOf } from '../../lib/recordKinds'
import { readReply } from '../providers/jsonReply'
import { promptLines } from './lines'

// The same question twice: inbox tasks into the days from today on, unfinished ones into those from tomorrow on.

const schedulingRules = (job: string, days: string, fullDay: string) => `You are a GTD scheduling assistant. ${job}

Rules:
- ${days}
- Give tasks with approaching deadlines the earliest places.
- Batch tasks with similar tags into the same frame.
- Put priority-3 tasks into high-energy frames first.
- Deep-work tags belong into high-energy frames, routine tasks into low-energy ones.
- Never split a task. Place it only where its whole duration fits.
- Buffers between tasks are already deducted from the slots.
- ${fullDay}
- Mark a task that fits nowhere as unplaceable, with a clear reason.

Reply with ONLY a JSON object, without fences or any text around it:
{"placements": [{"taskId": "id of the task", "date": "YYYY-MM-DD", "time": "HH:MM", "frameLabel": "label of the frame", "reasoning": "one sentence"}], "unplaceable": [{"taskId": "id of the task", "reason": "why it fits nowhere"}]}`

export const inboxSchedulingSystemPrompt = schedulingRules(
  "You place the user's inbox tasks into the available slots of their time frames.",
  'Spread the tasks over all available days: tomorrow and the day after too, not only today.',
  'Fill no day beyond 75% of its available frame time, and spill the rest into later days.',
)

export const rescheduleSystemPrompt = schedulingRules(
  "You move the user's unfinished tasks out of today, into future slots of their time frames.",
  'Use only future dates (tomorrow and later), never today. Spread the tasks over all available days.',
  'Fill no day beyond 75% of its available frame time.',
)

/** A free time in a frame. */
export interface ScheduleSlot {
  date: string
  frameLabel: string
  energyLevel: string
  tagAffinity: string[]
  /** "HH:MM" */
  start: string
  end: string
  /**
   * Printed beside start and end without being worked out from them. The rules tell the model that
   * buffers are already deducted, so the caller has to do that.
   */
  minutes: number
}

export interface SchedulingTask {
  id: string | number
  title: string
  duration: number
  /**
   * Shown to the model as "3/3", with 3 the highest.
   */
  priority: number
  deadline: string | null
  tags: string[]
}

export interface SchedulingData {
  todayDate: string
  slots: ScheduleSlot[]
  tasks: SchedulingTask[]
}

/**
 * Brings its own leading " | ", so it is appended without a separator and an empty list leaves no
 * trace.
 */
const tagsPart = (tags: string[]) => (tags.length > 0 ? ` | Tags: ${tags.join(', ')}` : '')

const slotLine = ({ date, start, end, minutes, frameLabel, energyLevel, tagAffinity }: ScheduleSlot) =>
  `- ${date} | ${start}-${end} (${minutes}min) | Frame: "${frameLabel}" | Energy: ${energyLevel}${tagsPart(tagAffinity)}`

const taskLine = ({ id, title, duration, priority, deadline, tags }: SchedulingTask) =>
  `- ID: ${id} | "${title}" | ${duration}min | Priority: ${priority}/3${deadline ? ` | Deadline: ${deadline}` : ''}${tagsPart(tags)}`

/**
 * Takes the headings once and returns the function that takes the data. Joining an empty array
 * gives an empty string, which is falsy, so the fallback sentence stands in. The empty strings
 * between the sections survive `promptLines` as blank lines.
 */
const schedulingPrompt =
  (slotsHeading: string, tasksHeading: string, request: string) =>
  ({ todayDate, slots, tasks }: SchedulingData) =>
    promptLines(
      `Today is ${todayDate}.`,
      '',
      slotsHeading,
      slots.map(slotLine).join('\n') || 'No slots available.',
      '',
      tasksHeading,
      tasks.map(taskLine).join('\n') || 'No tasks.',
      '',
      `${request} Return ONLY the JSON.`,
    )

export const inboxSchedulingPrompt = schedulingPrompt(
  'AVAILABLE SLOTS:',
  'INBOX TASKS TO SCHEDULE:',
  'Place as many tasks as possible.',
)

export const reschedulePrompt = schedulingPrompt(
  'AVAILABLE FUTURE SLOTS (tomorrow and beyond):',
  'INCOMPLETE TASKS TO RESCHEDULE:',
  'Reschedule as many tasks as possible into future slots.',
)

/**
 * The list names what a placement cannot do without. An entry with `taskId` alone is dropped and
 * the rest of the plan stays; a missing `frameLabel` or `reasoning` costs nothing.
 */
const placementKind = record({ taskId: recordId, date: text, time: text, frameLabel: text, reasoning: text }, [
  'taskId',
  'date',
  'time',
])
const unplaceableKind = record({ taskId: recordId, reason: text }, ['taskId'])
/**
 * Neither list is required, so a reply with placements alone is accepted.
 */
const proposalKind = record({ placements: listOf(placementKind), unplaceable: listOf(unplaceableKind) })

export type Placement = ValueOf<typeof placementKind>

export interface ScheduleProposal {
  placements: Placement[]
  unplaceable: ValueOf<typeof unplaceableKind>[]
}

/** What the model has proposed; whether a task fits there is asked when it is shown and applied. */
export function readScheduleProposal(reply: unknown): ScheduleProposal {
  const { placements, unplaceable } = readReply(proposalKind, reply)
  // Callers can loop over both lists without asking whether the model sent them.
  return { placements: placements ?? [], unplaceable: unplaceable ?? [] }
}
