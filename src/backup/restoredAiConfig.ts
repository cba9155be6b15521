import { isOwnSetting } from './backupSecrets'
import { parseMap } from './parseStored'

export const aiConfigKey = 'dar-adarave-ai-config'

interface Account {
  apiKey?: string
  baseUrl?: string
}

interface AiConfig extends Account {
  provider?: string
  enabled?: boolean
  model?: string
  modelLists?: object
  accounts?: Record<string, Account>
}

const accountsOf = ({ provider = 'openai', apiKey, baseUrl, accounts }: AiConfig) => ({
  ...accounts,
  [provider]: { apiKey, baseUrl },
})

/**
 * A file may be anybody's: the device keeps its own addresses and keys, whatever the file says. An address that it doesn't
 * know would be asked as soon as somebody switched AI on or chose the provider, unseen until then.
 */
export function restoredAiConfig(restored: string, stored = '{}'): string {
  const [config, own]: [AiConfig, AiConfig] = [parseMap(restored), parseMap(stored)]
  const { provider = 'openai' } = config
  const { [provider]: known, ...others } = accountsOf(own) as Record<string, Account>
  const isInUse = own.provider === provider
  // The own server doesn't know the models of another one.
  const { model, modelLists } = isInUse && !isOwnSetting(config.baseUrl, known?.baseUrl) ? own : config
  return JSON.stringify({
    ...config,
    model,
    modelLists,
    apiKey: known?.apiKey,
    baseUrl: known?.baseUrl ?? '',
    accounts: others,
    enabled: config.enabled === true && own.enabled === true && isInUse,
  })
}
