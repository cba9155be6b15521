import i18n from 'i18next'
import english from '../public/locales/en/translation.json'

// For unit tests of what words its texts without a screen. A test that imports this finds the English ones.

await i18n.init({ lng: 'en', resources: { en: { translation: english } }, interpolation: { escapeValue: false } })

export const { t } = i18n
