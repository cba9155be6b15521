import { lazily } from '../../lib/lazily'
import { toInstant } from '../../lib/mergeStamp'
import { keepTitle, type RecycleBinEntry, type Task } from '../../tasks'
import { computeBlockId } from '../../vaultText/grammar/vaultTaskIds'
import { knownTitleOf, withoutCompletion } from '../../vaultText/lines/matchLines'
import type { TaskNoteLine } from '../../vaultText/lines/noteLines'
import { applyLine } from './applyLine'
import { restoreBinnedVaultTasks } from './binRestore'
import { isOpenLine, type LineIds, type OpenLine, type OpenNote } from './openChangedNotes'
import type { FoldInput, RestoredTask } from './passTypes'
import type { PlannerTasks } from './plannerTasks'

// Which of the planner's tasks is which line's.

export interface MatchedTasks {
  tasks: ReadonlyMap<OpenLine, Task>
  /** Those that come out of the recycle bin, and whether the user hears of it. */
  returned: { entry: RecycleBinEntry; task: Task; notice: RestoredTask | null }[]
  /** Tasks that were made of a line before it was known to be another's. */
  doubles: Map<Task, Task>
  /** Lines that stand in the file in the form that they are only now to get: another device has been quicker. */
  outdated: Set<OpenLine>
}

/** `ids` are those of the lines as the planner left them, `firstIds` those of the lines as they stand now. */
export function matchTasks(
  open: readonly OpenNote[],
  [ids, firstIds]: [LineIds, LineIds],
  planner: PlannerTasks,
  { now, settings }: FoldInput,
  isMissed: (id: string, line: TaskNoteLine) => boolean,
): MatchedTasks {
  const tasks = new Map<OpenLine, Task>()
  const claimed = new Set<Task>()
  const returned: MatchedTasks['returned'] = []
  const lines = open.flatMap(note => note.parts.filter(isOpenLine).map(part => ({ part, note })))
  const idOf = ({ versions, line }: OpenLine) =>
    (versions.planned ? ids.get(versions.planned) : firstIds.get(line)) ?? ''

  function claim(part: OpenLine, task: Task | undefined): void {
    if (!task || claimed.has(task) || tasks.has(part)) return
    tasks.set(part, task)
    claimed.add(task)
  }

  // A reference is surer than what stood in the line's place, and so is the task's own title.
  const namedTask = (part: OpenLine) => planner.live.get(firstIds.get(part.line) ?? '')
  const standingTask = ({ versions }: OpenLine) => versions.planned && planner.live.get(ids.get(versions.planned) ?? '')
  const isOwn = ({ line }: OpenLine, task: Task | undefined) =>
    line.task.obsidianBlockId || (task && knownTitleOf(task) === withoutCompletion(line))
  for (const { part } of lines) if (isOwn(part, namedTask(part))) claim(part, namedTask(part))
  for (const { part } of lines) claim(part, standingTask(part))
  for (const { part } of lines) claim(part, namedTask(part))
  const standing = lazily(() => new Set([...ids.values(), ...firstIds.values()]))
  // Another laptop may know the line by another id, whose own line it has taken away since.
  for (const { part } of lines) {
    const successor = tasks.has(part) ? null : planner.present(idOf(part))
    if (successor && !standing().has(successor)) claim(part, planner.live.get(successor))
  }
  // A line that left one note and stands in another.
  const left = open.flatMap(({ gone }) =>
    gone.map(({ line }) => ({ title: withoutCompletion(line), task: planner.live.get(ids.get(line) ?? '') })),
  )
  const byTitle = lazily(() => {
    const others = [...planner.live].filter(([id, task]) => task.obsidianRead && !standing().has(id))
    return new Map(others.map(([, task]) => [`${task.obsidianFileDate}\0${knownTitleOf(task)}`, task]))
  })
  for (const { part, note } of lines) {
    if (part.versions.planned || tasks.has(part)) continue
    const title = withoutCompletion(part.line)
    claim(part, left.find(other => other.title === title && other.task && !claimed.has(other.task))?.task)
    // The page was closed before it could keep what the note said, or another laptop has read it.
    if (!note.agreed) claim(part, byTitle().get(`${note.date}\0${title}`))
  }
  const outdated = new Set<OpenLine>()
  const doubles = new Map<Task, Task>()
  for (const { part, note } of lines) {
    if (part.versions.file) continue
    const task = tasks.get(part)
    // It may have been deleted here before its new form came.
    const title = (task ?? planner.binned.get(idOf(part)))?.title
    if (title === undefined) continue
    const blockId = computeBlockId(note.date, withoutCompletion(part.line))
    const newForm = note.parts
      .filter(isOpenLine)
      .find(other => other !== part && other.line.task.obsidianBlockId === blockId)
    const known = newForm && tasks.get(newForm)
    if (!newForm || ((known || !task) && (known ?? newForm.line.task).title !== title)) continue
    if (task && known) doubles.set(task, known)
    else if (task) tasks.set(newForm, task)
    tasks.delete(part)
    outdated.add(part)
  }
  for (const { part } of lines) {
    const [task, double] = [tasks.get(part), standingTask(part)]
    if (task && double && !claimed.has(double)) doubles.set(double, task)
  }

  /** The deleted task of a line that has come back, or is still there. */
  function binnedTask(part: OpenLine, note: OpenNote): RecycleBinEntry | undefined {
    const { planned, typed, file, agreed } = part.versions
    const id = idOf(part)
    const isTyped = typed !== undefined && typed.raw !== planned?.raw
    if (planned && !isTyped && file?.raw === agreed?.raw)
      return isMissed(id, part.line) ? planner.binned.get(id) : undefined
    const isOlder = !note.agreed && toInstant(note.read?.lastModified) <= toInstant(planner.lineDeletedAt(id))
    if (isOlder) return undefined
    const title = withoutCompletion(part.line)
    const isSame = (entry: RecycleBinEntry) => planner.wentWithLine(entry) && entry.obsidianRawTitle === title
    return planner.binned.get(id) ?? [...planner.binned.values()].find(isSame)
  }

  for (const { part, note } of lines) {
    const entry = tasks.has(part) || outdated.has(part) ? undefined : binnedTask(part, note)
    if (!entry || returned.some(other => other.entry === entry)) continue
    const { date } = note
    const told = { ...part.line.task, id: entry.id }
    const { scheduledTasks, inboxTasks, restored } = restoreBinnedVaultTasks({
      recycleBin: [{ ...entry, importSource: 'obsidian' }],
      scheduledTasks: [told],
      inboxTasks: [],
      nowMs: now.getTime(),
    })
    const task = scheduledTasks[0] ?? inboxTasks[0]
    if (!task) continue
    if (planner.wentWithLine(entry) || entry._leftVault || entry.importSource !== 'obsidian') {
      // As if nothing had been, but for what the line says now.
      const line = {
        line: part.line,
        id: String(entry.id),
        date,
        changedAt: new Date(0),
        lastKnownAt: undefined,
        settings,
      }
      const back = keepTitle(entry, applyLine({ ...task, notes: entry.notes }, line))
      returned.push({ entry, task: back, notice: null })
      tasks.set(part, back)
    } else {
      // What was changed here before the deletion has yet to reach the line.
      const { title, obsidianRawTitle, obsidianRead } = entry
      const back = { ...task, title, obsidianRawTitle, obsidianRead }
      returned.push({ entry, task: back, notice: restored[0] ?? null })
      tasks.set(part, back)
    }
  }
  return { tasks, returned, doubles, outdated }
}
