/*
 * Tells the user that the sync folder has moved, naming the old place and the new one, until the
 * notice is dismissed. The old place comes from local storage or else is derived from the stored
 * config.
 */
import { useState } from 'react'
import { readText, removeText, writeText } from '../../platform/localStore'
import { Button } from '../../ui/Button'
import { useTranslation } from '../../ui/useTranslation'
import { defaultSyncFolder } from '../webdav/defaults'
import { type CloudSyncConfig, syncFileProviders } from '../webdav/providers'

const pathKey = 'tolvane-sync-migration-old-path'
const doneKey = 'tolvane-sync-migration-checked'

/** Where the first versions kept the file. Some of them have stored its address for this notice. */
function olderFolder(config: CloudSyncConfig | null): string | null {
  const isOlder = config?.enabled && config.syncFolder === 'tolvane' && config.provider !== 'koofr'
  const address = isOlder && readText(doneKey) === null ? syncFileProviders[config.provider].getDirUrl(config) : null
  // A stored address wins and is shown even if the done mark is set; that mark only holds back the
  // derived one.
  return readText(pathKey) ?? address
}

export function OlderFolderNotice({ config }: { config: CloudSyncConfig | null }) {
  const { t } = useTranslation()
  // Worked out once on mount, so a later change of `config` doesn't alter the notice.
  const [folder, setFolder] = useState(() => olderFolder(config))
  if (!folder) return null

  function dismiss() {
    setFolder(null)
    // Both steps are needed: a remaining address would bring the notice back on the next mount,
    // and without the mark the derived one would.
    removeText(pathKey)
    writeText(doneKey, '1')
  }
  return (
    <div className="rounded-md bg-well p-4 text-sm">
      <p className="font-semibold">{t('sync.form.migrationTitle')}</p>
      <p>{t('sync.form.migrationBody')}</p>
      <p className="my-2 font-mono wrap-anywhere">
        {folder} → {defaultSyncFolder}/
      </p>
      <p>
        {t('sync.form.migrationInstruction')} {defaultSyncFolder}
        {t('common.stop')}
      </p>
      <Button look="text" className="mt-1 -ml-4" onClick={dismiss}>
        {t('common.dismiss')}
      </Button>
    </div>
  )
}
