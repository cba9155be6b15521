import { languageDisplayName } from '../../core'
import { useLanguage } from '../../ui/useLanguage'

/** The way out for whoever doesn't read this layout. A phone has no room for a region. */
export function ClassicLink() {
  const language = useLanguage()
  if (language.startsWith('zh')) return null
  return (
    <a
      href="/?layout=classic"
      lang={language}
      className="flex min-h-touch shrink-0 justify-self-center items-center rounded-md px-1 text-xs text-soft underline underline-offset-4 transition-colors hover:bg-well desk:px-2 desk:text-sm"
    >
      <span className="desk:hidden">{languageDisplayName(language.slice(0, 2))}</span>
      <span className="max-desk:hidden">{languageDisplayName(language)}</span>
    </a>
  )
}
