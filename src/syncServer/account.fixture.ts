/*
 * Starts a sync server on a temporary folder, with one account and one device whose token the
 * connection carries. The closures share the server variable, so after a restart they use the new
 * one.
 */
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { startSyncServer } from '../../server/sync/syncServer'

/** A real sync server with a new account. */
export async function openAccount() {
  const folder = await mkdtemp(join(tmpdir(), 'sync-'))
  let server = await startSyncServer({ folder, port: 0 })
  const accountId = server.devices.addAccount()
  return {
    accountId,
    connection: {
      enabled: true,
      vaultUrl: `http://127.0.0.1:${server.port}/`,
      vaultToken: server.devices.add('phone', accountId),
      accountId,
    },
    withdraw: () => server.devices.remove(Number(server.devices.list()[0]?.id)),
    async restart() {
      await server.close()
      // The same folder and port keep the connection's address valid.
      server = await startSyncServer({ folder, port: server.port })
    },
    async close() {
      await server.close()
      await rm(folder, { recursive: true })
    },
  }
}
