function localeOf(tag: string): Intl.Locale | null {
  try {
    return new Intl.Locale(tag)
  } catch {
    return null
  }
}

/** Recognisers want a region: the browser's own for the same language, else the one where most speak it. */
export function speechRecognitionLocale(language: string, browserLanguage: string): string {
  const own = localeOf(browserLanguage)
  const wanted = localeOf(language)
  const isOwn = wanted && !wanted.region && own?.region && own.language === wanted.language
  const locale = isOwn ? own : wanted?.maximize()
  return [locale?.language ?? language, locale?.region].filter(Boolean).join('-')
}
