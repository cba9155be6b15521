/*
 * Builds the settings dialog from a fixed list of general blocks and from the feature pages that
 * have a section. Both lists are filtered by their conditions against the current contexts, then
 * cut to a shared reach that grows until everything is there. The two results become columns, and
 * a phone gets the features first. Closing only sets the flag in the app context that shows the
 * dialog.
 */
import { Settings } from 'lucide-react'
import type { ReactNode } from 'react'
import { type Contexts, useAppContext, useContexts } from '../core'
import { desktopBridge } from '../platform/bridges'
import { Button } from '../ui/Button'
import { Layer } from '../ui/Layer'
import { useReach } from '../ui/useReach'
import { useTranslation } from '../ui/useTranslation'
import { CardSizeSetting } from './general/CardSizeSetting'
import { DailyContentSwitch } from './general/DailyContentSwitch'
import { DeskViews, TabletViews } from './general/DefaultViews'
import { ExperimentalSwitches, GoalsSwitch, HabitsSwitch, RoutinesSwitch } from './general/FeatureSwitches'
import { FollowUpTag } from './general/FollowUpTag'
import { GlobalShortcuts } from './general/GlobalShortcuts'
import { InboxArchive } from './general/InboxArchive'
import { Localization } from './general/Localization'
import { SoundSwitch } from './general/SoundSwitch'
import { TimelineZoomSettings } from './general/TimelineZoomSettings'
import { HeaderWeather } from './general/WeatherPlace'
import { SettingsSection } from './SettingsSection'
import type { SettingsPage } from './settingsPage'
import { TimeZoneNotice } from './TimeZoneNotice'
import { UpdateBanner } from './update/UpdateBanner'

/**
 * A general setting with the condition for showing it; without one it is always shown.
 */
interface Block {
  when?(contexts: Contexts): boolean
  element: ReactNode
}

/**
 * Rules out phones only. An entry that is unwanted on tablets has to test isTablet as well.
 */
const isWide = ({ app }: Contexts) => !app.isMobile

/**
 * The order here is the order on screen. The position in this list is also the React key of a
 * block, so the array has to stay the same while the app runs. The first two entries exclude each
 * other through isTablet.
 */
const generalBlocks: Block[] = [
  { when: ({ app }) => (app.canShowViewCycler || app.schedOnlyCycler) && !app.isTablet, element: <DeskViews /> },
  { when: ({ app }) => app.isTablet, element: <TabletViews /> },
  { when: isWide, element: <TimelineZoomSettings /> },
  { when: ({ app, feature }) => !app.isMobile && feature.goalsProjectsEnabled, element: <CardSizeSetting /> },
  { element: <Localization /> },
  { when: () => desktopBridge()?.platform === 'darwin', element: <GlobalShortcuts /> },
  { element: <SoundSwitch /> },
  { element: <FollowUpTag place="dialog" /> },
  { when: isWide, element: <HeaderWeather /> },
  { when: ({ app }) => !app.isMobile && !app.isTablet, element: <DailyContentSwitch /> },
  { element: <GoalsSwitch /> },
  { element: <RoutinesSwitch /> },
  { element: <HabitsSwitch /> },
  { element: <ExperimentalSwitches /> },
  { element: <InboxArchive /> },
]

/**
 * Pages without a section are left out of the dialog. As a type guard it also lets the remaining
 * ones be passed to SettingsSection, which requires the name.
 */
const hasSection = (page: SettingsPage): page is SettingsPage & Required<Pick<SettingsPage, 'section'>> =>
  page.section !== undefined

/** All settings at once: the planner's own, and beside them those of features that reach out of it. */
export function SettingsModal({ pages }: { pages: SettingsPage[] }) {
  const { t } = useTranslation()
  const { setShowSettings } = useAppContext()
  // Fetched once here and handed to the conditions, which can therefore be plain functions without
  // hooks.
  const contexts = useContexts()
  const close = () => setShowSettings(false)
  const isShown = ({ when }: Pick<SettingsPage, 'when'>) => !when || when(contexts)
  // Filtered before the cut below, so that hidden blocks use up none of the reach.
  const blocks = generalBlocks.filter(isShown)
  const sections = pages.filter(hasSection).filter(isShown)
  // Blocks and sections fill the frame while it fades in: all at once would hold up a slow device.
  const reach = useReach(Math.max(blocks.length, sections.length), 0, 3)
  // The keys on this and the features column let React tell them apart when their order in the
  // array changes, instead of building both anew.
  const general = (
    <div key="general" className="ruled each:py-5">
      {blocks.slice(0, reach).map(block => (
        // One that a switch brings or takes leaves that switch in place.
        <div key={generalBlocks.indexOf(block)}>{block.element}</div>
      ))}
    </div>
  )
  // False when no feature has a section to show; the dialog then gets one column and a smaller
  // width. The reach follows the longer list: with 12 blocks and 4 sections it may go to 12, and
  // the slice here simply ends at 4.
  const features = sections.length > 0 && (
    <div key="features" className="ruled each:py-3">
      {sections.slice(0, reach).map(page => (
        <SettingsSection key={page.section} page={page} />
      ))}
    </div>
  )
  // Heading and button row stay in place while the part between them scrolls. That part needs
  // min-h-0, since a flex child would otherwise not shrink below its content.
  return (
    <Layer
      level={50}
      aria-labelledby="settings-title"
      onClose={close}
      backdrop={{ className: 'grid place-items-center bg-backdrop p-3 desk:p-6' }}
      className={`flex h-[85dvh] w-full animate-appear flex-col rounded-xl bg-surface shadow-float ${sections.length > 0 ? 'max-w-5xl' : 'max-w-xl'}`}
    >
      <h2 id="settings-title" className="flex items-center gap-2 border-b px-6 py-4 text-lg font-semibold">
        <Settings size={20} className="text-soft" />
        {t('settings.title')}
      </h2>
      <div className="min-h-0 grow overflow-y-auto overscroll-contain px-6 [scrollbar-gutter:stable]">
        <div className="mt-4 grid gap-3 empty:hidden">
          <UpdateBanner />
          <TimeZoneNotice>
            <p className="text-sm">{t('settings.timezoneMismatchHint')}</p>
          </TimeZoneNotice>
        </div>
        <div className={`grid grid-cols-1 gap-x-10 ${sections.length > 0 ? 'desk:grid-cols-2' : ''}`}>
          {/* On a phone it is opened for what reaches out of the planner; the rest has pages there. */}
          {contexts.app.isMobile ? [features, general] : [general, features]}
        </div>
      </div>
      <div className="flex justify-end border-t px-6 py-3">
        {/* The first Tab then leads to the first setting, and no key changes one by mistake. */}
        <Button look="primary" autoFocus onClick={close}>
          {t('common.close')}
        </Button>
      </div>
    </Layer>
  )
}
