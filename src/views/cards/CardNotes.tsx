import { useEffect } from 'react'
import { useAppContext } from '../../core'
import { DeviceEventNotesEditor, TaskNotesPanel } from '../../editing'
import { isNativeShell } from '../../platform/bridges'
import { isEditable, type Task } from '../../tasks'
import { useEscape } from '../../ui/escapeStack'
import { afterPress } from '../../ui/heldPress'
import { AppointmentFacts } from './AppointmentFacts'
import { useFingers } from './useFingers'

/** A task that is due has two cards, in the inbox and on its day. */
const leavesThemOpen = '[data-notes-area]:has([data-card-notes]), [role=dialog]'

const stopHere = (event: { stopPropagation(): void }) => event.stopPropagation()

/** The open notes of a card. A press anywhere on the card, which is marked as their area, leaves them open. */
export function CardNotes({ task, compact = false }: { task: Task; compact?: boolean }) {
  const isTouched = useFingers()
  const { setExpandedNotesTaskId } = useAppContext()
  useEscape(true, () => setExpandedNotesTaskId(null))
  useEffect(() => {
    const closeFromOutside = ({ target }: PointerEvent) => {
      if (!(target as Element).closest(leavesThemOpen)) afterPress(() => setExpandedNotesTaskId(null))
    }
    window.addEventListener('pointerdown', closeFromOutside, true)
    return () => window.removeEventListener('pointerdown', closeFromOutside, true)
  }, [setExpandedNotesTaskId])
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: what is done in the notes is not done to their card
    // biome-ignore lint/a11y/useKeyWithClickEvents: the same
    <div
      data-card-notes
      onClick={stopHere}
      onTouchStart={stopHere}
      // The browser's own menu pastes and corrects.
      onContextMenu={stopHere}
      className="cursor-auto rounded-md bg-surface p-3 text-base text-ink select-text"
    >
      <AppointmentFacts task={task} />
      {task.nativeEventId && isNativeShell() ? (
        <DeviceEventNotesEditor task={task} />
      ) : (
        // Whoever taps an appointment wants to read it: a keyboard would come over it.
        <TaskNotesPanel task={task} compact={compact} noAutoFocus={isTouched && !isEditable(task)} />
      )}
    </div>
  )
}
