/*
 * Draws the notice of a newer release, or nothing while `updateInfo` is null. It holds no state of
 * its own: the app context supplies both the release and `dismissUpdate`, which the button calls.
 * How to update is told for the web and for Docker, and the link leads to the address that came
 * with the release.
 */
import { X } from 'lucide-react'
import { useAppContext } from '../../core'
import { appVersionName } from '../../lib/appVersion'
import { IconButton } from '../../ui/IconButton'
import { OutsideLink } from '../../ui/OutsideLink'
import { useTranslation } from '../../ui/useTranslation'

export function UpdateBanner() {
  const { t } = useTranslation()
  const { updateInfo, dismissUpdate } = useAppContext()
  // Narrows the type too, so the version and address below need no further checks.
  if (!updateInfo) return null
  return (
    <section className="flex items-start gap-2 rounded-md bg-accent-well py-1 pl-3">
      <div className="grow py-2 text-sm">
        <h3 className="text-base font-semibold">
          {t('settings.updateAvailable', { version: updateInfo.latestVersion })}
        </h3>
        <p>{t('settings.updateCurrentVersion', { version: appVersionName })}</p>
        <p className="mt-1">
          <strong>Vercel / Web:</strong> {t('settings.updateVercelHint')}
        </p>
        <p>
          <strong>Docker:</strong> <code>docker compose pull &amp;&amp; docker compose up -d</code>
        </p>
        <OutsideLink href={updateInfo.releaseUrl}>{t('settings.updateReleaseNotes')}</OutsideLink>
      </div>
      <IconButton label={t('common.dismiss')} onClick={dismissUpdate}>
        <X size={18} />
      </IconButton>
    </section>
  )
}
