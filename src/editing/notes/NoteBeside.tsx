import { useAppContext, useFeatureContext } from '../../core'
import { textBeside } from '../../tasks'
import { NotesMarkup } from '../../ui/NotesMarkup'
import { useTranslation } from '../../ui/useTranslation'

interface NoteBesideProps {
  date: string
  /** For a layout that speaks one language alone. */
  title?: string
}

/** Where several people share the planner: what everybody's note of a day says beyond the user's own, to be read. */
export function NoteBeside({ date, title }: NoteBesideProps) {
  const { t } = useTranslation()
  const { storedNotes } = useAppContext()
  const { notesReader } = useFeatureContext()
  const text = textBeside(storedNotes, date, notesReader)
  if (!text) return null
  return (
    <section className="mt-3 border-t px-3 pt-3 wrap-anywhere">
      <h3 className="mb-1 text-sm text-soft">{title ?? t('settings.everybody')}</h3>
      <NotesMarkup text={text} />
    </section>
  )
}
