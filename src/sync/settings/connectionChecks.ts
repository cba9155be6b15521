import type { TFunction } from 'i18next'
import { type AddressVerdict, desktopBridge } from '../../platform/bridges'
import { type CloudSyncConfig, type ConnectionTest, type SyncFileProvider, serverAddress } from '../webdav/providers'

// The desktop shell keeps the page from servers in private networks until the user has allowed them. Browsers and phones
// know no such thing.

type BlockedAddress = Pick<AddressVerdict, 'canGrant' | 'origin'>

export type ServerTest = ConnectionTest | ({ success: false; code: 'BLOCKED_PRIVATE_ADDRESS' } & BlockedAddress)

export type TestedProvider = Pick<SyncFileProvider, 'configFields' | 'test'>

const privateAddresses = () => desktopBridge()?.proxyTrust

/** Null when nothing stands in the way, or nobody can tell. */
export async function checkPrivateAddress(address: string): Promise<BlockedAddress | null> {
  try {
    const verdict = await privateAddresses()?.inspect?.(address)
    return verdict?.blocked ? { canGrant: verdict.canGrant === true, origin: verdict.origin } : null
  } catch {
    return null
  }
}

/** Empty for a provider whose address is known to all. */
export function providerServerUrl({ configFields }: TestedProvider, config: CloudSyncConfig): string {
  const field = configFields.find(({ type }) => type === 'url')
  return field ? serverAddress(config[field.key]) : ''
}

/** Asks the server only when it may be asked. */
export async function testSyncProviderConnection(
  config: CloudSyncConfig,
  provider: TestedProvider,
): Promise<ServerTest> {
  const address = providerServerUrl(provider, config)
  const blocked = address && (await checkPrivateAddress(address))
  return blocked ? { success: false, code: 'BLOCKED_PRIVATE_ADDRESS', ...blocked } : provider.test(config)
}

export const canRequestConsent = () => Boolean(privateAddresses()?.request)

/** What the user should know of an address that leads to this computer itself. */
export type LoopbackWarning = 'sync.form.privateConsentWarningLoopbackServer' | 'sync.form.vaultConsentWarningLoopback'

/** Null when the user has allowed the address; else the shell's reason, which may be empty. */
export async function requestPrivateAddressConsent(
  address: string,
  warning: LoopbackWarning,
  t: TFunction,
): Promise<string | null> {
  try {
    const answer = await privateAddresses()?.request?.(address, {
      title: t('sync.form.vaultConsentTitle'),
      question: t('sync.form.vaultConsentQuestion'),
      resolvesTo: t('sync.form.vaultConsentResolvesTo'),
      warning: t('sync.form.vaultConsentWarning'),
      warningLoopback: t(warning),
      scope: t('sync.form.vaultConsentScope'),
      allow: t('sync.form.vaultConsentAllow'),
      cancel: t('common.cancel'),
    })
    return answer?.ok ? null : (answer?.reason ?? '')
  } catch {
    return ''
  }
}

export const listTrustedAddresses = async () => (await privateAddresses()?.list?.()) ?? []

export const revokeTrust = async (origin: string) => privateAddresses()?.revoke?.(origin)
