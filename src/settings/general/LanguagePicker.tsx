import { useState } from 'react'
import { changeUiLanguage, languageDisplayName, pushAndroidAppLocale, supportedLanguages } from '../../core'
import { SelectField } from '../../ui/SelectField'
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'

/** Each language by its own name. With a single one there is nothing to choose. */
export function LanguagePicker({ id }: { id: string }) {
  const { t, i18n } = useTranslation()
  const language = useLanguage()
  const [hasFailed, setFailed] = useState(false)
  if (supportedLanguages.length < 2) return null

  async function choose(language: string) {
    setFailed(false)
    try {
      await changeUiLanguage(language)
      // Only now: else a catalog that can't be fetched leaves shell and page in two languages.
      pushAndroidAppLocale(language)
    } catch (error) {
      console.error('The language could not be loaded:', error)
      setFailed(true)
    }
  }
  return (
    <div className="grid grid-cols-1 gap-1">
      <SelectField
        id={id}
        label={t('settings.language')}
        choices={supportedLanguages.map(language => ({ value: language, label: languageDisplayName(language) }))}
        value={language}
        onChange={event => choose(event.target.value)}
      />
      {(hasFailed || i18n.language !== language) && (
        <p role="alert" className="text-sm text-red">
          {t('settings.languageNotLoaded')}
        </p>
      )}
      {/* It speaks Chinese alone. */}
      <a href="/" className="justify-self-start py-1 text-sm text-accent underline">
        {t('settings.openCalmLayout')} <span lang="zh">({languageDisplayName('zh')})</span>
      </a>
    </div>
  )
}
