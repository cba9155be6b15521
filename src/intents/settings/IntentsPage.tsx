/*
 * Lays out the settings of the ways for events, each framed by Way with a title and, for some, a
 * hint or a mark. WebDAV and the sync server are always offered, the others only where the
 * platform supports them. The switch for automation also needs the phone's settings page, not just
 * the Android shell. The page holds no settings itself: each section reads and stores its own, and
 * the activity log opens through the sync context.
 */
import type { ReactNode } from 'react'
import { useSyncContext } from '../../core'
import { isAndroidShell } from '../../platform/bridges'
import { isIcloudAvailable } from '../../platform/icloudFiles'
import { directAccessTransport } from '../../sync'
import { Button } from '../../ui/Button'
import { useTranslation } from '../../ui/useTranslation'
import { AutomationIntents } from './AutomationIntents'
import { DirectAccessIntents, IcloudIntents } from './FolderIntents'
import { VaultIntents } from './VaultIntents'
import { WebdavIntents } from './WebdavIntents'

/** Every way in which tasks travel to the sibling apps and back. */
export function IntentsPage({ place }: { place: 'dialog' | 'phone' }) {
  const { t } = useTranslation()
  const { setShowIntentActivityLog } = useSyncContext()
  return (
    <div className="grid grid-cols-1 gap-5">
      <p className="text-sm text-soft">{t('settings.zelvoIntegrationsDesc')}</p>
      <Button className="justify-self-start" onClick={() => setShowIntentActivityLog(true)}>
        {t('settings.zelvoActivityLog')}
      </Button>
      <Way title={t('settings.zelvoWebdavEndpoint')}>
        <WebdavIntents />
      </Way>
      <Way title={t('settings.diduvIvivaIntents')} mark={t('settings.beta')} hint={t('settings.diduvIvivaIntentsDesc')}>
        <VaultIntents />
      </Way>
      {isIcloudAvailable() && (
        <Way title={t('settings.icloudIntents')} hint={t('settings.icloudIntentsDesc')}>
          <IcloudIntents />
        </Way>
      )}
      {directAccessTransport.isSupported() && (
        <Way title={t('settings.directAccessIntents')} hint={t('settings.directAccessIntentsDesc')}>
          <DirectAccessIntents />
        </Way>
      )}
      {place === 'phone' && isAndroidShell() && (
        <Way title={t('settings.automationIntents')}>
          <AutomationIntents />
        </Way>
      )}
    </div>
  )
}

/**
 * What frames one section; its controls come as children.
 */
interface WayProps {
  title: string
  /** Beside the title. */
  mark?: string
  /**
   * Above the controls. Left out where the section explains itself, as AutomationIntents does with
   * its own paragraph.
   */
  hint?: string
  children: ReactNode
}

/**
 * A fieldset is by default at least as wide as its content, so min-w-0 is needed for long texts to
 * wrap on a narrow screen. The mark sits inside the legend and is thus read out as part of the
 * group's name.
 */
const Way = ({ title, mark, hint, children }: WayProps) => (
  <fieldset className="grid min-w-0 grid-cols-1 gap-4">
    <legend className="w-full border-t pt-5 pb-2 font-semibold">
      {title}
      {mark && (
        <span className="ml-2 inline-block rounded-sm bg-accent-well px-1.5 text-xs/5 font-normal text-accent">
          {mark}
        </span>
      )}
    </legend>
    {hint && <p className="-mt-1 text-sm text-soft">{hint}</p>}
    {children}
  </fieldset>
)
