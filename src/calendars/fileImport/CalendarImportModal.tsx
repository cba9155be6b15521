/*
 * Shows the question that follows the choice of a calendar file: its colour, and whether it
 * becomes events or a task calendar. The file and the colour live in the sync context, so the
 * dialog keeps no state of its own. Either kind hands over just a boolean to processImportFile,
 * while the close control and the cancel button both lead to cancelImport.
 */
import { CalendarDays, ListChecks, type LucideIcon } from 'lucide-react'
import { useSyncContext } from '../../core'
import { Button } from '../../ui/Button'
import { ColorSwatches } from '../../ui/ColorSwatches'
import { Dialog } from '../../ui/Dialog'
import { useTranslation } from '../../ui/useTranslation'

/** Asks what a chosen calendar file is to become. */
export function CalendarImportModal() {
  const { t } = useTranslation()
  // The file can be null by its type, which is why its name is read with an optional chain below.
  const { pendingImportFile, importColor, setImportColor, processImportFile, cancelImport } = useSyncContext()
  return (
    <Dialog title={t('calendarImport.title')} closeLabel={t('common.close')} onClose={cancelImport}>
      <p className="wrap-anywhere">{t('calendarImport.prompt', { file: pendingImportFile?.name })}</p>
      <h3 className="mt-5 mb-1 text-sm font-medium">{t('calendarImport.eventColor')}</h3>
      <ColorSwatches
        of="calendar"
        color={importColor}
        onChoose={setImportColor}
        className="-mx-1 grid w-max grid-cols-5 gap-x-4 sm:grid-cols-10 sm:gap-x-0"
      />
      <div className="mt-5 grid gap-2">
        <Kind
          Icon={CalendarDays}
          name={t('calendarImport.asEvents')}
          description={t('calendarImport.eventsDescription')}
          onChoose={() => processImportFile(false)}
        />
        <Kind
          Icon={ListChecks}
          name={t('calendarImport.asTaskCalendar')}
          description={t('calendarImport.tasksDescription')}
          onChoose={() => processImportFile(true)}
        />
        <Button look="text" onClick={cancelImport}>
          {t('common.cancel')}
        </Button>
      </div>
    </Dialog>
  )
}

interface KindProps {
  /**
   * The capital letter matters, as JSX would take a lowercase tag for an HTML element.
   */
  Icon: LucideIcon
  name: string
  description: string
  /**
   * The button passes its click event to this. The arrow functions above drop it, so that
   * processImportFile gets their boolean.
   */
  onChoose(): void
}

const Kind = ({ Icon, name, description, onChoose }: KindProps) => (
  <button
    type="button"
    onClick={onChoose}
    className="flex items-center gap-4 rounded-lg border px-4 py-3 text-left transition-colors hover:border-accent hover:bg-accent-well"
  >
    <Icon className="shrink-0 text-accent" />
    <span>
      <span className="block font-medium">{name}</span>
      <span className="text-sm text-soft">{description}</span>
    </span>
  </button>
)
