/*
 * Checks the verdict on whole addresses, then the private host test alone at the edges of its
 * ranges.
 */
import { expect, it } from 'vitest'
import { checkVaultUrl, isPrivateLanHost } from './vaultUrl'

const warning = { ok: true, warning: true, messageKey: 'sync.vaultUrl.insecureLanWarning' }
const rejected = { ok: false, messageKey: 'sync.vaultUrl.httpRejected' }
const invalid = { ok: false, messageKey: 'sync.vaultUrl.invalid' }

it.each([
  [' https://plans.example ', { ok: true }],
  ['http://192.168.1.20:8080', warning],
  ['http://[::1]:4175', warning],
  ['http://nas.local', warning],
  ['http://172.32.0.1', rejected],
  ['http://plans.example', rejected],
  ['ftp://192.168.1.20', invalid],
  ['vault', invalid],
  ['', invalid],
])('%s', (address, verdict) => expect(checkVaultUrl(address)).toEqual(verdict))

it('tells private networks from others', () => {
  // 172.31 is the last private block of its range and 172.15 lies just below the first, 172.16.
  // 256 is too large for a group, and case doesn't matter in names.
  const hosts = ['172.31.255.255', '172.15.0.1', '10.0.0.256', 'Sub.localhost', '11.0.0.1', '']
  expect(hosts.filter(isPrivateLanHost)).toEqual(['172.31.255.255', 'Sub.localhost'])
})
