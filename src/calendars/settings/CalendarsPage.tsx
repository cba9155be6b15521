/*
 * Stacks the calendar settings and, under a heading of its own, the import of a calendar file; it
 * holds no state and tells the import only that it stands in the dialog.
 */
import { useTranslation } from '../../ui/useTranslation'
import { FileImportSettings } from '../fileImport/FileImportSettings'
import { CalendarSettings } from './CalendarSettings'

/** The calendars in the settings dialog. */
export function CalendarsPage() {
  const { t } = useTranslation()
  return (
    <section className="grid grid-cols-1 gap-3">
      <CalendarSettings />
      <div className="mt-3">
        <h4 className="font-semibold">{t('settings.importIcsFile')}</h4>
        <p className="text-sm text-soft">{t('settings.importIcsDesc')}</p>
      </div>
      <FileImportSettings place="dialog" />
    </section>
  )
}
