import type { ReactNode } from 'react'
import {
  type DesktopView,
  desktopViewLabelKeys,
  desktopViews,
  narrowViews,
  type PhoneView,
  phoneViewLabelKeys,
  phoneViews,
  useAppContext,
  viewsWithFeatureOn,
  visibleViewsOf,
} from '../../core'
import { ChoiceBar } from '../../ui/ChoiceBar'
import { useTranslation } from '../../ui/useTranslation'
import { Setting, SettingsGroup } from '../SettingsGroup'
import { EndOfDay } from './EndOfDay'
import { TimelineSpans } from './TimelineSpans'
import { ViewToggleList } from './ViewToggleList'
import { ZelvoPage } from './ZelvoPage'

/** The views that this kind of window knows, with those of features that are on. */
function useOfferedViews() {
  const { canShowViewCycler, ruzaEnabled } = useAppContext()
  return {
    desktop: viewsWithFeatureOn<DesktopView>(canShowViewCycler ? desktopViews : narrowViews, { ruzaEnabled }),
    phone: viewsWithFeatureOn<PhoneView>(phoneViews, { ruzaEnabled }),
  }
}

/** A bar that gets lower leaves its room: the switches below, which take views out of it, stay under the pointer. */
const KeptHeight = ({ children }: { children: ReactNode }) => (
  <div
    ref={frame => {
      if (frame) frame.style.minHeight = `${frame.offsetHeight}px`
    }}
  >
    {children}
  </div>
)

/** With which view the planner begins at a desk, and which ones there are. */
export function DeskViews() {
  const { t } = useTranslation()
  const { defaultView, setDefaultView, hiddenViews, canShowViewCycler } = useAppContext()
  const { desktop } = useOfferedViews()
  return (
    <SettingsGroup title={t('settings.viewDefaults')}>
      <Setting label={t('settings.defaultViewOnLoad')}>
        <KeptHeight>
          <ChoiceBar
            look="segments"
            className="flex-wrap"
            label={t('settings.defaultViewOnLoad')}
            choices={visibleViewsOf(desktop, hiddenViews.desktop).map(view => ({
              value: view,
              label: t(desktopViewLabelKeys[view]),
            }))}
            value={defaultView}
            onChange={setDefaultView}
          />
        </KeptHeight>
      </Setting>
      <ViewToggleList scope="desktop" views={desktop} labels={desktopViewLabelKeys} hasHint />
      {canShowViewCycler && (
        <>
          <TimelineSpans />
          <ZelvoPage />
        </>
      )}
    </SettingsGroup>
  )
}

/** A choice that is also shown at once. */
function PhoneDefaultView({ label }: { label: string }) {
  const { t } = useTranslation()
  const { mobileDefaultView, setMobileDefaultView, setMobileViewMode, hiddenViews } = useAppContext()
  const { phone } = useOfferedViews()
  return (
    <KeptHeight>
      <ChoiceBar
        look="segments"
        className="flex-wrap"
        label={label}
        choices={visibleViewsOf(phone, hiddenViews.mobile).map(view => ({
          value: view,
          label: t(phoneViewLabelKeys[view]),
        }))}
        value={mobileDefaultView}
        onChange={view => {
          setMobileDefaultView(view)
          setMobileViewMode(view)
        }}
      />
    </KeptHeight>
  )
}

/** A tablet has the phone's views while it is upright, and some of the desk's while it is turned. */
export function TabletViews() {
  const { t } = useTranslation()
  const { defaultView, setDefaultView, setViewMode, hiddenViews } = useAppContext()
  const { phone } = useOfferedViews()
  const { ruzaEnabled } = useAppContext()
  const landscape = viewsWithFeatureOn<DesktopView>(narrowViews, { ruzaEnabled })
  return (
    <SettingsGroup title={t('settings.viewDefaults')}>
      <Setting label={t('settings.portraitViewDefault')}>
        <PhoneDefaultView label={t('settings.portraitViewDefault')} />
      </Setting>
      <Setting label={t('settings.landscapeViewDefault')}>
        <KeptHeight>
          <ChoiceBar
            look="segments"
            className="flex-wrap"
            label={t('settings.landscapeViewDefault')}
            choices={visibleViewsOf(landscape, hiddenViews.desktop).map(view => ({
              value: view,
              label: t(desktopViewLabelKeys[view]),
            }))}
            value={defaultView}
            onChange={view => {
              setDefaultView(view)
              setViewMode(view)
            }}
          />
        </KeptHeight>
      </Setting>
      <ViewToggleList
        scope="mobile"
        views={phone}
        labels={phoneViewLabelKeys}
        heading={t('settings.viewsInPortrait')}
        hasHint
      />
      <ViewToggleList
        scope="desktop"
        views={landscape}
        labels={desktopViewLabelKeys}
        heading={t('settings.viewsInLandscape')}
      />
      <EndOfDay />
    </SettingsGroup>
  )
}

export function PhoneViews() {
  const { t } = useTranslation()
  const { phone } = useOfferedViews()
  return (
    <SettingsGroup title={t('settings.viewDefault')} hint={t('settings.viewDefaultDesc')}>
      <PhoneDefaultView label={t('settings.viewDefault')} />
      <ViewToggleList scope="mobile" views={phone} labels={phoneViewLabelKeys} hasHint />
      <EndOfDay />
    </SettingsGroup>
  )
}
