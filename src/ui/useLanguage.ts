import { useTranslation } from './useTranslation'

/** The language of the interface, for dates, numbers and lists. */
export const useLanguage = () => useTranslation().i18n.resolvedLanguage ?? 'en'
