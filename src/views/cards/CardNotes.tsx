import { useLayoutEffect, useRef } from 'react'
import { useAppContext } from '../../core'
import { DeviceEventNotesEditor, TaskNotesPanel } from '../../editing'
import { isNativeShell } from '../../platform/bridges'
import type { Task } from '../../tasks'
import { useLightDismiss } from '../../ui/useLightDismiss'

/** The open notes of a card. A press anywhere on the card, which is marked as their area, leaves them open. */
export function CardNotes({ task, compact = false }: { task: Task; compact?: boolean }) {
  const { setExpandedNotesTaskId } = useAppContext()
  const panel = useRef<HTMLDivElement>(null)
  const area = useRef<HTMLElement>(null)
  useLayoutEffect(() => {
    area.current = panel.current?.closest<HTMLElement>('[data-notes-area]') ?? null
  }, [])
  useLightDismiss(area, true, () => setExpandedNotesTaskId(null))
  return (
    <div
      ref={panel}
      // A finger in the notes doesn't swipe the card.
      onTouchStart={event => event.stopPropagation()}
      className="cursor-auto rounded-md bg-surface p-3 text-base text-ink select-text"
    >
      {task.nativeEventId && isNativeShell() ? (
        <DeviceEventNotesEditor task={task} />
      ) : (
        <TaskNotesPanel task={task} compact={compact} />
      )}
    </div>
  )
}
