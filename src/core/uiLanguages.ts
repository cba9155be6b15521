import { catalogLoaders } from './catalogs'

export const supportedLanguages = Object.keys(catalogLoaders).sort()

/** Where a language without a region means one of several catalogs. */
const languageAliases: Record<string, string> = { pt: 'pt-PT' }

const primarySubtag = (tag: string) => tag.split('-', 1).join('').toLowerCase()

/** The catalog language that serves a language tag best: always one of the supported ones. */
export function resolveUiLanguage(tag: unknown, supported: readonly string[] = supportedLanguages): string {
  const wanted = typeof tag === 'string' ? tag : ''
  const primary = primarySubtag(wanted)
  return (
    supported.find(code => code.toLowerCase() === wanted.toLowerCase()) ??
    supported.find(code => code === primary) ??
    supported.find(code => code === languageAliases[primary]) ??
    supported.find(code => primarySubtag(code) === primary) ??
    supported.find(code => code === 'en') ??
    supported[0] ??
    'en'
  )
}

/** The languages that the planner speaks or will speak, in English and in their own words. */
export const languageNames: Record<string, { english: string; native: string }> = {
  en: { english: 'English', native: 'English' },
  de: { english: 'German', native: 'Deutsch' },
  es: { english: 'Spanish', native: 'Español' },
  fr: { english: 'French', native: 'Français' },
  it: { english: 'Italian', native: 'Italiano' },
  pl: { english: 'Polish', native: 'Polski' },
  'pt-BR': { english: 'Brazilian Portuguese', native: 'Português do Brasil' },
  'pt-PT': { english: 'European Portuguese', native: 'Português de Portugal' },
  uk: { english: 'Ukrainian', native: 'Українська' },
  'zh-CN': { english: 'Simplified Chinese', native: '简体中文' },
}

/** A language in its own words; the code itself when the platform has none for it. */
export function languageDisplayName(code: string): string {
  try {
    const name = new Intl.DisplayNames([code], { type: 'language', fallback: 'none' }).of(code)
    return name ? name.charAt(0).toLocaleUpperCase(code) + name.slice(1) : code
  } catch {
    return code
  }
}
