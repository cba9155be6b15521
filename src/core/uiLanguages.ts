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

/** A language in its own words; the code itself when the platform has none for it. */
export function languageDisplayName(code: string): string {
  try {
    const name = new Intl.DisplayNames([code], { type: 'language', fallback: 'none' }).of(code)
    return name ? name.charAt(0).toLocaleUpperCase(code) + name.slice(1) : code
  } catch {
    return code
  }
}
