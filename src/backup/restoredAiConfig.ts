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
 * A file may be anybody's: plans go only where this device has sent them already, and with its own key. Keys that it has
 * for other providers stay.
 */
export function restoredAiConfig(restored: string, stored = '{}'): string {
  const [config, own]: [AiConfig, AiConfig] = [parseMap(restored), parseMap(stored)]
  const ownAccounts = accountsOf(own)
  const accounts = { ...ownAccounts, ...accountsOf(config) }
  for (const [provider, account] of Object.entries(accounts)) {
    const known = ownAccounts[provider]
    if (known?.apiKey && isSameServer(account, known)) accounts[provider] = known
  }
  const { provider = 'openai' } = config
  const { [provider]: chosen, ...others } = accounts
  const isKnown = own.provider === provider && isSameServer(own, config)
  return JSON.stringify({
    ...config,
    ...chosen,
    accounts: others,
    enabled: config.enabled === true && own.enabled === true && isKnown,
  })
}
