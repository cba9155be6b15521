/*
 * Puts the phone's layout together: the body of one tab, the tab bar below it, and the menus and
 * sheets over both. The app context holds the current tab, which the bar sets and this code reads.
 * Four of the bodies are mounted only while their tab is current; that of the goals is always
 * given and decides by itself what to show.
 */
import { type ReactNode, Suspense } from 'react'
import { useAppContext } from '../../core'
import { useClassicKeys } from '../../editing'
import { useHistoryBackClose } from '../../ui/useHistoryBackClose'
import { useKeptFocus } from '../../ui/useKeptFocus'
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'
import { MainClassic } from '../classicForm'
import { BackClosesDialogs } from './BackClosesDialogs'
import { GoalsTab } from './GoalsTab'
import { PhoneBottomSheets } from './PhoneBottomSheets'
import { PhoneHomeTab } from './PhoneHomeTab'
import { PhoneInboxTab } from './PhoneInboxTab'
import { PhoneTabBar } from './PhoneTabBar'
import { PhoneTimelineTab, useZoneNotice } from './PhoneTimelineTab'
import { TabHeader } from './TabHeader'
import { usePhonePlaces } from './usePhonePlaces'

/** The classic layout on phones and in narrow windows: one thing at a time. */
export function PhoneClassicShell({ settings, goals }: { settings: ReactNode; goals: ReactNode }) {
  const { mobileActiveTab, setMobileActiveTab } = useAppContext()
  // Asked for here, not in the timeline's tab, which is unmounted when another is chosen: a notice
  // once closed would then be back at the next visit.
  const zoneNotice = useZoneNotice()
  useClassicKeys()
  // One entry for all tabs: Back leads home from each of them.
  useHistoryBackClose({
    open: mobileActiveTab !== 'tolvane',
    key: 'phoneTab',
    // Makes `open` false. Between two other tabs, say from the inbox to the goals, it stays true
    // and the entry is kept.
    onClose: () => setMobileActiveTab('tolvane'),
  })
  // `GoalsTab` must not get a condition like its neighbours, or its forms would lose what was
  // typed. The `lang` belongs on the element with the gutter, whose width for German, 3.5rem
  // instead of 3rem, is chosen by it.
  return (
    <MainClassic form="phone" places={usePhonePlaces()}>
      <div
        lang={useLanguage()}
        className="flex h-[calc(100dvh-env(safe-area-inset-top))] flex-col [--gutter:3rem] [--header-row-height:2.75rem] [&:lang(de)]:[--gutter:3.5rem]"
      >
        <main className="flex min-h-0 grow flex-col" {...useKeptFocus('[data-day-header] button, h1')}>
          {mobileActiveTab === 'tolvane' && <PhoneHomeTab />}
          {mobileActiveTab === 'timeline' && <PhoneTimelineTab zoneNotice={zoneNotice} />}
          {mobileActiveTab === 'inbox' && <PhoneInboxTab />}
          <GoalsTab isShown={mobileActiveTab === 'goals'}>{goals}</GoalsTab>
          {mobileActiveTab === 'settings' && <SettingsTab>{settings}</SettingsTab>}
        </main>
        <PhoneTabBar />
      </div>
      <BackClosesDialogs />
      <PhoneBottomSheets />
    </MainClassic>
  )
}

/**
 * The header stands outside `Suspense`, so it is there while the settings are still loading.
 */
function SettingsTab({ children }: { children: ReactNode }) {
  const { t } = useTranslation()
  return (
    <>
      <TabHeader className="justify-center">
        <h1 className="text-lg font-semibold">{t('common.settings')}</h1>
      </TabHeader>
      <Suspense>{children}</Suspense>
    </>
  )
}
