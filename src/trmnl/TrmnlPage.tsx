/*
 * Settings form for pushing the day to a TRMNL display. Config, sync status and advice come from
 * the sync context, and edits go back to it through setTrmnlConfig, so the form itself keeps only
 * the text being typed and whether an address stands in its field. Until sync is enabled the page
 * offers one button that switches it on and sends at once; after that it offers a manual sync and
 * a way to switch off.
 */
import { RefreshCw } from 'lucide-react'
import { useState } from 'react'
import { secretsSealed, useSealedText, useSyncContext } from '../core'
import { LastSynced, RelayKey } from '../sync'
import { Button } from '../ui/Button'
import { OutsideLink } from '../ui/OutsideLink'
import { ServerAddressField } from '../ui/ServerAddressField'
import { TextField } from '../ui/TextField'
import { useTranslation } from '../ui/useTranslation'
import { type TrmnlConfig, withWebhook } from './trmnlConfig'

const displayPage = 'https://usetrmnl.com'
const exampleAddress = 'https://usetrmnl.com/api/custom_plugins/your-uuid'

export function TrmnlPage() {
  const { t } = useTranslation()
  const { trmnlConfig, setTrmnlConfig, trmnlSyncStatus, trmnlAdvice, trmnlLastSynced, performTrmnlSync } =
    useSyncContext()
  const { enabled, webhookUrl, apiKey } = trmnlConfig
  // Merges into the config that the updater receives, not the one of this render, so two changes
  // in quick succession don't undo each other.
  const change = (changes: Partial<TrmnlConfig>) => setTrmnlConfig(config => ({ ...config, ...changes }))
  // Follows the typing through onType, while webhookUrl changes only on commit. The enable button
  // can therefore react before the address is stored.
  const [isNamed, setNamed] = useState(webhookUrl !== '')
  // The config receives only what the hook hands back as sealed; the field works with `key`.
  const [key, changeKey] = useSealedText(apiKey, sealed => change({ apiKey: sealed }))
  const isSyncing = trmnlSyncStatus === 'syncing'

  // The wait comes before the sync because a key typed just before the click may still be on its
  // way into the config, and the first push would then go out without it.
  async function enable() {
    change({ enabled: true })
    await secretsSealed()
    performTrmnlSync()
  }

  return (
    <section className="grid grid-cols-1 gap-4">
      <p className="text-sm text-soft">
        {t('settings.trmnlDescriptionPrefix')} <OutsideLink href={displayPage}>TRMNL</OutsideLink>{' '}
        {t('settings.trmnlDescriptionSuffix')}
      </p>
      <ServerAddressField
        label={t('settings.trmnlWebhookUrl')}
        placeholder={exampleAddress}
        hint={`${t('settings.trmnlWebhookHint')}${t('common.stop')}${t('settings.trmnlOneDeviceHint')}`}
        value={webhookUrl}
        onCommit={typed => setTrmnlConfig(config => withWebhook(config, typed))}
        onType={setNamed}
      />
      <TextField
        type="password"
        autoComplete="off"
        label={t('settings.trmnlApiKey')}
        placeholder={t('settings.trmnlBearerTokenPlaceholder')}
        value={key}
        onChange={({ target }) => changeKey(target.value)}
      />
      {webhookUrl && <RelayKey />}
      <div className="flex flex-wrap gap-2">
        {enabled ? (
          <>
            <Button look="primary" aria-disabled={isSyncing} onClick={() => performTrmnlSync()}>
              <RefreshCw size={18} className={isSyncing ? 'animate-spin' : ''} />
              {t(isSyncing ? 'common.syncing' : 'common.syncNow')}
            </Button>
            <Button onClick={() => change({ enabled: false })}>{t('common.disable')}</Button>
          </>
        ) : (
          <Button look="primary" disabled={!isNamed} onClick={enable}>
            {t('settings.trmnlEnableSync')}
          </Button>
        )}
      </div>
      <div className="text-sm" role="status">
        {trmnlSyncStatus === 'success' && <p className="text-green">{t('settings.trmnlSyncSuccess')}</p>}
        {trmnlSyncStatus === 'error' && <p className="text-red">{t('settings.trmnlSyncError')}</p>}
        {trmnlSyncStatus === 'error' && trmnlAdvice && <p>{t(`settings.trmnlAdvice.${trmnlAdvice}`)}</p>}
        {trmnlLastSynced && <LastSynced at={trmnlLastSynced} />}
      </div>
    </section>
  )
}
