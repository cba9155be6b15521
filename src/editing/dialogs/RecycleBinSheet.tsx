/*
 * Shows the deleted tasks in a sheet where one can be restored or the bin emptied. The sheet holds
 * the list and the actions, while a row only words its entry and reports the press on its restore
 * button. The container is a parameter, so another component that takes the same props can hold
 * the same content.
 */
import { ArchiveRestore, Trash2 } from 'lucide-react'
import { useAppContext } from '../../core'
import { taskColorHex } from '../../lib/taskColors'
import { displayTitle } from '../../lib/titleText'
import type { RecycleBinEntry } from '../../tasks'
import { Button } from '../../ui/Button'
import { CornerSheet } from '../../ui/CornerSheet'
import { IconButton } from '../../ui/IconButton'
import { useKeptFocus } from '../../ui/useKeptFocus'
import { useTranslation } from '../../ui/useTranslation'

/** The deleted tasks, in the corner of wide screens. */
export function RecycleBinSheet({ Sheet = CornerSheet }) {
  const { t } = useTranslation()
  const { deletedTasks, undeleteTask, emptyRecycleBin, setShowMobileRecycleBin } = useAppContext()
  // The number in the title, the text for an empty bin and the button to empty it all rest on this
  // filtered list: a bin with nothing but examples reads as empty.
  const entries = deletedTasks.filter(entry => !entry.isExample)
  const close = () => setShowMobileRecycleBin(false)
  return (
    <Sheet
      icon={<Trash2 size={18} />}
      title={
        <>
          {t('app.recycleBin')} <span className="text-soft">{entries.length}</span>
        </>
      }
      closeLabel={t('common.close')}
      onClose={close}
    >
      <ul className="grid max-h-[calc(70dvh-7.5rem)] gap-2 overflow-y-auto px-3 pb-3" {...useKeptFocus()}>
        {entries.length === 0 && <li className="px-1 pb-2 text-soft">{t('app.recycleBinEmpty')}</li>}
        {entries.map(entry => (
          <DeletedTask
            key={entry.id}
            entry={entry}
            onRestore={() => {
              undeleteTask(entry.id)
              // `entries` is still the list of this render, from before the restore. A length of 1
              // therefore means that the last entry has just left, and the sheet closes; with 2 it
              // stays open.
              if (entries.length === 1) close()
            }}
          />
        ))}
      </ul>
      {entries.length > 0 && (
        <Button look="danger" className="mx-3 mb-3" onClick={emptyRecycleBin}>
          {t('app.emptyAll')}
        </Button>
      )}
    </Sheet>
  )
}

function DeletedTask({ entry, onRestore }: { entry: RecycleBinEntry; onRestore(): void }) {
  const { t } = useTranslation()
  const { formatTime } = useAppContext()
  const isOfInbox = entry._deletedFrom === 'inbox'
  const place = isOfInbox ? t('app.recycleBinInbox') : formatTime(entry.startTime)
  // No duration, or one of 0, stays falsy here and is filtered out of the line below.
  const duration = entry.duration && t('common.minutesShort', { count: entry.duration })
  // The all-day label stands alone, without a duration. An inbox entry never gets it, even with
  // the flag set: it shows the inbox label and its minutes, where a timed one shows its start and
  // its minutes.
  const plan = entry.isAllDay && !isOfInbox ? t('task.allDay') : [place, duration].filter(Boolean).join(' • ')
  return (
    <li data-task-id={`bin-${entry.id}`} className="flex items-center gap-3 rounded-md bg-well">
      <span
        className="w-1 shrink-0 self-stretch rounded-l-md opacity-60"
        style={{ backgroundColor: taskColorHex(entry.color) }}
      />
      <div className="min-w-0 grow py-1.5 text-soft">
        <p className="wrap-anywhere">{displayTitle(entry.title)}</p>
        <p className="text-sm">{plan}</p>
      </div>
      <IconButton label={t('common.restore')} onClick={onRestore}>
        <ArchiveRestore size={18} />
      </IconButton>
    </li>
  )
}
