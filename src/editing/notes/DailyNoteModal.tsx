/*
 * Shows the note of the date that the app context holds, as a sheet on a phone and as a centred
 * dialog elsewhere. useDailyNoteEditor holds the text and its saving; NotesField reports typing,
 * leaving and finishing back to it. Closing means setting that date to null, which takes the whole
 * dialog away.
 */
import { X } from 'lucide-react'
import { useId, useState } from 'react'
import { useAppContext, useSyncContext } from '../../core'
import { dayAtNoon } from '../../lib/civilDate'
import { formatDateForLocale } from '../../lib/localeText'
import { IconButton } from '../../ui/IconButton'
import { Layer, type LayerLevel } from '../../ui/Layer'
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'
import { useBackOnPhone } from '../useBackOnPhone'
import { NoteBeside } from './NoteBeside'
import { NotesField } from './NotesField'
import { useDailyNoteEditor } from './useDailyNoteEditor'

/** The note of one day. It closes with what was typed, never without. */
export function DailyNoteModal() {
  const { dailyNotesModalDate: date } = useAppContext()
  // The key mounts DayNote anew for another date, so neither the typed text nor the level of one
  // day carries over to the next.
  return date && <DayNote key={date} date={date} />
}

function DayNote({ date }: { date: string }) {
  const { t } = useTranslation()
  const language = useLanguage()
  const titleId = useId()
  const { showAddTask, isMobile, setDailyNotesModalDate } = useAppContext()
  const { dailyNotes, updateDailyNote, dailyNoteTemplate } = useAppContext()
  // Found by a search over the task form, it opens there.
  const [level] = useState<LayerLevel>(showAddTask ? 90 : isMobile ? 50 : 60)
  const { loadFreshDailyNote } = useSyncContext()
  // The stored note may be undefined for a day without one. The template and the loader are passed
  // along, so the editor hook alone settles which text is shown.
  const { text, setText, isEditing, setIsEditing, persist, caret } = useDailyNoteEditor({
    dateStr: date,
    note: dailyNotes[date],
    onSave: updateDailyNote,
    template: dailyNoteTemplate,
    loadFresh: loadFreshDailyNote,
  })
  // Shared by the layer, the close button, the back handling and an empty finish, so they all end
  // in the same state.
  const close = () => setDailyNotesModalDate(null)
  useBackOnPhone('tlDailyNote', close)
  // Noon leaves room on both sides: a clock change of an hour moves the time to 11:00 or 13:00,
  // still on the same day, where midnight could slip to the day before.
  const day = formatDateForLocale(dayAtNoon(date), { weekday: 'long', month: 'short', day: 'numeric' }, language)
  const name = t('common.dailyNote')

  return (
    <Layer
      level={level}
      onClose={close}
      aria-labelledby={titleId}
      backdrop={
        isMobile
          ? { className: 'flex items-end bg-black/30' }
          : { className: 'grid place-items-center overflow-y-auto bg-backdrop p-6' }
      }
      className={`w-full animate-appear bg-surface shadow-float ${isMobile ? 'max-h-[min(70vh,100%)] overflow-y-auto rounded-t-xl pb-[calc(1rem+env(safe-area-inset-bottom))]' : 'max-w-lg rounded-xl pb-6 min-[1600px]:max-w-5xl'}`}
    >
      <div className="flex items-start gap-2 pt-3 pr-2 pl-4 desk:pr-3 desk:pl-6">
        <h2 id={titleId} className="grow self-center font-semibold desk:text-lg">
          {name} · <span className="inline-block">{day}</span>
        </h2>
        <IconButton label={`${t('common.close')}${t('common.colon')}${name}`} onClick={close}>
          <X size={20} />
        </IconButton>
      </div>
      <div className="px-4 pt-2 desk:px-6">
        <NotesField
          label={name}
          placeholder={t('duzaruz.notesPlaceholder')}
          text={text}
          onChange={setText}
          isEditing={isEditing}
          onEdit={() => setIsEditing(true)}
          onLeave={persist}
          onFinish={() => {
            // Persisting comes first, so an emptied note is handed over before the dialog goes.
            // Then "Call Ann" turns into text to be read, while "" or a few spaces leave nothing
            // to read and close the dialog.
            persist()
            if (text.trim()) setIsEditing(false)
            else close()
          }}
          takesFocus
          caret={caret}
          className={isMobile ? 'min-h-48' : 'min-h-60 resize-y'}
        />
        <NoteBeside date={date} />
      </div>
    </Layer>
  )
}
