import { askPhone, isIosShell, phoneBridge } from '../platform/bridges'
import { readText, writeText } from '../platform/localStore'
import { changeUiLanguage, i18n } from './translation'
import { resolveUiLanguage } from './uiLanguages'

// Phone shells have their own idea of the language: Android keeps one for each app, iOS starts the app anew with it.

const seenLanguageKey = 'tolvane-ios-language-seen'

const androidLocaleBridge = () => (isIosShell() || !phoneBridge()?.getAppLocale ? undefined : phoneBridge())

/** Null when the shell can't keep a language for the app. */
function readAndroidAppLocale(): { tag?: unknown } | null {
  if (!androidLocaleBridge()) return null
  const locale = askPhone('getAppLocale') as { tag?: unknown; supported?: unknown } | null
  return locale?.supported === true ? locale : null
}

export function pushAndroidAppLocale(language: string): void {
  if (!readAndroidAppLocale()) return
  try {
    phoneBridge()?.setAppLocale?.(language)
  } catch {
    // The page speaks the language all the same.
  }
}

function follow(tag: unknown): void {
  if (!tag || resolveUiLanguage(tag) === resolveUiLanguage(i18n.language)) return
  changeUiLanguage(String(tag)).catch(error => console.error("The shell's language could not be loaded:", error))
}

export function startAndroidLocaleSync(): void {
  const locale = readAndroidAppLocale()
  if (!locale) return
  globalThis.__tolvaneAppLocaleChanged = follow
  follow(locale.tag)
}

/** Follows the system's language only when it has changed since the last start: else it would undo the user's choice. */
export function syncIosLanguage(systemLanguage = navigator.language): void {
  if (!isIosShell() || !systemLanguage) return
  try {
    const seen = readText(seenLanguageKey)
    writeText(seenLanguageKey, systemLanguage)
    if (seen && seen !== systemLanguage) follow(systemLanguage)
  } catch {
    // With a full store, the next start sees the same change.
  }
}
