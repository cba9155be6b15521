import english from '../../public/locales/en/translation.json'
import { fetchTexts, keepOnlyTexts } from '../platform/keptTexts'

/** The texts of one language, in namespaces and groups. English has every key; others may lack some. */
export type MessageCatalog = { [key: string]: string | MessageCatalog }

/** Named after what they hold, so that a new version fetches only what has changed. */
const addresses = import.meta.glob<string>(
  ['/public/locales/*/translation.json', '!/public/locales/en/translation.json'],
  { query: '?url', import: 'default', eager: true },
)
const addressOf = (language: string) => addresses[`/public/locales/${language}/translation.json`]

/** English is part of the program; a further language is added by adding its file. */
export const catalogLoaders: Record<string, () => Promise<MessageCatalog>> = { en: async () => english }
for (const [path, address] of Object.entries(addresses)) {
  const language = path.slice('/public/locales/'.length, -'/translation.json'.length)
  catalogLoaders[language] = () => fetchTexts(language, address) as Promise<MessageCatalog>
}

/** Of all catalogs, only the one in use stays on the device. */
export const keepCatalog = (language: string) => keepOnlyTexts(language, addressOf(language))

export { english }
