import i18n, { type BackendModule, type ParseKeys, type TFunction, type i18n as Translation } from 'i18next'
import LanguageDetector from 'i18next-browser-languagedetector'
import { observeOtherWindows, readText, writeText } from '../platform/localStore'
import { catalogLoaders, english, keepCatalog, type MessageCatalog } from './catalogs'
import { readChoice, storeChoice } from './choices'
import { onForeground } from './foreground'
import { resolveUiLanguage, supportedLanguages } from './uiLanguages'

export { i18n }

const languageKey = 'i18nextLng'
const startPatienceMs = 3000

async function loadCatalog(language: string): Promise<MessageCatalog> {
  const load = catalogLoaders[language]
  if (!load) throw new Error(`no translation bundle for ${language}`)
  return load()
}

const translationBackend: BackendModule = {
  type: 'backend',
  callbackApi: true,
  init() {},
  read(language, _namespace, callback) {
    loadCatalog(language).then(
      catalog => callback(null, catalog),
      error => callback(error, null),
    )
  },
}

const languageDetector = new LanguageDetector(undefined, {
  order: ['storedChoice', 'navigator', 'htmlTag'],
  caches: ['storedChoice'],
  convertDetectedLanguage: resolveUiLanguage,
}).addDetector({
  name: 'storedChoice',
  lookup: () => readText(languageKey) ?? undefined,
  cacheUserLanguage(language) {
    try {
      writeText(languageKey, language)
    } catch {
      // A language that nobody has chosen is found again at the next start.
    }
  },
})

/** Fails when the texts of the user's language don't arrive; the page then speaks English. */
export function startTranslation(): Promise<Translation> {
  return new Promise((resolve, reject) => {
    // Slow texts don't keep the page blank: they take the place of the English ones when they arrive.
    setTimeout(() => reject(new Error('the texts take too long to load')), startPatienceMs)
    i18n
      .use(translationBackend)
      .use(languageDetector)
      .init(
        {
          // Named here, so that slow texts can't undo a choice made meanwhile.
          lng: [languageDetector.detect()].flat()[0],
          fallbackLng: 'en',
          supportedLngs: supportedLanguages,
          load: 'currentOnly',
          resources: { en: { translation: english } },
          partialBundledLanguages: true,
          interpolation: { escapeValue: false },
        },
        errors => (errors ? reject(errors[0]) : resolve(i18n)),
      )
  })
}

/** While its texts are on their way. */
let chosenLanguage: string | undefined

async function fetchTexts(language: string): Promise<void> {
  if (i18n.hasResourceBundle(language, 'translation')) return
  i18n.addResourceBundle(language, 'translation', await loadCatalog(language))
}

/** Changes the language once its texts are here. When they can't be loaded it fails, and the present language stays. */
export async function changeUiLanguage(tag: string): Promise<void> {
  const language = resolveUiLanguage(tag)
  chosenLanguage = language
  try {
    await fetchTexts(language)
    if (chosenLanguage !== language) return
    storeChoice(languageKey, language)
    await i18n.changeLanguage(language)
  } finally {
    if (chosenLanguage === language) chosenLanguage = undefined
  }
}

/** Takes the language that another window has chosen, and the texts that could not be fetched before. */
export function followChosenLanguage(): void {
  async function takeStored() {
    const stored = readChoice(languageKey)
    const language = stored && resolveUiLanguage(stored)
    // What the user has just chosen here is on its way.
    if (!language || chosenLanguage || language === i18n.resolvedLanguage) return
    await fetchTexts(language)
    // While they were on their way, another one may have been chosen, which this would undo in all windows.
    if (!chosenLanguage && readChoice(languageKey) === stored) await i18n.changeLanguage(language)
  }
  const follow = () => void takeStored().catch(error => console.warn('The texts could not be fetched yet:', error))
  observeOtherWindows(({ key }) => key === languageKey && follow())
  window.addEventListener('online', follow)
  onForeground(follow)
  const keep = () => {
    // While the texts are on their way, those from before an update may still be needed.
    if (i18n.language === i18n.resolvedLanguage) keepCatalog(i18n.language).catch(() => {})
  }
  keep()
  i18n.on('languageChanged', keep)
}

/** The text of a key made from outside input, else the message as it stands: as default text it would be evaluated. */
export const translateOr = (key: string, message: string): string =>
  i18n.exists(key, { returnObjects: false }) ? i18n.t(key as ParseKeys) : message

/** The texts of the desktop shell's application menu, by the names that the shell gives its items. */
export function buildMenuLabels(t: TFunction): Record<string, string> {
  const labels = Object.entries(english.menu).map(([name, text]) => [name, t(`menu.${name}` as ParseKeys, text)])
  return Object.fromEntries(labels)
}
