/*
 * Holds the state of the Do editor and joins it to the writing of records. Requests to add, edit
 * or continue a Do only fill the editor, whereas edits made in the lane and kept estimates are
 * written directly. Both ways end in the same writer, so undo, pending ids and conflicts are
 * handled in one place. The result is split into props for the lane and props for the editor,
 * which are null while it is closed.
 */
import { useAppContext, useCommands, useFeatureContext, useSharedState } from '../core'
import { minutesToTime } from '../lib/civilDate'
import { isImportedEvent } from '../tasks'
import { useTranslation } from '../ui/useTranslation'
import { nearestStart } from '../views'
import type { RuzaDayModel } from './dayModel'
import { timedPatch } from './doTimes'
import { applyDoEdit, collectLinkCandidates, writeDoRecord } from './doWriting'
import type { DoEditorRequest } from './editor/doForm'
import type { LaneDo } from './lane/useRuzaDay'
import { lastNewDo, newDoMinutes } from './openingTimes'
import type { DoPatch, RuzaRecord } from './records'
import { useRuzaRecordWriter } from './useRuzaRecordWriter'

interface DoEditingInput {
  date: string
  model: RuzaDayModel
  doItems: LaneDo[]
  nowMinute: number | null
  beforeOpen?(): void
  /** Tells of each write, with the offer to undo it. */
  announce?: boolean
}

/** Opens the Do editor, and writes what is changed without it. */
export function useDoEditing({ date, model, doItems, nowMinute, beforeOpen, announce = false }: DoEditingInput) {
  const { t } = useTranslation()
  const { ruzaRecords = [], waitingRuzaRecords, ruzaLoaded, ruzaWritable = false } = useFeatureContext()
  const { recordRuza, recordRuzaUndo } = useFeatureContext()
  const { goalsProjectsEnabled, projects, goals, isVisibleForUser } = useFeatureContext()
  const { setUndoToast, getTasksForDate, unscheduledTasks, toggleComplete } = useAppContext()
  const [editor, setEditor] = useSharedState<DoEditorRequest | null>(null)
  const [error, setError] = useSharedState('')

  const writer = useRuzaRecordWriter({
    records: ruzaRecords,
    recordRuza,
    // The undo is recorded for each write, announced or not, and before the message that offers
    // it. No previous record means that the Do is new.
    onWritten(previous, written) {
      recordRuzaUndo(previous, written)
      const message = !previous ? 'doAdded' : written.deleted ? 'doDeleted' : 'doSaved'
      if (announce) setUndoToast({ message: t(`ruza.mobile.${message}`), actionable: true })
    },
  })

  // Records being written here and records still waiting elsewhere both count as pending, and
  // saveEdit refuses either.
  const pendingIds = [...writer.pendingIds, ...waitingRuzaRecords.map(({ id }) => id)]

  function open(request: DoEditorRequest) {
    beforeOpen?.()
    setEditor(request)
  }

  // Kept apart from the commands below because keepEstimate calls it.
  const { saveEdit } = useCommands({
    /** For what is pulled or kept in the lane. */
    async saveEdit(record: RuzaRecord, patch: DoPatch) {
      // Gives up without a message: a second edit on a pending record would start from a state
      // about to be replaced.
      if (!ruzaLoaded || !ruzaWritable || pendingIds.includes(record.id)) return
      setError('')
      try {
        // An empty result means that the edit no longer fits the records, which is told as a
        // changed record and not as a failed write.
        const edited = applyDoEdit({ records: ruzaRecords, record, patch, now: new Date() })
        if (edited) await writeDoRecord(writer.write, edited)
        else setError(t('ruza.view.recordChanged'))
      } catch (error) {
        // The record can also change during the write; that error is known by its code, and others
        // get the general text.
        const hasLost = error instanceof Error && 'code' in error && error.code === 'recordChanged'
        setError(t(hasLost ? 'ruza.view.recordChanged' : 'ruza.view.updateFailed'))
      }
    },
  })

  const commands = useCommands({
    openAdd(startMinute: number) {
      open({ initial: { date, startMinute, duration: newDoMinutes } })
    },

    /** An estimate opens with its times filled in. */
    openEdit(record: RuzaRecord) {
      // The estimate belongs to the lane item, not to the record, so the item is looked up by the
      // record's id. Without an estimate no times are passed on.
      const guess = doItems.find(item => item.record.id === record.id)
      const patch = guess?.estimate && {
        date: guess.date,
        startTime: minutesToTime(guess.startMinute),
        endTime: guess.time,
      }
      open({ record, patch })
    },

    openContinue({ record, task, endMinute }: LaneDo) {
      const { title, taskId, planSnapshot } = record
      // Without a task there is nothing to continue.
      if (taskId === null) return
      // Begins at the end of the Do or now, whichever is later: with an end at minute 600 and now
      // at 640, 640 goes to nearestStart. On a date without a current minute the end decides. The
      // cap holds the start at lastNewDo at the latest.
      const startMinute = Math.min(nearestStart(Math.max(endMinute, nowMinute ?? 0)), lastNewDo)
      // The assignees of the task as it is now come before those kept in the record. The plan
      // snapshot is passed on, so the new session is tied to the same plan.
      const { assignedUserSyncIds } = task ?? record
      const continuing = { title, task: { id: taskId }, planSnapshot, assignedUserSyncIds }
      open({ initial: { date, startMinute, duration: newDoMinutes, continuing } })
    },

    keepEstimate(item: LaneDo) {
      // Writes the times as the lane shows them; an item without an estimate is left alone.
      if (item.estimate) return saveEdit(item.record, timedPatch(item.date, item.startMinute, item.endMinute))
    },

    closeEditor: () => setEditor(null),
  })

  function completionOffer(record: RuzaRecord): (() => void) | undefined {
    const task = model.resolveRecordTask(record)
    // A completed task must be excluded, since toggleComplete would open it again.
    const isOffered = record.source === 'manual' && !record.deleted && task && !task.completed && !isImportedEvent(task)
    return isOffered ? () => toggleComplete(task.id) : undefined
  }

  /** Of the selected day, whatever tags are shown, and of the inbox. */
  const linkCandidates = () =>
    collectLinkCandidates({
      dayTasks: getTasksForDate(date, false),
      inboxTasks: unscheduledTasks.filter(isVisibleForUser),
      ...(goalsProjectsEnabled && {
        projects: projects.filter(isVisibleForUser),
        goals: goals.filter(isVisibleForUser),
      }),
    })

  // A request with a record gets the offer to complete its task, one without gets the tasks to
  // link to. The candidates are therefore collected only while a new Do is open.
  const editorProps = editor && {
    ...editor,
    ...(editor.record
      ? {
          taskCompleted: model.resolveRecordTask(editor.record)?.completed === true,
          onCompleteTask: completionOffer(editor.record),
        }
      : { linkCandidates: linkCandidates() }),
    records: ruzaRecords,
    writable: ruzaWritable,
    recordRuza: writer.write,
    onClose: commands.closeEditor,
    pendingIds,
  }

  /** For both forms of the view. */
  const lane = {
    date,
    nowMinute,
    items: doItems,
    writable: ruzaWritable,
    pendingIds,
    onAddAt: commands.openAdd,
    onEdit: commands.openEdit,
    onKeep: commands.keepEstimate,
    onContinue: commands.openContinue,
  }

  return { lane, editorProps, error, hasConflict: writer.conflict, openAdd: commands.openAdd, saveEdit }
}
