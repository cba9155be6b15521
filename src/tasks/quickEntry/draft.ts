import { toDateKey } from '../../lib/civilDate'
import { usualMinutes } from '../../lib/usualMinutes'
import { ruleForDate } from '../offeredRules'
import type { NewProject } from '../projectOfTask'
import type { Subtask, TaskId } from '../records'
import { firstDateOf, isNewRule } from '../ruleChanges'
import { parseNaturalLanguageSpans, spanSignature, spanValues, withoutLooseEnd } from './parser'
import type { QuickEntrySpan } from './span'
import { emptyMemory, followTitle, isSame, type TitleFields, type TitleMemory, type UsedFragment } from './titleMemory'

// The add form: the task that is being typed, and what must be remembered about it until the form closes.

/** A recognised piece of the title, shown so that the user can reject it. */
export type TitleChip = QuickEntrySpan & {
  sig: string
  /** In the inbox a date is a deadline. */
  inboxDate: boolean
}

export interface NewTask extends TitleFields {
  title: string
  openInInbox?: boolean
  color?: string
  notes?: string
  subtasks?: Subtask[]
  projectId?: TaskId | null
  newProject?: NewProject
  keepUnscheduled?: boolean
  assignedUserSyncIds?: string[]
  schedulingFromInboxId?: TaskId
  /** The day and the hour are those of a free place that was pressed. */
  isPlaced?: boolean
  /** The day to which a task for today belonged when the form opened. */
  openedOn?: string
  /** Another one each time the form opens. */
  notesDraftKey?: string
  nlChips?: TitleChip[]
  /** Cut out of the title when the task is stored, as are the fragments. */
  nlSpans?: QuickEntrySpan[]
  nlFragments?: string[]
}

export interface DraftState {
  newTask: NewTask
  /** What the form opened with. */
  opened: NewTask
  /** That exists nowhere else. */
  isUnsaved: boolean
  /** An existing task is being edited: only notations still set its fields, plain words don't. */
  isEditing: boolean
  /** The signatures of rejected chips. */
  dismissed: string[]
  memory: TitleMemory
  /** The date on which the title was last read. */
  readOn?: string
}

export type DraftAction =
  | {
      type: 'open'
      newTask: NewTask
      isEditing?: boolean
      isUnsaved?: boolean
      dismissed?: string[] | undefined
      memory?: TitleMemory | undefined
    }
  | { type: 'close' }
  /** A key press, or a suggestion that was put into the title; `used` is the notation that now sets a field. */
  | { type: 'title'; title: string; used: UsedFragment | null; now: Date }
  | { type: 'change'; change: NewTask | ((newTask: NewTask) => NewTask); now: Date }
  | { type: 'dismiss'; chip: TitleChip; now: Date }

const unread = { nlChips: [], nlSpans: [], nlFragments: [] }

const freshDraft = (newTask: NewTask, isEditing = false, isUnsaved = false): DraftState => ({
  newTask: { ...newTask, ...unread },
  opened: newTask,
  isUnsaved,
  isEditing,
  dismissed: [],
  memory: emptyMemory,
})

export const firstDraft = freshDraft({ title: '', startTime: '09:00', duration: usualMinutes })

export function reduceDraft(state: DraftState, action: DraftAction): DraftState {
  const next = reduced(state, action)
  const [{ date: oldDate, recurrence: oldRule }, { date, recurrence: rule, nlSpans }] = [state.newTask, next.newTask]
  const isMoved = action.type !== 'open' && date && oldDate && date !== oldDate
  const isTyped = nlSpans?.some(span => span.type === 'recurrence')
  if (!isMoved || !rule || rule !== oldRule || isTyped || hasOwnRule(next)) return next
  return { ...next, newTask: { ...next.newTask, recurrence: ruleForDate(rule, date, oldDate) } }
}

/** Whether the form holds the rule that its series has already, perhaps with another end. */
function hasOwnRule({ newTask: { recurrence }, opened }: DraftState): boolean {
  return Boolean(recurrence && opened.recurrence?.startDate && !isNewRule(opened.recurrence, recurrence, true))
}

/** The day on which the form's series begins, or has begun; an end before it would leave nothing of the series. */
export function firstSeriesDay(state: DraftState): string | undefined {
  const { recurrence, date, keepUnscheduled } = state.newTask
  if (!recurrence || !date || keepUnscheduled) return undefined
  return hasOwnRule(state) ? recurrence.startDate : firstDateOf(recurrence, date)
}

function reduced(state: DraftState, action: DraftAction): DraftState {
  const { newTask } = state
  switch (action.type) {
    case 'open':
      return {
        ...freshDraft(action.newTask, action.isEditing, action.isUnsaved),
        dismissed: action.dismissed ?? [],
        memory: action.memory ?? emptyMemory,
      }
    case 'close':
      return freshDraft(newTask)
    case 'title':
      return readTitle(state, { ...newTask, title: action.title }, action.now, action.used)
    case 'change': {
      const next = typeof action.change === 'function' ? action.change(newTask) : action.change
      const isRead = next.title === newTask.title && next.openInInbox === newTask.openInInbox
      return isRead ? { ...state, newTask: next } : readTitle(state, next, action.now)
    }
    case 'dismiss': {
      const { chip, now } = action
      return chip.type === 'tag'
        ? readTitle(state, { ...newTask, title: withoutTag(newTask.title, chip) }, now)
        : readTitle({ ...state, dismissed: [...state.dismissed, chip.sig] }, newTask, now)
    }
  }
}

const withoutTag = (title: string, { start, end, text }: TitleChip) =>
  title.slice(start, end) === text
    ? (title.slice(0, start) + title.slice(end)).replace(/\s{2,}/g, ' ').trimStart()
    : title

const dayWords = (spans: QuickEntrySpan[] = []) => spans.find(({ type }) => type === 'date')?.text ?? ''

/** Reads the title anew: every way to change it ends here, as the spans hold for this one title only. */
function readTitle(state: DraftState, newTask: NewTask, now: Date, used: UsedFragment | null = null): DraftState {
  const readOn = toDateKey(now)
  if (state.readOn && state.readOn !== readOn) {
    // Who types on past midnight still means the same "tomorrow".
    const { day } = readTitle({ ...state, readOn }, state.newTask, now).memory
    return readTitle({ ...state, readOn, memory: { ...state.memory, day } }, newTask, now, used)
  }
  const inInbox = newTask.openInInbox === true
  const isWanted = (span: QuickEntrySpan) =>
    !state.dismissed.includes(spanSignature(span)) &&
    (!inInbox || span.type === 'tag' || span.type === 'date' || span.type === 'duration')
  const found = state.isEditing ? [] : parseNaturalLanguageSpans(newTask.title, { now }).spans
  const spans = withoutLooseEnd(found.filter(isWanted))
  // A swipe on the keyboard puts "friday" in the place of "tomorrow" at once.
  const [earlier, present] = [dayWords(newTask.nlChips), dayWords(spans)]
  const isSameDay = earlier.includes(present) || present.includes(earlier)
  const known = isSameDay ? state.memory : { ...state.memory, day: undefined }
  const { changes, memory } = followTitle(newTask, known, newTask.title, used, fieldsOfWords(spans, inInbox))
  return {
    ...state,
    memory,
    readOn,
    newTask: {
      ...newTask,
      ...changes,
      nlChips: spans.map(span => ({
        ...span,
        sig: spanSignature(span),
        inboxDate: inInbox && span.type === 'date',
      })),
      nlSpans: spans.filter(span => span.type !== 'tag'),
      nlFragments: memory.fragments.map(fragment => fragment.text),
    },
  }
}

function fieldsOfWords(spans: QuickEntrySpan[], inInbox: boolean): TitleFields {
  const { date, startTime, duration, recurrence } = spanValues(spans)
  if (inInbox) return { deadline: date, duration }
  return { date, startTime, duration, recurrence, isAllDay: startTime ? false : undefined }
}

const bookkeeping = new Set(['nlChips', 'nlSpans', 'nlFragments', 'notesDraftKey'])

/** The names of the fields that the user has changed. The hour and "All Day" are one answer. */
export function changedNames(newTask: NewTask, opened: NewTask): ReadonlySet<string> {
  const fields = Object.keys({ ...opened, ...newTask }) as (keyof NewTask)[]
  const changed = fields.filter(name => !bookkeeping.has(name) && !isSame(newTask[name], opened[name]))
  const hasTime = changed.includes('startTime') || changed.includes('isAllDay')
  return new Set<string>(hasTime ? [...changed, 'startTime', 'isAllDay'] : changed)
}

/** Whether something that the user entered would be lost with the form. */
export const hasUnsavedChanges = ({ newTask, opened, isUnsaved }: DraftState): boolean =>
  isUnsaved || changedNames(newTask, opened).size > 0
