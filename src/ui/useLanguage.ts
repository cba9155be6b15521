import { useTranslation } from 'react-i18next'

/** The language of the interface, for dates, numbers and lists. */
export const useLanguage = () => useTranslation().i18n.resolvedLanguage ?? 'en'
