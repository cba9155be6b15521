/*
 * Lets TypeScript check translation keys against the English catalog.
 */
import type english from '../../public/locales/en/translation.json'

declare module 'i18next' {
  interface CustomTypeOptions {
    resources: { translation: typeof english }
    strictKeyChecks: true
  }
}
