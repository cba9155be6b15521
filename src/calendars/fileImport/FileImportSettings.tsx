/*
 * Offers a button that opens the file chooser, and one that removes the imported events once there
 * are any. A chosen file goes to the sync context, and then the settings make way for the question
 * about it. Removal first goes through a confirmation, whose visibility is the only state held
 * here.
 */
import { useRef, useState } from 'react'
import { useAppContext, useSyncContext } from '../../core'
import { isFileImportOfKind } from '../../tasks'
import { Button } from '../../ui/Button'
import { ConfirmDialog } from '../../ui/ConfirmDialog'
import { useTranslation } from '../../ui/useTranslation'

/** Chooses a calendar file, and takes away what came from earlier ones. */
export function FileImportSettings({ place }: { place: 'dialog' | 'phone' }) {
  const { t } = useTranslation()
  const { tasks, setShowSettings, setMobileSettingsView } = useAppContext()
  const { handleFileUpload, removeFileImportedEvents } = useSyncContext()
  const [isAsking, setIsAsking] = useState(false)
  // The file input is hidden, so the visible button opens it by a click through this ref.
  const chooser = useRef<HTMLInputElement>(null)
  // With false only events are counted, not to-dos. The number also decides whether the removal
  // button is there at all.
  const count = tasks.filter(task => isFileImportOfKind(task, false)).length
  return (
    <div className="flex flex-wrap gap-2">
      <Button onClick={() => chooser.current?.click()}>{t('settings.chooseIcsFile')}</Button>
      <input
        ref={chooser}
        type="file"
        accept=".ics,text/calendar"
        hidden
        onChange={change => {
          // It needs the change event itself, to read the file from the input and then empty the
          // input.
          handleFileUpload(change)
          // The question about the file is next.
          if (place === 'dialog') setShowSettings(false)
          else setMobileSettingsView('main')
        }}
      />
      {count > 0 && (
        <Button look="danger" className="text-left" onClick={() => setIsAsking(true)}>
          {t('settings.removeFileImported')} ({count})
        </Button>
      )}
      {isAsking && (
        <ConfirmDialog
          title={t('settings.removeFileImported')}
          question={t('settings.removeFileImportedConfirm', { n: count })}
          confirmLabel={t('common.delete')}
          cancelLabel={t('common.cancel')}
          onConfirm={removeFileImportedEvents}
          onClose={() => setIsAsking(false)}
        />
      )}
    </div>
  )
}
