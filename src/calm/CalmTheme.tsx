import { useLayoutEffect, useSyncExternalStore } from 'react'
import { useAppContext } from '../core'
import { useStoredState } from './useStoredState'

const darkScheme = '(prefers-color-scheme: dark)'

function watchScheme(onChange: () => void) {
  const query = window.matchMedia(darkScheme)
  query.addEventListener('change', onChange)
  return () => query.removeEventListener('change', onChange)
}

/**
 * Makes the whole page as dark as the calm layout's theme says. It stands apart from the layout, which may still be
 * loading when the page is first painted.
 */
export function CalmTheme() {
  const { darkMode, setDarkMode } = useAppContext()
  const [theme] = useStoredState('hush-theme', 'system')
  const prefersDark = useSyncExternalStore(watchScheme, () => window.matchMedia(darkScheme).matches)
  const isDark = theme === 'dark' || (theme === 'system' && prefersDark)
  useLayoutEffect(() => {
    if (darkMode !== isDark) setDarkMode(isDark)
  }, [darkMode, isDark, setDarkMode])
  return null
}
