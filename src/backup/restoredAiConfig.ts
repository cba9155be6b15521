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
 * A file may be anybody's: plans go only where this device has sent them already, and with its own key. For providers that
 * aren't chosen now, it keeps its own entries alone: an address would be used as soon as somebody chose its provider.
 */
export function restoredAiConfig(restored: string, stored = '{}'): string {
  const [config, own]: [AiConfig, AiConfig] = [parseMap(restored), parseMap(stored)]
  const { provider = 'openai' } = config
  const { [provider]: known, ...others } = accountsOf(own) as Record<string, Account>
  const isKnown = own.provider === provider && isSameServer(own, config)
  return JSON.stringify({
    ...config,
    apiKey: isSameServer(config, known) ? known?.apiKey : undefined,
    accounts: others,
    enabled: config.enabled === true && own.enabled === true && isKnown,
  })
}
