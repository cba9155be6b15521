/*
 * Asks a provider for its models and brings the different answers into one sorted list of ids and
 * labels. Pages are gathered first and normalized together, so a model that appears on two pages
 * is listed once. An empty result is an error, not an empty list.
 */
import i18n from 'i18next'
import type { AiConfig, AiModel, AiProvider } from '../aiConfig'
import { aiProviderBaseUrl, authorization } from './chat'
import { AiError, askProvider } from './request'

/**
 * Ends the loop even if a provider keeps announcing more pages.
 */
const pagesAtMost = 11

interface ListedModel {
  id?: string
  name?: string
  display_name?: string
  displayName?: string
  supportedGenerationMethods?: string[]
}

interface ModelPage {
  data?: ListedModel[]
  models?: ListedModel[]
  has_more?: boolean
  last_id?: string
}

/**
 * Providers that don't list methods pass; a list without generateContent, as of a model for
 * embeddings, rules the entry out.
 */
const canChat = ({ supportedGenerationMethods: methods }: ListedModel) =>
  !methods?.length || methods.includes('generateContent')

/** What a provider answers, sorted and without repetitions. */
function normalizeModelList(provider: AiProvider, { data, models }: ModelPage): AiModel[] {
  const isNamed = provider === 'gemini' || provider === 'ollama'
  const listed = (isNamed ? models : data) ?? []
  const found = new Map<string, AiModel>()
  for (const entry of listed) {
    // Gemini's "models/g" becomes "g", because chat requests put "/models/" before the id
    // themselves. For the others the pattern changes nothing.
    const id = (isNamed ? entry?.name : entry?.id)?.replace(provider === 'gemini' ? /^models\// : /^$/, '')
    const name = entry?.displayName || entry?.display_name
    if (id && canChat(entry) && !found.has(id)) found.set(id, { id, label: name ? `${name} (${id})` : id })
  }
  return [...found.values()].sort((one, other) => one.id.localeCompare(other.id))
}

const paths: Record<AiProvider, string> = {
  openai: '/models',
  openrouter: '/models',
  custom: '/models',
  anthropic: '/models?limit=1000',
  gemini: '/models?pageSize=200',
  ollama: '/api/tags',
}

/** `apiKey` is open here. */
export async function fetchModelList(config: AiConfig): Promise<AiModel[]> {
  const first = aiProviderBaseUrl(config) + paths[config.provider]
  const data: ListedModel[] = []
  let page: ModelPage = {}
  for (let count = 0; count < pagesAtMost; count++) {
    // Can be joined with "&" because the Anthropic path, the one that gets here, already has a
    // query.
    const address = count > 0 ? `${first}&after_id=${encodeURIComponent(page.last_id ?? '')}` : first
    page = ((await askProvider(config, { address, headers: authorization(config) })) ?? {}) as ModelPage
    data.push(...(page.data ?? []))
    if (config.provider !== 'anthropic' || !page.has_more || !page.last_id) break
  }
  // The gathered data replaces that of the last page, while models comes from the single page that
  // Gemini or Ollama was asked for.
  const list = normalizeModelList(config.provider, { ...page, data })
  if (list.length === 0) throw new AiError(i18n.t('ai.errors.noModels'))
  return list
}
