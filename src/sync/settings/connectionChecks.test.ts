/*
 * Checks when a connection test reaches the server and when the desktop shell's verdict stops it.
 * Each row gives a provider, the shell's answer and the expected result; a stubbed bridge and a
 * counted probe stand for shell and server.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { type CloudSyncConfig, syncFileProviders } from '../webdav/providers'
import { testSyncProviderConnection } from './connectionChecks'

/**
 * The spaces around the address are meant: the shell has to be asked about the trimmed one.
 */
const config: CloudSyncConfig = {
  enabled: true,
  provider: 'webdav',
  nextcloudUrl: '',
  webdavUrl: ' http://10.0.0.4/dav ',
  username: 'ann',
  appPassword: 'secret',
  syncFolder: 'plans',
  encryptionEnabled: false,
}
const origin = 'http://10.0.0.4'
/**
 * The shell's answer has no `canGrant`, which has to come out as false and not as undefined.
 */
const reserved = { success: false, code: 'BLOCKED_PRIVATE_ADDRESS', canGrant: false, origin }

afterEach(() => vi.unstubAllGlobals())

it.each([
  ['a reserved address is not asked', 'webdav', async () => ({ blocked: true, origin }), reserved],
  ['a shell that fails blocks nothing', 'webdav', () => Promise.reject(new Error('busy')), { success: true }],
  ['an address that all know is never blocked', 'koofr', async () => ({ blocked: true, origin }), { success: true }],
] as const)('%s', async (_name, provider, answer, expected) => {
  const inspect = vi.fn(answer)
  const probe = vi.fn(async () => ({ success: true }) as const)
  vi.stubGlobal('DesktopShellBridge', { proxyTrust: { inspect } })
  expect(await testSyncProviderConnection(config, { ...syncFileProviders[provider], test: probe })).toEqual(expected)
  // A blocked address must not be probed even once.
  expect(probe).toHaveBeenCalledTimes(expected.success ? 1 : 0)
  if (provider === 'webdav') expect(inspect).toHaveBeenCalledWith('http://10.0.0.4/dav')
})
