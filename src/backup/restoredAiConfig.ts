import { parseMap } from './parseStored'

export const aiConfigKey = 'dar-adarave-ai-config'

interface Account {
  apiKey?: string
  baseUrl?: string
}

interface AiConfig extends Account {
  provider?: string
  enabled?: boolean
  accounts?: Record<string, Account>
}

const accountsOf = ({ provider = 'openai', apiKey, baseUrl, accounts }: AiConfig) => ({
  ...accounts,
  [provider]: { apiKey, baseUrl },
})

const isSameServer = (one: Account | undefined, other: Account | undefined) =>
  (one?.baseUrl ?? '') === (other?.baseUrl ?? '')

/**
 * A file may be anybody's: plans go only where this device has sent them already, and with its own key. It takes no address
 * that it doesn't know: that would be asked as soon as somebody switched AI on or chose the provider, unseen until then.
 */
export function restoredAiConfig(restored: string, stored = '{}'): string {
  const [config, own]: [AiConfig, AiConfig] = [parseMap(restored), parseMap(stored)]
  const { provider = 'openai' } = config
  const { [provider]: known, ...others } = accountsOf(own) as Record<string, Account>
  const isKnown = isSameServer(config, known)
  return JSON.stringify({
    ...config,
    apiKey: isKnown ? known?.apiKey : undefined,
    baseUrl: isKnown ? config.baseUrl : '',
    accounts: others,
    enabled: config.enabled === true && own.enabled === true && own.provider === provider && isKnown,
  })
}
