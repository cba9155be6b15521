import type { ParseKeys } from 'i18next'
import { ChevronLeft } from 'lucide-react'
import type { ReactNode } from 'react'
import { useAppContext, useContexts } from '../../core'
import { useHistoryBackClose } from '../../ui/useHistoryBackClose'
import { useKeptFocus } from '../../ui/useKeptFocus'
import { useOpenerFocus } from '../../ui/useOpenerFocus'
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
  const isPageOpen = Boolean(open) || mobileSettingsView === 'app'
  return (
    <div className="contents" {...useOpenerFocus(isPageOpen)}>
      <div hidden={isPageOpen} className={area}>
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
    </div>
  )
}

/** Whoever has opened the page by keys goes on in it. */
const takeFocus = (heading: HTMLElement | null) => heading?.focus({ preventScroll: true })

const openerNames = { tolvane: 'common.zelvo', inbox: 'settings.inbox' } as const

/** One page of the settings. Its first row and the system's Back lead to the menu, or to the tab that has opened it. */
function PhonePage({ title, children }: { title: ParseKeys; children: ReactNode }) {
  const { t } = useTranslation()
  const { setMobileSettingsView, settingsOpener, setSettingsOpener, setMobileActiveTab } = useAppContext()
  function leave() {
    setMobileSettingsView('main')
    if (settingsOpener) setMobileActiveTab(settingsOpener)
    setSettingsOpener(null)
  }
  useHistoryBackClose({ key: 'settingsPage', onClose: leave })
  return (
    <div key={title} className={area} {...useKeptFocus<HTMLDivElement>('h2')}>
      <button
        type="button"
        onClick={leave}
        className="-mt-2 -ml-2 mb-2 flex min-h-touch items-center gap-1 rounded-md pr-3 font-medium text-accent"
      >
        <ChevronLeft size={20} />
        {t(settingsOpener ? openerNames[settingsOpener] : 'common.settings')}
      </button>
      <h2 ref={takeFocus} tabIndex={-1} className="mb-5 text-xl font-semibold outline-none">
        {t(title)}
      </h2>
      {children}
    </div>
  )
}
