/*
 * Carries an agreed result into the app's lists and reports the outcome. It reads the lists at the
 * moment of applying, lets `applySpoken` work out the changes, writes them in one go, and then
 * gives a sound, a haptic signal and a message according to whether anything changed.
 */
import type { TFunction } from 'i18next'
import type { PlayUISound, SyncNotification, UndoToast } from '../../../core'
import { playHaptic } from '../../../platform/haptics'
import { type ListAccess, listWriter, type RecurringTask, type Task } from '../../../tasks'
import type { VoiceResult } from '../voiceTypes'
import { applySpoken, type NewRecord } from './applySpoken'

/** Under the names of the contexts. */
export interface VoicePlanner extends ListAccess {
  t: TFunction
  playUISound: PlayUISound
  pushUndo(change: () => void): void
  setUndoToast(toast: UndoToast<Task>): void
  setSyncNotification(notification: SyncNotification): void
  asVaultTask<Added extends Task | RecurringTask>(added: Added): Added
  showAdded(added: Task | RecurringTask): void
}

/** Applies what the user has agreed to, as one step of undo, and says what has become of it. */
export function applyVoice(planner: VoicePlanner, result: VoiceResult): void {
  const { t, listsNow, setUndoToast } = planner
  const added: (Task | RecurringTask)[] = []
  // Runs inside `applySpoken` for each new task. The record that `asVaultTask` returns must go
  // into both the lists and `added`, so that what is shown is what is stored.
  const asKept = (made: NewRecord) => {
    const record = planner.asVaultTask(made.record)
    added.push(record)
    return { ...made, record } as NewRecord
  }
  const { changes, count, gone } = applySpoken(listsNow(), result, { now: new Date(), asKept })
  added.forEach(planner.showAdded)
  const hasChanged = listWriter(planner).change(changes)
  if (hasChanged) {
    planner.playUISound('pop')
    playHaptic('success')
  }
  const message = hasChanged ? t('voice.applied', { count }) : t('voice.nothingApplied')
  const sentences = [message, t('voice.gone', { count: gone }), ''].join(t('common.stop')).trim()
  // Undo is offered only if something was written. Tasks that have gone are mentioned even when
  // nothing changed.
  setUndoToast({ message: gone ? sentences : message, actionable: hasChanged })
}
