import { isImportedEvent, type Task } from '../../tasks'
import { NotesMarkup } from '../../ui/NotesMarkup'
import { useTranslation } from '../../ui/useTranslation'
import { useSpokenTime } from './useSpokenTime'

/** When and where an appointment is, above its notes. Where it is may be the address of a call. */
export function AppointmentFacts({ task }: { task: Task }) {
  const { t } = useTranslation()
  const timeOf = useSpokenTime()
  if (!isImportedEvent(task)) return null
  // Of several days, those between have no other hours.
  const isWholeDay = task.beganEarlier && task.endsLater
  const facts = [(!isWholeDay && timeOf(task)) || t('task.allDay'), task.location?.trim()]
  return (
    // Ways into a call are long, and nobody reads them.
    <div className="mb-3 line-clamp-4 wrap-anywhere">
      <NotesMarkup text={facts.filter(Boolean).join(' · ')} />
    </div>
  )
}
