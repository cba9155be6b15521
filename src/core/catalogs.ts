import english from '../../public/locales/en/translation.json'

/** The texts of one language, in namespaces and groups. English has every key; others may lack some. */
export type MessageCatalog = { [key: string]: string | MessageCatalog }

const otherCatalogs = import.meta.glob<MessageCatalog>(
  ['/public/locales/*/translation.json', '!/public/locales/en/translation.json'],
  { import: 'default' },
)

/** English is part of the program; a further language is added by adding its file. */
export const catalogLoaders: Record<string, () => Promise<MessageCatalog>> = { en: async () => english }
for (const [path, load] of Object.entries(otherCatalogs)) {
  catalogLoaders[path.slice('/public/locales/'.length, -'/translation.json'.length)] = load
}

export { english }
