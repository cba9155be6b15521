import { useLayoutEffect } from 'react'
import { desktopBridge, phoneBridge } from '../../platform/bridges'

/** Carries the dark mode to everything around the screens: the page itself, the browser's bars, the shell's window. */
export function usePageTheme(isDark: boolean): void {
  useLayoutEffect(() => {
    const root = document.documentElement
    const color = isDark ? '#1f2937' : '#ffffff'
    root.classList.toggle('dark', isDark)
    root.style.backgroundColor = color
    document.querySelector('meta[name="theme-color"]')?.setAttribute('content', color)
    desktopBridge()?.setWindowTheme?.(isDark)
    phoneBridge()?.setStatusBarAppearance?.(isDark)
  }, [isDark])
}
