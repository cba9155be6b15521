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
