/*
 * Lets the user edit an event's description in a plain textarea. useTypedNotes holds the text and
 * calls `store` to save it; `store` first updates the tasks in the planner, then passes the notes
 * on to the device calendar.
 */
import { useId } from 'react'
import { saveDeviceNotes } from '../../calendars'
import { useAppContext } from '../../core'
import type { Task } from '../../tasks'
import { useTranslation } from '../../ui/useTranslation'
import { useTypedNotes } from './useTypedNotes'

/** The description that an event has in the device's own calendar. */
export function DeviceEventNotesEditor({ task, rows = 3 }: { task: Task; rows?: number }) {
  const { t } = useTranslation()
  const id = useId()
  const { setTasks } = useAppContext()
  // `store` is a function declaration and therefore hoisted, so it can be handed over before it
  // appears.
  const { text, setText, save } = useTypedNotes(`event:${task.nativeEventId}`, task.notes ?? '', store, false)

  function store(notes: string) {
    // Made once outside the map, so all entries that match share one transition id. They are
    // matched by nativeEventId, not by id.
    const changes = { notes, transitionId: crypto.randomUUID() }
    setTasks(tasks =>
      tasks.map(other => (other.nativeEventId === task.nativeEventId ? { ...other, ...changes } : other)),
    )
    saveDeviceNotes(task, notes)
  }

  return (
    <div data-event-notes="device" className="grid gap-1">
      <label htmlFor={id} className="text-sm text-soft">
        {t('common.description')}
      </label>
      <textarea
        id={id}
        rows={rows}
        placeholder={t('task.descriptionPlaceholder')}
        value={text}
        onChange={event => setText(event.target.value)}
        onBlur={save}
        className="w-full resize-y field-frame px-3 py-2"
      />
    </div>
  )
}
