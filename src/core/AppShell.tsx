import { RotateCcw } from 'lucide-react'
import { lazy, type MouseEvent, type ReactNode, Suspense, useEffect } from 'react'
import { ShellTheme } from '../planner/ShellTheme'
import { isNativeShell } from '../platform/bridges'
import { requestPersistentStorage } from '../platform/persistentStorage'
import { isTrayWindow } from '../platform/trayWindow'
import { AppErrorBoundary } from './AppErrorBoundary'
import { useAppContext } from './contexts'
import { Overlays } from './overlays'
import { type PageParameters, pageParameters } from './pageParameters'
import { usePageTheme } from './usePageTheme'

const HushShell = lazy(async () => ({ default: (await import('../planner/HushShell')).HushShell }))
const ClassicDesktopShell = lazy(async () => ({
  default: (await import('../shells/desktop/ClassicDesktopShell')).ClassicDesktopShell,
}))
const PhoneClassicShell = lazy(async () => ({
  default: (await import('../shells/phone/PhoneClassicShell')).PhoneClassicShell,
}))
const TrayWindow = lazy(async () => ({ default: (await import('../shells/tray/TrayWindow')).TrayWindow }))

const ClassicShell = () => (useAppContext().isMobile ? <PhoneClassicShell /> : <ClassicDesktopShell />)

const layouts: Record<PageParameters['layout'], ReactNode> = {
  planner: <HushShell />,
  classic: <ClassicShell />,
}

/** What the window shows: the layout that its address asks for, and above it whatever is open. */
export function AppShell() {
  const { darkMode } = useAppContext()
  usePageTheme(darkMode)
  useEffect(() => {
    if (!isNativeShell()) requestPersistentStorage()
  }, [])

  // There are no layouts and no dialogs in the shell's small window.
  if (isTrayWindow()) {
    return (
      <AppErrorBoundary>
        <Suspense>
          <TrayWindow />
        </Suspense>
      </AppErrorBoundary>
    )
  }
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only keeps a menu away
    <div onContextMenu={keepOwnMenus} className="min-h-dvh pt-[env(safe-area-inset-top)]">
      <div className="fixed inset-x-0 top-0 z-confirm h-[env(safe-area-inset-top)] bg-surface" />
      {pageParameters.layout === 'classic' ? <RotateCover /> : <ShellTheme />}
      <AppErrorBoundary>
        <Suspense>{layouts[pageParameters.layout]}</Suspense>
      </AppErrorBoundary>
      <Overlays />
    </div>
  )
}

const withPlatformMenu = 'input, textarea, select, [contenteditable]:not([contenteditable=false]), [data-ctx-menu]'

/** Elsewhere the platform's context menu would cover the planner's own. */
function keepOwnMenus(event: MouseEvent) {
  if (!(event.target instanceof Element && event.target.closest(withPlatformMenu))) event.preventDefault()
}

/** The phone shell of the classic layout is made for an upright screen. */
function RotateCover() {
  const { isPhone, isLandscape } = useAppContext()
  // With its keyboard open, the window of a small phone is wider than high, too.
  const isTurned = isLandscape && screen.orientation?.type.startsWith('landscape') !== false
  if (!isPhone || !isTurned) return null
  return (
    <div className="fixed inset-0 z-cover grid place-content-center justify-items-center gap-4 bg-ground p-6 text-center">
      <RotateCcw size={40} className="text-soft" />
      <p>Please rotate your device to portrait mode</p>
    </div>
  )
}
