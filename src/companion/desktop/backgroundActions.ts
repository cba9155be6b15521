import { applyVoice, type Briefing, type BriefingFeature, type VoicePlanner, type VoiceResult } from '../../ai'
import type { DayActions } from '../../classic'
import type { SharedSetter } from '../../core'
import { isMap } from '../../lib/isMap'
import type { RoutineCompletions } from '../../lib/routineItems'
import { readText, writeText } from '../../platform/localStore'
import type { ActiveReminder } from '../../reminders'
import { type ListAccess, locateTask, type Task, type TaskId, withTaskInInbox } from '../../tasks'

// What the tray window asks of the main window, which alone stores changes. The tray has already made the same change to
// its own copy, which may be older: what it wants to be done or open says so, and stays as it is when it already is.

/** What was said to the tray and looked over there. */
export interface SpokenChanges {
  id: string
  result: VoiceResult
}

interface Requests {
  'toggle-complete': { taskId: TaskId; isInbox?: boolean; completed?: boolean }
  'add-inbox-task': { task: Task }
  'apply-voice': SpokenChanges
  'increment-habit': { habitId: string }
  'set-habit-count': { habitId: string; count: number; date?: string }
  'toggle-routine': { routineId: string; completed?: boolean }
  'move-to-inbox': { taskId: TaskId }
  'move-to-recycle-bin': { taskId: TaskId; isInbox?: boolean }
  'clear-deadline': { taskId: TaskId }
  'postpone-task': { taskId: TaskId }
  'schedule-task': { taskId: TaskId }
  'dismiss-reminder': { reminderId: string }
  'snooze-reminder': { reminder: ActiveReminder }
  'focus-stop': { action: 'focus-stop' }
  'focus-skip': { action: 'focus-skip' }
  'end-getting-started': { by: 'dismiss' | 'finish' }
  'keep-briefing': { feature: BriefingFeature; briefing: Briefing }
  'dismiss-briefing': { feature: BriefingFeature }
}

export type BackgroundAction = { [Name in keyof Requests]: { action: Name } & Requests[Name] }[keyof Requests]

/** What the tray window, too, has of its own. Under the names of the contexts. */
export interface DayPlanner extends DayActions, Pick<ListAccess, 'listsNow'> {
  setRoutineCompletions: SharedSetter<RoutineCompletions>
  generateBriefing(feature: BriefingFeature): Promise<Briefing | null>
  keepBriefing(feature: BriefingFeature, briefing: Briefing): void
}

export interface BackgroundPlanner extends DayPlanner, VoicePlanner {
  dismissReminder(id: string): void
  snoozeReminder(reminder: ActiveReminder): void
  exitFocusMode(): void
  skipFocusPhase(): void
}

type Apply<Name extends keyof Requests> = (request: Requests[Name], planner: BackgroundPlanner) => void

const appliedKey = 'tolvane-tray-voice-applied'

/** Marks it as applied. False when it was before: the tray sends it again until it has seen the mark. */
function isNews({ id }: SpokenChanges): boolean {
  const applied = readText(appliedKey)?.split(' ') ?? []
  if (applied.includes(id)) return false
  if (writeText(appliedKey, [id, ...applied].slice(0, 20).join(' '))) return true
  throw new Error('The store is full: what was said to the tray has to wait there.')
}

/** Each with the field that it can't do without. */
const actions: { [Name in keyof Requests]: [needed: keyof Requests[Name], apply: Apply<Name>] } = {
  'toggle-complete': [
    'taskId',
    ({ taskId, completed }, planner) => {
      const isCompleted = locateTask(taskId, planner.listsNow())?.task.completed ?? false
      if (completed !== isCompleted) planner.toggleComplete(taskId)
    },
  ],
  'add-inbox-task': [
    'task',
    // The tray sends it again until it has seen it stored.
    ({ task }, planner) => {
      const lists = planner.listsNow()
      if (!locateTask(task.id, lists)) planner.changeLists({ unscheduledTasks: [...lists.unscheduledTasks, task] })
    },
  ],
  'apply-voice': [
    'result',
    (spoken, planner) => {
      if (isNews(spoken)) applyVoice(planner, spoken.result)
    },
  ],
  'increment-habit': ['habitId', ({ habitId }, planner) => planner.incrementHabit(habitId)],
  'set-habit-count': [
    'habitId',
    ({ habitId, count, date }, planner) => {
      if (Number.isFinite(count)) planner.setHabitCount(habitId, count, date)
    },
  ],
  'toggle-routine': [
    'routineId',
    ({ routineId, completed }, planner) => {
      const isCompleted = Boolean(planner.setRoutineCompletions.now()[routineId])
      if (completed !== isCompleted) planner.toggleRoutineCompletion(routineId)
    },
  ],
  'move-to-inbox': [
    'taskId',
    ({ taskId }, planner) => planner.changeLists(withTaskInInbox(planner.listsNow(), taskId, new Date())),
  ],
  'move-to-recycle-bin': ['taskId', ({ taskId }, planner) => planner.moveToRecycleBin(taskId)],
  'clear-deadline': ['taskId', ({ taskId }, planner) => planner.clearDeadline(taskId)],
  'postpone-task': ['taskId', ({ taskId }, planner) => planner.postponeTask(taskId)],
  'schedule-task': ['taskId', ({ taskId }, planner) => planner.scheduleTaskAtNextSlot(taskId)],
  'dismiss-reminder': ['reminderId', ({ reminderId }, planner) => planner.dismissReminder(reminderId)],
  'snooze-reminder': ['reminder', ({ reminder }, planner) => planner.snoozeReminder(reminder)],
  'focus-stop': ['action', (_request, planner) => planner.exitFocusMode()],
  'focus-skip': ['action', (_request, planner) => planner.skipFocusPhase()],
  'end-getting-started': [
    'by',
    ({ by }, planner) => (by === 'finish' ? planner.finishGettingStarted() : planner.dismissGettingStarted()),
  ],
  'keep-briefing': ['briefing', ({ feature, briefing }, planner) => planner.keepBriefing(feature, briefing)],
  'dismiss-briefing': ['feature', ({ feature }, planner) => planner.dismissBriefing(feature)],
}

/** The shell counts an action as applied once this returns: errors have to come out. */
export function handleBackgroundAction(message: unknown, planner: BackgroundPlanner): void {
  if (!isMap(message) || !Object.hasOwn(actions, String(message.action))) return
  const [needed, apply] = actions[message.action as keyof Requests] as [string, Apply<never>]
  if (message[needed]) apply(message as never, planner)
}
