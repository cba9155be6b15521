import type { ParseKeys } from 'i18next'
import { ChevronLeft } from 'lucide-react'
import type { ReactNode } from 'react'
import { useAppContext, useContexts } from '../../core'
import { useHistoryBackClose } from '../../ui/useHistoryBackClose'
import { useTranslation } from '../../ui/useTranslation'
import { PageBody } from '../PageBody'
import type { SettingsPage } from '../settingsPage'
import { AppPage } from './AppPage'
import { PhoneMenu } from './PhoneMenu'

/** The menu and each page scroll by themselves. Positioned, or what is hidden in them would make the whole window scroll. */
const area = 'relative min-h-0 grow overflow-y-auto overscroll-contain p-4 pb-8'

/** The settings on a phone: a menu, of which each row opens a page. */
export function PhoneSettings({ pages }: { pages: SettingsPage[] }) {
  const { mobileSettingsView } = useAppContext()
  const contexts = useContexts()
  const offered = pages.filter(page => page.phone && (!page.when || page.when(contexts)))
  const open = offered.find(page => page.phone?.view === mobileSettingsView)
  return (
    <>
      <div hidden={Boolean(open) || mobileSettingsView === 'app'} className={area}>
        <PhoneMenu pages={offered} />
      </div>
      {mobileSettingsView === 'app' && (
        <PhonePage title="settings.appSettings">
          <AppPage />
        </PhonePage>
      )}
      {open && (
        <PhonePage title={open.title}>
          <PageBody Page={open.Page} place="phone" />
        </PhonePage>
      )}
    </>
  )
}

/** One page of the settings. Its first row and the system's Back lead to the menu. */
function PhonePage({ title, children }: { title: ParseKeys; children: ReactNode }) {
  const { t } = useTranslation()
  const { setMobileSettingsView } = useAppContext()
  const leave = () => setMobileSettingsView('main')
  useHistoryBackClose({ key: 'settingsPage', onClose: leave })
  return (
    <div key={title} className={area}>
      <button
        type="button"
        onClick={leave}
        className="-mt-2 -ml-2 mb-2 flex min-h-touch items-center gap-1 rounded-md pr-3 font-medium text-accent"
      >
        <ChevronLeft size={20} />
        {t('common.settings')}
      </button>
      <h2 className="mb-5 text-xl font-semibold">{t(title)}</h2>
      {children}
    </div>
  )
}
