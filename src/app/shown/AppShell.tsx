import { RotateCcw } from 'lucide-react'
import { type MouseEvent, type ReactNode, Suspense, useEffect } from 'react'
import { CalmTheme } from '../../calm/CalmTheme'
import { FocusLayers } from '../../calm/focus/FocusLayers'
import { useAppContext, useAppPart, useFeatureContext } from '../../core/contexts'
import { usePendingActions } from '../../core/deepLinks'
import { fetchAhead, fetchedScreen } from '../../core/fetchedScreen'
import { type PageParameters, pageParameters } from '../../core/pageParameters'
import { RestingSpace } from '../../core/RestingSpace'
import { isNativeShell } from '../../platform/bridges'
import { requestPersistentStorage } from '../../platform/persistentStorage'
import { isTrayWindow } from '../../platform/trayWindow'
import { isWelcomeLikely } from '../../settings/welcome/useWelcome'
import { useTranslation } from '../../ui/useTranslation'
import { AppErrorBoundary } from './AppErrorBoundary'
import { Overlays, typedInOverlays, Welcome } from './overlays'
import { usePageTheme } from './usePageTheme'

const HushShell = fetchedScreen(() => import('../../calm/HushShell'), 'HushShell')
const ClassicShell = fetchedScreen(() => import('./ClassicShell'), 'ClassicShell')
const TrayWindow = fetchedScreen(() => import('../../companion/tray/TrayWindow'), 'TrayWindow')
const VoiceInput = fetchedScreen(() => import('../../ai/voice/VoiceInput'), 'VoiceInput')

/**
 * Fetches what this window begins with: the classic layout changes its form with the width, and opens its editors at a
 * key. scripts/preloadLayout.ts names the same screens to the page document.
 */
export function fetchFirstScreens() {
  if (isTrayWindow()) return fetchAhead([TrayWindow])
  const isClassic = pageParameters.layout === 'classic'
  if (!isClassic) return fetchAhead([HushShell])
  return fetchAhead([ClassicShell, ...typedInOverlays, ...(isWelcomeLikely() ? [Welcome] : [])])
}

const layouts: Record<PageParameters['layout'], ReactNode> = {
  calm: <HushShell />,
  classic: <ClassicShell />,
}

/** What the window shows: the layout that its address asks for, and above it whatever is open. */
export function AppShell() {
  const { darkMode, dataLoaded } = useAppContext()
  const hasTasks = useAppPart(app => app.tasks.length + app.unscheduledTasks.length + app.recurringTasks.length > 0)
  usePageTheme(darkMode)
  // The layout answers some of them, and stands by then.
  usePendingActions(dataLoaded)
  // Some browsers ask the user in turn, who has to know by then what there is to keep.
  useEffect(() => {
    if (hasTasks && !isNativeShell()) requestPersistentStorage()
  }, [hasTasks])

  // Loading is over before the first paint. A screen may begin with what is stored, such as the draft of a note.
  if (!dataLoaded) return null
  // There are no layouts and no dialogs in the shell's small window.
  if (isTrayWindow()) {
    return (
      <AppErrorBoundary>
        <Suspense>
          <TrayWindow VoiceInput={VoiceInput} />
        </Suspense>
      </AppErrorBoundary>
    )
  }
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only keeps a menu away
    <div onContextMenu={keepOwnMenus} className="min-h-dvh pt-[env(safe-area-inset-top)]">
      <div className="fixed inset-x-0 top-0 z-confirm h-[env(safe-area-inset-top)] bg-surface" />
      {pageParameters.layout === 'classic' ? (
        <RotateCover />
      ) : (
        <>
          <CalmTheme />
          <FocusLayers />
        </>
      )}
      {/* While a dialog follows the root, the layout is one piece, which the browser need not paint again at each key. */}
      <div className="[#root:not(:last-of-type)_&]:isolate">
        <AppErrorBoundary>
          <Suspense>
            <Layout />
          </Suspense>
        </AppErrorBoundary>
      </div>
      <Overlays />
    </div>
  )
}

/** The layout rests beneath the day dial, which covers it whole, for hours. */
function Layout() {
  const { showDayDial } = useFeatureContext()
  return <RestingSpace isResting={Boolean(showDayDial)}>{layouts[pageParameters.layout]}</RestingSpace>
}

const withPlatformMenu = 'input, textarea, select, [contenteditable]:not([contenteditable=false]), [data-ctx-menu]'

/** Leaves the platform's context menu to fields: elsewhere it would cover the planner's own. */
function keepOwnMenus(event: MouseEvent) {
  if (!(event.target instanceof Element && event.target.closest(withPlatformMenu))) event.preventDefault()
}

/** Covers a phone that is held sideways: the classic layout is made for an upright screen there. */
function RotateCover() {
  const { t } = useTranslation()
  const { isPhone, isLandscape } = useAppContext()
  const { showDayDial } = useFeatureContext()
  // With its keyboard open, the window of a small phone is wider than high, too.
  const isTurned = isLandscape && screen.orientation?.type.startsWith('landscape') !== false
  // The day dial is made for upright and sideways screens.
  const staysUpright = isPhone && !showDayDial
  useEffect(() => {
    if (!staysUpright) return
    // Most browsers refuse to hold the screen upright, and the cover asks instead.
    screen.orientation?.lock?.('portrait').catch(() => {})
    return () => screen.orientation?.unlock?.()
  }, [staysUpright])
  if (!staysUpright || !isTurned) return null
  return (
    <div className="fixed inset-0 z-cover grid place-content-center justify-items-center gap-4 bg-ground p-6 text-center">
      <RotateCcw size={40} className="text-soft" />
      <p>{t('app.rotateDevice')}</p>
    </div>
  )
}
