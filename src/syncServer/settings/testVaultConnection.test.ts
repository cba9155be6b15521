/*
 * Checks how each kind of answer becomes a code and message. The first table asks a running
 * account from the fixture, the second uses a client that rejects with a chosen status, and the
 * last test makes the desktop shell block the address.
 */
import { afterAll, afterEach, beforeAll, expect, it, vi } from 'vitest'
import { openAccount } from '../account.fixture'
import type { VaultClient } from '../client/vaultClient'
import { VaultError } from '../client/vaultError'
import { testVaultConnection } from './testVaultConnection'
import '../../../tests/english'

/**
 * One account serves all tests. None of them creates a salt, so it still counts as new.
 */
let account: Awaited<ReturnType<typeof openAccount>>
beforeAll(async () => {
  account = await openAccount()
})
afterAll(() => account.close())
afterEach(() => void vi.unstubAllGlobals())

// The changes are functions because the table is built before `beforeAll` has opened the account;
// reading `account.accountId` directly would fail there.
it.each<[string, Record<string, () => string>, object]>([
  ['a new account', {}, { ok: true, code: 'SALT_NOT_ESTABLISHED' }],
  ['spaces at the ends', { accountId: () => ` ${account.accountId} ` }, { ok: true }],
  ['a wrong token', { vaultToken: () => 'wrong' }, { ok: false, code: 'AUTH_FAILURE', status: 401 }],
  ['another account', { accountId: () => 'theirs' }, { ok: false, code: 'FORBIDDEN', status: 403 }],
  ['nobody there', { vaultUrl: () => 'http://127.0.0.1:1' }, { ok: false, code: 'NETWORK' }],
  ['a missing field', { accountId: () => ' ' }, { ok: false, code: 'BAD_INPUT' }],
])('%s', async (_, changes, expected) => {
  const changed = Object.fromEntries(Object.entries(changes).map(([field, value]) => [field, value()]))
  expect(await testVaultConnection({ ...account.connection, ...changed })).toMatchObject(expected)
})

it.each([
  [502, 'The vault returned a server error (502). It may be misconfigured or need updating.'],
  [418, 'The vault rejected the request (status 418).'],
])('a proxy answers %i', async (status, message) => {
  // Only `getSalt` is called on the client, so the rest can be missing.
  const getSalt = () => Promise.reject(new VaultError('VAULT_ERROR', 'get salt failed', { status }))
  const createClient = () => ({ getSalt }) as unknown as VaultClient
  expect(await testVaultConnection(account.connection, createClient)).toEqual({
    ok: false,
    code: 'SERVER_ERROR',
    message,
    status,
  })
})

// The bridge reports the address as blocked, and the client factory must then stay uncalled: a
// blocked address is refused before any request.
it('asks no server that the desktop shell keeps the page from', async () => {
  const origin = 'http://10.0.0.4'
  const inspect = async () => ({ blocked: true, canGrant: true, origin })
  vi.stubGlobal('DesktopShellBridge', { proxyTrust: { inspect } })
  const createClient = vi.fn()
  const test = await testVaultConnection({ ...account.connection, vaultUrl: `${origin}/sync` }, createClient)
  expect(test).toMatchObject({ ok: false, code: 'BLOCKED_PRIVATE_ADDRESS', canGrant: true, origin })
  expect(createClient).not.toHaveBeenCalled()
})
