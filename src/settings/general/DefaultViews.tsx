/*
 * Renders the choice of the view to begin with and of the views on offer, with one variant each
 * for desk, tablet and phone. Each variant passes the same candidates to a ViewBar and a
 * ViewToggleList. The bar leaves out hidden views, while the list gets all candidates, so that a
 * hidden one can be brought back. Defaults and hidden views are shared through the app context,
 * which is how a switch in the list changes the bar above it.
 */
import type { ParseKeys } from 'i18next'
import {
  type DesktopView,
  desktopViewLabelKeys,
  desktopViews,
  narrowViews,
  type PhoneView,
  phoneViewLabelKeys,
  phoneViews,
  pickAllowedView,
  useAppContext,
  type ViewScope,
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

/**
 * View is inferred from views alone. NoInfer makes labels, value and onChange fit that type
 * instead of widening it. The scope picks which list of hidden views applies.
 */
interface ViewBarProps<View extends DesktopView | PhoneView> {
  label: string
  scope: ViewScope
  views: View[]
  labels: Record<NoInfer<View>, ParseKeys>
  value: NoInfer<View>
  onChange(view: NoInfer<View>): void
}

/**
 * When it gets lower, it leaves its room: the switches below, which take views out of it, stay under the pointer. A
 * window of another size begins anew.
 */
function ViewBar<View extends DesktopView | PhoneView>({ scope, views, labels, value, ...bar }: ViewBarProps<View>) {
  const { t } = useTranslation()
  const { hiddenViews } = useAppContext()
  // Only the choices shrink here; the stored default is not rewritten when its view is hidden. The
  // bar then marks the first visible view, or keeps the stored value if none is visible.
  const shown = visibleViewsOf(views, hiddenViews[scope])
  const choices = shown.map(view => ({ value: view, label: t(labels[view] as ParseKeys) }))
  // The stored one may need a wider window: this one begins with its first.
  const first = pickAllowedView(value, shown, shown[0] ?? value)
  return (
    <div
      ref={frame => {
        if (!frame) return
        // Holds the frame at least as high as it is now. The measured height includes a minimum
        // set earlier: a bar of 80px whose choices shrink to 40px still measures 80px, so this can
        // raise the minimum but not lower it.
        const keepHeight = () => {
          frame.style.minHeight = `${frame.offsetHeight}px`
        }
        // The old minimum has to go before measuring, or the frame would keep the height of the
        // former window size.
        const startAnew = () => {
          frame.style.minHeight = ''
          keepHeight()
        }
        keepHeight()
        window.addEventListener('resize', startAnew)
        // React runs this before it attaches the ref again and when the frame goes away, so
        // listeners do not pile up.
        return () => window.removeEventListener('resize', startAnew)
      }}
    >
      <ChoiceBar look="segments" choices={choices} value={first} {...bar} />
    </div>
  )
}

/** With which view the planner begins at a desk, and which ones there are. */
export function DeskViews() {
  const { t } = useTranslation()
  // Only the default is set from here; unlike on a tablet, the view now open stays as it is.
  const { defaultView, setDefaultView, canShowViewCycler } = useAppContext()
  const { desktop } = useOfferedViews()
  return (
    <SettingsGroup title={t('settings.viewDefaults')}>
      <Setting label={t('settings.defaultViewOnLoad')}>
        <ViewBar
          label={t('settings.defaultViewOnLoad')}
          scope="desktop"
          views={desktop}
          labels={desktopViewLabelKeys}
          value={defaultView}
          onChange={setDefaultView}
        />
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
  const { mobileDefaultView, setMobileDefaultView, setMobileViewMode } = useAppContext()
  const { phone } = useOfferedViews()
  return (
    <ViewBar
      label={label}
      scope="mobile"
      views={phone}
      labels={phoneViewLabelKeys}
      value={mobileDefaultView}
      onChange={view => {
        // The first call stores the default, the second switches the current view to it.
        setMobileDefaultView(view)
        setMobileViewMode(view)
      }}
    />
  )
}

/** A tablet has the phone's views while it is upright, and some of the desk's while it is turned. */
export function TabletViews() {
  const { t } = useTranslation()
  const { defaultView, setDefaultView, setViewMode } = useAppContext()
  const { phone } = useOfferedViews()
  const { ruzaEnabled } = useAppContext()
  // Takes the narrow views whatever canShowViewCycler says, unlike the desktop list of
  // useOfferedViews. The bar and the switches for landscape both use this list, so they agree.
  const landscape = viewsWithFeatureOn<DesktopView>(narrowViews, { ruzaEnabled })
  return (
    <SettingsGroup title={t('settings.viewDefaults')}>
      <Setting label={t('settings.portraitViewDefault')}>
        <PhoneDefaultView label={t('settings.portraitViewDefault')} />
      </Setting>
      <Setting label={t('settings.landscapeViewDefault')}>
        <ViewBar
          label={t('settings.landscapeViewDefault')}
          scope="desktop"
          views={landscape}
          labels={desktopViewLabelKeys}
          value={defaultView}
          onChange={view => {
            // As with the upright views, the pick becomes the default and the current view
            // together.
            setDefaultView(view)
            setViewMode(view)
          }}
        />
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

/**
 * The phone has a single orientation to set up, so one bar and one list are enough. Picking the
 * list view in the bar also changes the current mode, which makes EndOfDay appear below at once.
 */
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
